/*
 * Lists released tags page by page, narrows them by a search, and hands the tag of a bought row to
 * the SubmitPresetTagPresenter above it. A search stores its query and resets the page controller,
 * whose loader asks the setuper for a page of that query. The answer returns through the
 * propagator to PropagateData, which passes it to the controller. OnCreate has to run before
 * Setup, because it builds the controller.
 */
#include "social/clans/screens/tags/clan_search_tag_presenter.h"

#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/tags/submit_preset_tag_presenter.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {

const TypeOf<ClanReleasedTagRowItemPresenter> ClanReleasedTagRowItemPresenter::type{
    "Features.Clan.ClanReleasedTagRowItemPresenter", {Operation("Buy", &ClanReleasedTagRowItemPresenter::Buy)}};

void ClanReleasedTagRowItemPresenter::Setup(const ClanTagData& tag) {
    // Kept because Buy is run by name, without arguments.
    tagName_ = tag.tagName;
    PresentClan(GetNode(), {.tag = tag});
}

// The row must sit below a node that has a SubmitPresetTagPresenter, since the result is used at
// once.
void ClanReleasedTagRowItemPresenter::Buy() { GetNode().FindAbove<SubmitPresetTagPresenter>()->Setup(tagName_); }

const TypeOf<ClanSearchTagPresenter> ClanSearchTagPresenter::type{
    "Features.Clan.ClanSearchTagPresenter",
    {Field("tagSearchPresentation", &ClanSearchTagPresenter::tagSearchPresentation),
     Field("list", &ClanSearchTagPresenter::list), Operation("OnClickInfo", &ClanSearchTagPresenter::OnClickInfo)}};

void ClanSearchTagPresenter::OnCreate() {
    // The query is read when a page is loaded, not when the lambda is made, so later pages follow
    // the latest search.
    const auto load = [this](int pageNumber) {
        Setuper<ClanReleasedTagsDataSetupper>().Setup(searchQuery_, pageNumber);
    };
    const auto bind = [](ClanReleasedTagRowItemPresenter& row, const ClanTagData& tag, int, Lifetime&) {
        row.Setup(tag);
    };
    pages_ = Make<Pages>(*list, PageLoader(this, load),
                         ui::ListOptions<ClanReleasedTagRowItemPresenter, ClanTagData>{"Clan_Released_Tag_Row", bind});
    Propagator<ReleasedTagsDataPropagator>().Register(this, &ClanSearchTagPresenter::PropagateData);
}

void ClanSearchTagPresenter::Setup() {
    tagSearchPresentation->Setup({this, &ClanSearchTagPresenter::SearchTag});
    // Calls Search directly, because SearchTag refuses an empty query.
    Search("");
}

void ClanSearchTagPresenter::SearchTag(const std::string& searchQuery) {
    if (searchQuery.empty()) return ClanMessages().Present(FailureKind::TagIDIsEmptyError);
    Search(searchQuery);
}

void ClanSearchTagPresenter::Search(const std::string& searchQuery) {
    // Query and flag are set before the reset, so a load that it starts already finds them.
    searchQuery_ = searchQuery;
    isNewSearch_ = true;
    pages_->ResetPageNumber();
}

void ClanSearchTagPresenter::PropagateData(const LoadedPage<ClanTagData>& page) {
    // The page is tested first: one that holds nothing leaves the flag set for the next answer.
    // The exchange then clears it, so an empty later page of the same search raises no toast.
    if (page && std::exchange(isNewSearch_, false) && page->data.empty()) ui::Toast(ui::ToastKey::ClanTagNotFound);
    pages_->Receive(page);
}

void ClanSearchTagPresenter::OnClickInfo() { OpenGuide(UIData<ReleasedTagUIDataContainer>().GetUIData()); }

}  // namespace social::clans
