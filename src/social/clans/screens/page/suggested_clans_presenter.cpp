/*
 * Runs the clan finder, in which a single list serves both suggestions and search results. The
 * pagination component holds a flag for which of the two is showing; each presenter plugs its
 * loader into it, listens to its own propagator and passes pages on just while the flag is in its
 * favour. Changing the source resets the list, so the loaders, set in OnCreate, have to be in
 * place by then.
 */
#include "social/clans/screens/page/suggested_clans_presenter.h"

#include "engine/kernel/world.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/detail/other_clan_detail_presenter.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {

const TypeOf<ClanRowItemPresenter> ClanRowItemPresenter::type{
    "Features.Clan.ClanRowItemPresenter", {Operation("OpenDetails", &ClanRowItemPresenter::OpenDetails)}};

void ClanRowItemPresenter::Setup(const ClanData& clan) {
    clanId_ = clan.identification.id;
    PresentClan(GetNode(), clan);
}

void ClanRowItemPresenter::OpenDetails() {
    // Without a details presenter in the world a tap does nothing.
    if (auto* details = World::Get().Find<OtherClanDetailPresenter>()) details->Setup(clanId_);
}

const TypeOf<SearchAndSuggestedSectionPaginationController> SearchAndSuggestedSectionPaginationController::type{
    "Features.Clan.SearchAndSuggestedSectionPaginationController",
    {Field("list", &SearchAndSuggestedSectionPaginationController::list),
     Field("heading", &SearchAndSuggestedSectionPaginationController::heading)}};

void SearchAndSuggestedSectionPaginationController::SetSearchedState(bool isSearched) {
    // The flag has to change before the reset below, because the loader chooses its source by it;
    // otherwise a page asked for during the reset would come from the previous source.
    isSearched_ = isSearched;
    heading->SetKey(isSearched ? "clans.finder.results" : "clans.finder.suggested");
    list->SetEmptyTitle(isSearched ? "clans.finder.not_found" : "clans.finder.none");
    Pages().ResetPageNumber();
}

PaginationLoadingController<ClanRowItemPresenter, ClanData>& SearchAndSuggestedSectionPaginationController::Pages() {
    // Built at the first call, so it doesn't matter which presenter gets here first.
    if (pages_) return *pages_;
    // Flag and loaders are read at each request, not when the list is built, so one controller can
    // change its source.
    const auto load = [this](int pageNumber) { (isSearched_ ? searchPresenter : suggestedPresenter)(pageNumber); };
    const auto bind = [](ClanRowItemPresenter& row, const ClanData& clan, int, Lifetime&) { row.Setup(clan); };
    pages_ = Make<PaginationLoadingController<ClanRowItemPresenter, ClanData>>(
        *list, PageLoader(this, load), ui::ListOptions<ClanRowItemPresenter, ClanData>{"Clan_Row", bind});
    return *pages_;
}

const TypeOf<ClanSearchPresenter> ClanSearchPresenter::type{
    "Features.Clan.ClanSearchPresenter",
    {Field("searchPresentation", &ClanSearchPresenter::searchPresentation),
     Field("pagination", &ClanSearchPresenter::pagination)}};

void ClanSearchPresenter::OnCreate() {
    Propagator<SearchedClansDataPropagator>().Register(this, &ClanSearchPresenter::PropagateData);
    const auto load = [this](int pageNumber) { Setuper<SearchedClanDataSetupper>().Setup(searchQuery_, pageNumber); };
    pagination->searchPresenter = {this, load};
}

void ClanSearchPresenter::Setup() {
    searchQuery_.clear();
    searchPresentation->Setup({this, &ClanSearchPresenter::SearchClan},
                              {this, &ClanSearchPresenter::RestoreSuggestedClans});
}

void ClanSearchPresenter::SearchClan(const std::string& searchQuery) {
    // An empty query leaves the list, the stored query and the flag as they were.
    if (searchQuery.empty()) return ui::Toast(ui::ToastKey::ClanIdEmpty);
    // Stored before the list is reset, since the loader reads it at each request, including those
    // for later pages.
    searchQuery_ = searchQuery;
    isNewSearch_ = true;
    pagination->SetSearchedState(true);
}

void ClanSearchPresenter::RestoreSuggestedClans() {
    // The check spares suggestions that are already showing a needless reset.
    if (pagination->IsSearched()) pagination->SetSearchedState(false);
}

void ClanSearchPresenter::PropagateData(const LoadedPage<ClanData>& page) {
    // Pages aren't addressed to one finder, so a page counts here just when this list shows
    // results and is waiting for one.
    if (!pagination->IsSearched() || !pagination->Pages().IsWaiting()) return;  // or the other finder has asked
    // The order of the tests matters: a failed page stops at the first and leaves the mark set, so
    // a later answer can still bring the toast. The first page that arrives clears it, and an
    // empty one after that stays silent.
    if (page && std::exchange(isNewSearch_, false) && page->data.empty()) ui::Toast(ui::ToastKey::ClanNotFound);
    pagination->Pages().Receive(page);
}

const TypeOf<SuggestedClansPresenter> SuggestedClansPresenter::type{
    "Features.Clan.SuggestedClansPresenter",
    {Field("search", &SuggestedClansPresenter::search), Field("pagination", &SuggestedClansPresenter::pagination)}};

void SuggestedClansPresenter::OnCreate() {
    Propagator<SuggestedClansDataPropagator>().Register(this, [this](const LoadedPage<ClanData>& page) {
        // Suggestions that arrive during a search are dropped, or they would land among its
        // results.
        if (!pagination->IsSearched()) pagination->Pages().Receive(page);
    });
    pagination->suggestedPresenter = [](int pageNumber) { Setuper<SuggestedClanDataSetupper>().Setup(pageNumber); };
}

void SuggestedClansPresenter::Setup() {
    search->Setup();
    // Called whatever the present state is, because this also starts the list the first time.
    pagination->SetSearchedState(false);
}

void SuggestedClansPresenter::Refresh() {
    if (!pagination->IsSearched()) pagination->Pages().Refresh();
}

}  // namespace social::clans
