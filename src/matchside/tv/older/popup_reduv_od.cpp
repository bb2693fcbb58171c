/*
 * Runs the older live list: a popup with a public and a group section, each able to show the top
 * or the newest matches. Choosing a tab reaches Show, which ends the running request, empties the
 * rows and loads the first page; the paginator then asks for more through LoadNextPage, with the
 * address kept in nextPage_. Rows report back through events: an ended match leaves the list, and
 * a failure goes through the section's failed event to the popup, which shows a toast and closes.
 */
#include "matchside/tv/older/popup_reduv_od.h"

#include "engine/device/texts.h"
#include "foundation/devtools/dev_options.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace matchside {
namespace {

using Section = CreateTab_ReduvOdService;

const devtools::DevelopmentOptionsDefinition kOlderListOptions{
    "Features.ReduvOd.OlderListDevOptions",
    {{"Spectator", "Open Older Live List", [] { foundation::Popups().OpenPopup<Popup_ReduvOd>(); }}}};

// Acts on the toggle that goes on and ignores the one that goes off, so a switch between two tabs
// loads once and not twice.
template <class Owner, class F> void WhenChosen(Toggle& tab, Owner* owner, F action) {
    tab.changed.Add(owner, [action](bool on) {
        if (on) action();
    });
}

}  // namespace

const TypeOf<Section> Section::type{"Features.ReduvOd.CreateTab_ReduvOdService",
                                    {Field("identifier", &Section::identifier), Field("list", &Section::list),
                                     Field("topBtn", &Section::topBtn), Field("recentBtn", &Section::recentBtn)}};

const TypeOf<Popup_ReduvOd> Popup_ReduvOd::type{
    "Features.ReduvOd.Popup_ReduvOd",
    {Base<ui::BasePopup>(), Field("randomTab", &Popup_ReduvOd::randomTab), Field("groupTab", &Popup_ReduvOd::groupTab),
     Field("random", &Popup_ReduvOd::random), Field("group", &Popup_ReduvOd::group)}};

void CreateTab_ReduvOdService::OnCreate() {
    rows_ = ui::MakePooledList<SetupReduvOdItemComponent, ReduvOdItemDto>(
        list->Content(), {.rowTemplate = "SetupReduvOdItemComponent", .bind = {this, &Section::BindRow}});
    rows_->SetFooter(*list->footer);
    paginator_ = &list->scroll->GetNode().FindOrAdd<ui::Paginator>();
    // An empty address gives no key, so the paginator has nothing to ask for after the last page,
    // or while Show waits for the first.
    paginator_->nextKey = {this, [this] { return nextPage_.empty() ? std::nullopt : std::optional(nextPage_); }};
    paginator_->loadPage = {this, &Section::LoadNextPage};
    list->scroll->dragEnded.Add(this, &Section::RefreshIfPulled);
    WhenChosen(*topBtn, this, [this] { Show(Order::Top); });
    WhenChosen(*recentBtn, this, [this] { Show(Order::Recent); });
}

// An identifier other than ReduvOdGroup counts as public, so with Order::Recent it gives
// Random_Recent.
reduvOdApiType CreateTab_ReduvOdService::ApiType() const {
    using enum reduvOdApiType;
    if (identifier == ui::Identifiers::CreateTab::ReduvOdGroup) return order_ == Order::Top ? Group_Top : Group_Recent;
    return order_ == Order::Top ? Random_Top : Random_Recent;
}

void CreateTab_ReduvOdService::Show(Order order) {
    // Set before the load starts, because ApiType reads it to choose the list.
    order_ = order;
    (order == Order::Top ? topBtn : recentBtn)->SetSilently(true);
    // The old request ends before the rows are cleared, otherwise a late answer in the former
    // order could add its matches to the new list.
    request_.End();
    paginator_->Reset();
    nextPage_.clear();
    rows_->Show({});
    list->ScrollToTop();
    list->SetState(ui::ListState::Loading);
    LoadFirstPage(request_).Forget();
}

Task<> CreateTab_ReduvOdService::LoadFirstPage(Lifetime& request) {
    auto loading = LoadNextPage("");
    loading.StopWith(request);
    if (!co_await loading) failed.Raise();
}

/// A match that is listed already takes the place of its older row.
Task<bool> CreateTab_ReduvOdService::LoadNextPage(std::string page) {
    auto response = co_await ReduvOdGetMatchs(ApiType(), std::move(page));
    if (!response) co_return false;
    // Read after the wait, so a row that was removed while the page was on its way doesn't come
    // back.
    std::vector<ReduvOdItemDto> items = rows_->Items();
    for (auto& item : response->items) {
        const auto known = std::ranges::find(items, item.GameId, &ReduvOdItemDto::GameId);
        if (known == items.end())
            items.push_back(item);
        else
            *known = item;
    }
    nextPage_ = response->next;
    ShowItems(std::move(items));
    co_return true;
}

void CreateTab_ReduvOdService::ShowItems(std::vector<ReduvOdItemDto> items) {
    list->SetState(items.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    rows_->Show(std::move(items));
}

void CreateTab_ReduvOdService::BindRow(SetupReduvOdItemComponent& row, const ReduvOdItemDto& item, int, Lifetime& use) {
    row.failed.Add(&use, [this] { failed.Raise(); });
    // Keeps a copy of the id, since the reference to the item need not last until the match ends.
    row.matchEnded.Add(&use, [this, id = item.GameId] {
        std::vector<ReduvOdItemDto> items = rows_->Items();
        std::erase_if(items, [&](auto& other) { return other.GameId == id; });
        ShowItems(std::move(items));
    });
    // Comes last, so that a failure while the row fills already finds its handler.
    row.Execute(item);
}

void CreateTab_ReduvOdService::RefreshIfPulled() {
    constexpr double kPullToRefresh = 150;
    // The content's y goes below zero when it is pulled down: -151 reloads in the same order, -150
    // does not.
    if (list->Content().rect.position.y < -kPullToRefresh) Show(order_);
}

void Popup_ReduvOd::OnCreate() {
    BasePopup::OnCreate();
    random->failed.Add(this, &Popup_ReduvOd::CloseWithError);
    group->failed.Add(this, &Popup_ReduvOd::CloseWithError);
    WhenChosen(*randomTab, this, [this] { OnSelectorBar(0); });
    WhenChosen(*groupTab, this, [this] { OnSelectorBar(1); });
}

void Popup_ReduvOd::OnSelectorBar(int index) {
    random->GetNode().SetActive(index == 0);
    group->GetNode().SetActive(index != 0);
    (index == 0 ? randomTab : groupTab)->SetSilently(true);
    (index == 0 ? random : group)->Show(Section::Order::Top);
}

void Popup_ReduvOd::CloseWithError() {
    // Many rows and both sections can fail at once; the first failure sets the flag and the others
    // return here, so one toast appears.
    if (std::exchange(hasFailed_, true)) return;
    ui::Toast(Texts::Get("tv.older.error"));
    Close({}, kCloseDelay);
}

}  // namespace matchside
