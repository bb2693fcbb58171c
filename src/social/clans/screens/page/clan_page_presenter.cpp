/*
 * Switches the clan page between the player's clan, the suggested clans and a first-load panel
 * with a spinner or a retry button. A load's return value doesn't choose the view; the
 * UserClanState event does, through ShowState, which also opens or closes the chat to match.
 * isStateKnown_ records that such a state has come in, and so tells a failed first load from a
 * failed reload that can leave the present view alone.
 */
#include "social/clans/screens/page/clan_page_presenter.h"

#include "engine/view/layout.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/chat/chat_feature_bootstrap.h"
#include "social/clans/screens/clan_analytics.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/page/clan_main_page_presenter.h"
#include "social/clans/screens/page/suggested_clans_presenter.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"

using namespace engine;

namespace social::clans {

const TypeOf<ClanPagePresenter> ClanPagePresenter::type{
    "Features.Clan.ClanPagePresenter",
    {Base<ui::SinglePageController>(), Field("screens", &ClanPagePresenter::screens),
     Field("clanMainPagePresenter", &ClanPagePresenter::clanMainPagePresenter),
     Field("suggestedClansPresenter", &ClanPagePresenter::suggestedClansPresenter),
     Field("firstLoad", &ClanPagePresenter::firstLoad)}};

void ClanPagePresenter::OnCreate() {
    foundation::Listen<UserClanState>(this, [this](const UserClanState& state) {
        const bool hasClan = state.DoesUserHaveClan();
        // The exchange returns the previous value while storing the new one, so Close runs just on
        // the change from having a clan to having none. A first state without a clan closes
        // nothing, since hadClan_ starts as false.
        if (std::exchange(hadClan_, hasClan) && !hasClan) ui::Belongings::Get().Close(kOwnClan);
        ShowState(hasClan);
    });
    firstLoad->retryClicked.Add(this, [this] { InitializeData().Forget(); });
}

// The strip's spinner would go on turning over the retry button.
void ClanPagePresenter::OnStart() {
    for (auto* indicator : GetNode().FindAll<ui::PageLoadingIndicator>())
        indicator->GetNode().FindOrAdd<CanvasGroup>().alpha = 0;
}

void ClanPagePresenter::EnableScreens() {
    // The active node doubles as the mark that this has run. Visits and states both lead here, yet
    // the listeners are registered once, as long as nothing else turns the node off.
    if (screens->ActiveSelf()) return;
    screens->SetActive(true);
    Notifier<ClanCreationSucceedNotifier>().RegisterListener(this, &ClanPagePresenter::AwaitClan, Hears::Both);
    Notifier<ClanJoinSucceedNotifier>().RegisterListener(this, &ClanPagePresenter::AwaitClan, Hears::Both);
}

void ClanPagePresenter::AwaitClan(const ClanActionSucceedResult& result) {
    // A request that was merely sent brings no clan, so the present view stays.
    if (result.kind == SucceedKind::JoinRequestSentSucceeded) return;
    // IsDataInitialized becomes false again, and InitializeData can show the retry state until
    // ShowState sets the flag anew.
    isStateKnown_ = false;
    suggestedClansPresenter->GetNode().SetActive(false);
    firstLoad->GetNode().SetActive(true);
    firstLoad->SetState(ui::ListState::Loading);
}

Task<> ClanPagePresenter::PrepareState() {
    isFocused = true;
    // CanRefreshData returns this flag and nothing clears it, so refreshes are allowed from the
    // first visit on.
    wasVisited_ = true;
    EnableScreens();
    if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->OnPageNavigated(ui::GamePages::CLAN);
    foundation::Raise(ClanMetaTabViewCountsAnalyticsEvent(), this);
    co_return;
}

Task<> ClanPagePresenter::OnBeforeStateChange() {
    isFocused = false;
    co_return;
}

Task<bool> ClanPagePresenter::InitializeData() {
    firstLoad->SetState(ui::ListState::Loading);
    const bool isAnswered = co_await RefreshData();
    // Looks at the flag rather than at isAnswered, since ShowState sets it when a state arrives. A
    // reload that fails after a known state leaves the page as it is.
    if (!isStateKnown_) firstLoad->SetState(ui::ListState::Failed);
    co_return isAnswered;
}

Task<bool> ClanPagePresenter::RefreshData() {
    const ClanLoadResult result = co_await ClanDataGetterRequesterService::Get().LoadClan();
    co_return result != ClanLoadResult::Failed;
}

void ClanPagePresenter::ShowState(bool hasClan) {
    // Has to be read before the nodes are switched below; afterwards a first showing of the
    // suggestions would look like a repeated one.
    const bool wasSuggesting = suggestedClansPresenter->GetNode().ActiveSelf();
    isStateKnown_ = true;
    EnableScreens();
    firstLoad->GetNode().SetActive(false);
    suggestedClansPresenter->GetNode().SetActive(!hasClan);
    clanMainPagePresenter->GetNode().SetActive(hasClan);
    if (hasClan) {
        // The player may have changed clans between two loads, and the chat must not stay in the old one's room.
        const auto& clan = Container<ClanContainer>().RetrieveClan();
        // 0 means that no clan was shown. From 0 to 8 or from 8 to 8 nothing is closed; from 5 to
        // 8 the chat is closed before OpenActive gets 8.
        const int previousId = std::exchange(shownClanId_, clan ? clan->id : 0);
        if (previousId != 0 && previousId != shownClanId_) ChatFeatureBootstrap::CloseActive();
        clanMainPagePresenter->Setup();
        ChatFeatureBootstrap::OpenActive(shownClanId_);
        return;
    }
    // A repeated state without a clan must not disturb a search, which Setup would end. AwaitClan
    // turns the node off, so the next such state after it goes through Setup.
    if (wasSuggesting)
        suggestedClansPresenter->Refresh();
    else
        suggestedClansPresenter->Setup();
    ChatFeatureBootstrap::CloseActive();
}

}  // namespace social::clans
