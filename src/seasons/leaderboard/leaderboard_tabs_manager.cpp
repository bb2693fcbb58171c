#include "seasons/leaderboard/leaderboard_tabs_manager.h"

#include "account/ranking/supporters_tab.h"
#include "engine/kernel/template.h"
#include "foundation/analytics/micro_events.h"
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
    return activation && activation->IsActive() && ServiceLocator::TryFind<account::SupportersTab>();
}

}  // namespace

Task<> LeaderboardTabsManager::PrepareState() {
    leaderboardPanelController->GetLeaderboardTypes();
    Raise(analytics::VisitLeaderboardPage(), this);
    co_return;
}

std::vector<LeaderboardType> LeaderboardPanelController::SortLeaderboardTypesList(std::vector<LeaderboardType> types) {
    using enum LeaderboardTypeName;
    static constexpr std::array kOrder{Daily, Weekly, Monthly, Alltime};
    std::ranges::stable_sort(types, {}, [](auto& board) { return std::ranges::find(kOrder, board.name); });
    return types;
}

void LeaderboardPanelController::OnCreate() {
    status->retryClicked.Add(this, &LeaderboardPanelController::GetLeaderboardTypes);
}

void LeaderboardPanelController::GetLeaderboardTypes() {
    const auto hasEnded = [](const LeaderboardTabController& tab) {
        return tab.board && tab.board->name != LeaderboardTypeName::Alltime &&
               tab.board->resetDate <= Utility::GetDateTimeUtc();
    };
    const auto isSupporters = [](const LeaderboardTabController& tab) { return !tab.board; };
    const bool isDue = tabs_.empty() || std::ranges::any_of(tabs_, hasEnded) ||
                       std::ranges::any_of(tabs_, isSupporters) != IsSupporterTabActive();
    if (isDue && (!loading_ || loading_->Done())) loading_ = LoadTypes();
}

Task<> LeaderboardPanelController::LoadTypes() {
    if (tabs_.empty()) status->SetState(ui::ListState::Loading);
    if (const auto types = co_await ServiceLocator::Find<LeaderboardManager>().GetLeaderboardTypesFromServer(
            LeaderboardManager::Source::CacheOrServer))
        co_return InstantiateLeaderboardTypes(*types);
    if (tabs_.empty()) status->SetState(ui::ListState::Failed);
    Raise(ui::CouldntGetDataFromServerEvent(), this);
}

void LeaderboardPanelController::InstantiateLeaderboardTypes(std::vector<LeaderboardType> types) {
    for (auto& tab : std::exchange(tabs_, {})) {
        tab.toggle->changed.Clear();
        tab.toggle->GetNode().SetActive(false);
        tab.toggle->GetNode().Destroy();
    }
    contentParent->DestroyChildren();
    chosen_.reset();
    const bool withSupporters = IsSupporterTabActive();
    for (auto& board : SortLeaderboardTypesList(std::move(types)))
        if (!withSupporters || board.name != LeaderboardTypeName::Monthly) AddTab(board);
    if (withSupporters) AddTab(std::nullopt);
    status->SetState(ui::ListState::Empty);
    status->GetNode().SetActive(tabs_.empty());
    if (tabs_.empty()) return;
    ShowTab(0);
    tabs_[0].toggle->Set(true);
}

void LeaderboardPanelController::AddTab(std::optional<LeaderboardType> board) {
    Toggle& toggle = *Templates::Build("Leaderboard_Tab", leaderboardTabParent->GetNode()).Find<Toggle>();
    toggle.group = leaderboardTabParent;
    SetTabText(toggle, board ? board->GetName() : "boards.Supporter");
    ui::TabSelectionMotion::Follow(toggle, ui::TabGrowth::FromBottom);
    toggle.changed.Add(this, [this, index = tabs_.size()](bool on) {
        if (!on || chosen_ == index) return;
        if (tabs_[index].board) Raise(analytics::VisitLeaderboardType(EnumName(tabs_[index].board->name)), this);
        ShowTab(index);
    });
    tabs_.push_back({std::move(board), &toggle});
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
    if (tab.board) tab.content->Find<LeaderboardContentPerTypeController>()->Setup(*tab.board);
}

void LeaderboardPanelController::OnInformationButtonPressed() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_leaderboardInformation, .Content = PopupTexts::message_leaderboardInformation});
}

}  // namespace seasons
