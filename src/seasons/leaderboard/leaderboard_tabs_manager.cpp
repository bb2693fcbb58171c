/*
 * Runs the leaderboard page: a bar of tabs, of which one panel at a time is shown. Showing the
 * page asks for the list of boards; LoadTypes fetches it only when the tabs are missing or out of
 * date, and InstantiateLeaderboardTypes then replaces all tabs at once. The chosen tab is kept as
 * an index into tabs_, so the two have to change together. A panel is built when ShowTab first
 * reaches its tab, and a failed request leaves existing tabs in place.
 */
#include "seasons/leaderboard/leaderboard_tabs_manager.h"

#include "account/ranking/supporters_tab.h"
#include "engine/kernel/template.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/look_again.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/util/utility.h"
#include "ui/popups/error_event_presentation_handler.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;
using namespace foundation;

namespace seasons {

using BoardTabs = LeaderboardPanelController;
const TypeOf<LeaderboardPanelController> LeaderboardPanelController::type{
    "Features.LayerThree.Leaderboard.LeaderboardPanelController",
    {Field("leaderboardTabParent", &BoardTabs::leaderboardTabParent), Field("contentParent", &BoardTabs::contentParent),
     Field("status", &BoardTabs::status),
     Operation("OnInformationButtonPressed", &BoardTabs::OnInformationButtonPressed)}};
const TypeOf<LeaderboardTabsManager> LeaderboardTabsManager::type{
    "Features.LayerThree.Leaderboard.LeaderboardTabsManager",
    {Base<ui::SinglePageController>(),
     Field("leaderboardPanelController", &LeaderboardTabsManager::leaderboardPanelController)}};

namespace {

bool IsSupporterTabActive() {
    auto* activation = ServiceLocator::TryFind<AdvanceSupporterActivationService>();
    // ShowTab needs the SupportersTab service to build the page, so an active switch alone is not
    // enough.
    return activation && activation->IsActive() && ServiceLocator::TryFind<account::SupportersTab>();
}

}  // namespace

Task<> LeaderboardTabsManager::PrepareState() {
    leaderboardPanelController->SetShown(true);
    Raise(analytics::VisitLeaderboardPage(), this);
    co_return;
}

Task<> LeaderboardTabsManager::OnBeforeStateChange() {
    leaderboardPanelController->SetShown(false);
    co_return;
}

std::vector<LeaderboardType> LeaderboardPanelController::SortLeaderboardTypesList(std::vector<LeaderboardType> types) {
    using enum LeaderboardTypeName;
    static constexpr std::array kOrder{Daily, Weekly, Monthly, Alltime};
    // The sort key is the place in kOrder, or its end for other names, which therefore come last
    // in the order they arrived. An all-time, an event and a daily board become daily, all-time,
    // event.
    std::ranges::stable_sort(types, {}, [](auto& board) { return std::ranges::find(kOrder, board.name); });
    return types;
}

void LeaderboardPanelController::OnCreate() {
    status->retryClicked.Add(this, &LeaderboardPanelController::GetLeaderboardTypes);
}

void LeaderboardPanelController::SetShown(bool isShown) {
    question_.SetShown(isShown);
    if (isShown) GetLeaderboardTypes();
    if (auto* board = ChosenBoard()) board->SetShown(isShown);
}

void LeaderboardPanelController::GetLeaderboardTypes() {
    // Set before asking, because LoadTypes takes the flag; a run that did not start here finds it
    // false and asks the server as the start-up does.
    isAwaited_ = true;
    question_.Ask();
}

bool LeaderboardPanelController::IsDue() const {
    const auto hasEnded = [](const LeaderboardTabController& tab) {
        // The all-time board is exempt, or a reset date in the past would make the tabs due on
        // each visit.
        return tab.board && tab.board->name != LeaderboardTypeName::Alltime &&
               tab.board->resetDate <= Utility::GetDateTimeUtc();
    };
    const auto isSupporters = [](const LeaderboardTabController& tab) { return !tab.board; };
    return tabs_.empty() || std::ranges::any_of(tabs_, hasEnded) ||
           std::ranges::any_of(tabs_, isSupporters) != IsSupporterTabActive();
}

Task<bool> LeaderboardPanelController::LoadTypes() {
    using Source = LeaderboardManager::Source;
    // Taken before the first wait, so that a visit during the request sets it anew for the next
    // run.
    const bool isAwaited = std::exchange(isAwaited_, false);
    if (!IsDue()) co_return true;
    if (isAwaited && tabs_.empty()) status->SetState(ui::ListState::Loading);
    const auto types = co_await ServiceLocator::Find<LeaderboardManager>().GetLeaderboardTypesFromServer(
        isAwaited ? Source::CacheOrServer : Source::Startup);
    if (types) {
        InstantiateLeaderboardTypes(*types);
        co_return true;
    }
    // Old tabs stay in place after a failure, and the event below is raised only if the player was
    // waiting.
    if (tabs_.empty()) status->SetState(ui::ListState::Failed);
    if (isAwaited) Raise(ui::CouldntGetDataFromServerEvent(), this);
    co_return false;
}

void LeaderboardPanelController::InstantiateLeaderboardTypes(std::vector<LeaderboardType> types) {
    const std::string chosen = chosen_ ? tabs_[*chosen_].GetName() : "";
    // The handlers are cleared before the toggles are switched off: they use indices into tabs_,
    // which is already empty here.
    for (auto& tab : std::exchange(tabs_, {})) {
        tab.toggle->changed.Clear();
        tab.toggle->GetNode().SetActive(false);
        tab.toggle->GetNode().Destroy();
    }
    contentParent->DestroyChildren();
    chosen_.reset();
    const bool withSupporters = IsSupporterTabActive();
    for (auto& board : SortLeaderboardTypesList(std::move(types))) {
        LookAgainSignal::Get().RequestAt(board.resetDate);
        // The supporters' tab takes the place of the monthly board, whose end still asks for
        // another look.
        if (!withSupporters || board.name != LeaderboardTypeName::Monthly) AddTab(board);
    }
    if (withSupporters) AddTab(std::nullopt);
    status->SetState(ui::ListState::Empty);
    status->GetNode().SetActive(tabs_.empty());
    if (tabs_.empty()) return;
    // Looked up by name, as the new list may have another order; if the former tab is gone, the
    // first one is shown.
    const auto last = std::ranges::find(tabs_, chosen, &LeaderboardTabController::GetName);
    const std::size_t index = last == tabs_.end() ? 0 : std::size_t(last - tabs_.begin());
    // ShowTab comes before the toggle is set: it fills chosen_, so the toggle's handler finds its
    // tab already chosen and records no visit.
    ShowTab(index);
    tabs_[index].toggle->Set(true);
}

void LeaderboardPanelController::AddTab(std::optional<LeaderboardType> board) {
    Toggle& toggle = *Templates::Build("Leaderboard_Tab", leaderboardTabParent->GetNode()).Find<Toggle>();
    toggle.group = leaderboardTabParent;
    ui::TabSelectionMotion::Follow(toggle, ui::TabGrowth::FromBottom);
    // The size before push_back is the index of the new tab, and it holds until the tabs are
    // rebuilt and the handlers cleared.
    toggle.changed.Add(this, [this, index = tabs_.size()](bool on) {
        if (!on || chosen_ == index) return;
        if (tabs_[index].board) Raise(analytics::VisitLeaderboardType(EnumName(tabs_[index].board->name)), this);
        ShowTab(index);
    });
    tabs_.push_back({std::move(board), &toggle});
    SetTabText(toggle, tabs_.back().GetName());
}

void LeaderboardPanelController::ShowTab(std::size_t index) {
    if (chosen_) tabs_[*chosen_].content->SetActive(false);
    chosen_ = index;
    LeaderboardTabController& tab = tabs_[index];
    if (!tab.content && tab.board) tab.content = &Templates::Build("Leaderboard_Content", *contentParent);
    if (!tab.content) {
        tab.content = &contentParent->AddChild("Supporters");
        tab.content->rect.Stretch();
        ServiceLocator::Find<account::SupportersTab>().BuildPage(*tab.content);
    }
    tab.content->SetActive(true);
    if (auto* board = ChosenBoard()) board->Setup(*tab.board);
}

LeaderboardContentPerTypeController* LeaderboardPanelController::ChosenBoard() const {
    // Needs the content of the chosen tab, so ShowTab calls this only after building it.
    return chosen_ ? tabs_[*chosen_].content->Find<LeaderboardContentPerTypeController>() : nullptr;
}

void LeaderboardPanelController::OnInformationButtonPressed() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_leaderboardInformation, .Content = PopupTexts::message_leaderboardInformation});
}

}  // namespace seasons
