/*
 * Receives notification taps and leads the player to the matching screen, one tap at a time.
 * Tapped stores the newest tap in pending_ and starts RoutePendingTaps unless it is already
 * running. That loop waits for the redirect gate, takes the tap, records its id in the preferences
 * and runs Route under a time limit. Route clears the screen first and then hands over to a helper
 * for the destination. The helpers go through NavigateTo and give up quietly when the page,
 * feature or object they need isn't there.
 */
#include "inbox/taps/notification_tap_router.h"

#include "engine/app/app.h"
#include "engine/device/store.h"
#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/util/log.h"
#include "inbox/device/notification_tray.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/reminders/mobile_offline_notification.h"
#include "inbox/screens/popup_advance_inbox.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/clans/screens/detail/manage_clan_presenter.h"
#include "social/page/social_page_controller.h"
#include "ui/links/deep_link_manager.h"
#include "ui/links/redirect_gate.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace inbox {

using engine::Task;
using engine::World;
using foundation::ServiceLocator;
using ui::GamePages;

namespace {

// These limits have to fit together into RoutingTimeoutSeconds, which covers the whole route. The
// longest path is the direct chat, with 4 + 6 = 10 of the 20 seconds.
constexpr double NavigationTimeoutSeconds = 4;
constexpr double ConversationTimeoutSeconds = 6;
constexpr double ClanPageTimeoutSeconds = 4;

void LogTap(const std::string& line) { foundation::LogInfo("[NotificationTap] {}", line); }

double RealTimeNow() { return engine::Loop::Get().real.now; }

GamePages CurrentPage() { return GamePages(ui::PageStripState::Get().currentPageIndex); }

bool IsStripAtRest() {
    auto* pages = World::Get().Find<ui::PagesHolderAndNavigator>(true);
    // With no page strip in the scene the answer is no, so NavigateTo keeps waiting until its
    // deadline.
    return pages && !pages->IsNavigationLocked();
}

bool IsClanFeatureActive() {
    auto* clans = ServiceLocator::TryFind<foundation::ClanActivationService>();
    return clans && clans->IsActive();
}

/// True when the player has arrived on that very page.
Task<bool> NavigateTo(GamePages wanted) {
    auto* navigation = World::Get().Find<ui::NavigationController>(true);
    if (!navigation) co_return false;
    // A page that is turned off is replaced by home. The player is still moved, but the result is
    // false, because the page reached isn't the wanted one, and callers stop there.
    const GamePages page = ui::IsPageActive(wanted) ? wanted : GamePages::HOME;
    if (page != wanted) LogTap(engine::EnumName(wanted) + " is turned off, going home");
    navigation->NavigateToPage(page);
    const double deadline = RealTimeNow() + NavigationTimeoutSeconds;
    // At least one frame passes before the first check, so the strip can react to the request. The
    // wait ends early only when the page is right and the strip is unlocked.
    do
        co_await engine::NextFrame();
    while (RealTimeNow() < deadline && !(CurrentPage() == page && IsStripAtRest()));
    // Only the page index counts here. After a timeout the result can be true although the strip
    // is still locked.
    co_return CurrentPage() == wanted;
}

/// Nothing before the live chat has started, or when that takes too long.
Task<social::DirectChatPort*> WaitForDirectChat(double deadline) {
    while (RealTimeNow() < deadline) {
        auto* chat = social::SocialManager::TryGetDirectChat();
        if (chat && chat->IsActive()) co_return chat;
        co_await engine::NextFrame();
    }
    co_return nullptr;
}

Task<> OpenDirectChat(std::optional<int> conversationId) {
    if (!co_await NavigateTo(GamePages::SOCIAL)) co_return;
    auto* page = World::Get().Find<social::SocialPageController>();
    if (!page) co_return;
    page->OnSelectorBar(social::SocialPageController::kChatsTab);
    if (!conversationId) co_return;
    // One deadline covers both the start of the chat and the search for the conversation. If the
    // chat takes 2 seconds to become active, 4 are left for ShowConversation.
    const double deadline = RealTimeNow() + ConversationTimeoutSeconds;
    if (auto* chat = co_await WaitForDirectChat(deadline)) {
        auto shown = chat->ShowConversation(*conversationId);
        co_await engine::WhenAny(shown, engine::RealSeconds(deadline - RealTimeNow()));
        // WhenAny also returns when the time runs out, so Done tells which of the two ended.
        // Awaiting the finished task then yields its result, and false falls through to the log
        // line below.
        if (!shown.Done())
            shown.Stop();  // the player may be elsewhere by the time it came
        else if (co_await shown)
            co_return;
    }
    LogTap(fmt::format("conversation {} is not in the chat list, staying on the chats tab", *conversationId));
}

Task<> OpenClanJoinRequests() {
    if (!co_await NavigateTo(GamePages::CLAN)) co_return;
    // The presenter is looked up anew each frame, since it may appear only some time after the
    // page has been reached.
    for (const double deadline = RealTimeNow() + ClanPageTimeoutSeconds; RealTimeNow() < deadline;) {
        if (auto* manage = World::Get().Find<social::clans::ManageClanPresenter>())
            co_return manage->OpenJoinRequests();
        co_await engine::NextFrame();
    }
    LogTap("no clan of the player's on the clan page, staying there");
}

Task<> OpenInbox(std::optional<int> newsId) {
    if (!co_await NavigateTo(GamePages::HOME)) co_return;
    auto& features = ServiceLocator::Find<ui::FeatureActivationService>();
    // Both the inbox itself and its menu entry have to be on; otherwise the player stays at home.
    if (!IsInboxActive() || !features.IsHamburgerMenuItemActive(ui::HamburgerMenuItems::INBOX))
        co_return LogTap("the inbox is turned off, staying home");
    if (auto* popup = foundation::Popups().OpenPopup<Popup_AdvanceInbox>()) popup->Setup(newsId);
}

Task<> JoinInvitedLobby(std::optional<int> lobbyId) {
    const bool isHome = co_await NavigateTo(GamePages::HOME);
    // Without a lobby id, or when home wasn't reached, nothing is joined.
    if (isHome && lobbyId) ui::DeepLinkManager::Get().JoinLobbyFromNotification(*lobbyId);
}

Task<> Route(NotificationTapRoute route) {
    using enum NotificationTapDestination;
    if (route.Destination == Unknown)
        foundation::LogWarning("[NotificationTap] unknown type '{}', the game just opens", route.Type);
    // Leaves before anything is closed, so a tap without a usable destination doesn't disturb what
    // the player has open.
    if (route.Destination == None || route.Destination == Unknown) co_return;

    // What is queued waits until the player is back at home.
    const auto queueBlock = engine::Make<engine::Object>();
    // The object that stands for the block belongs to this coroutine, so it lives until the
    // routing ends or is stopped.
    foundation::Popups().SetQueueBlocked(queueBlock.get(), true);
    foundation::Popups().CloseAllClosablePopup(0);
    // Also the one that the tap is about: the way there brings the bars back, which would cover it.
    if (auto* chat = social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social)) chat->OnBack();
    // Gives the popups and the chat closed above one frame before the navigation starts.
    co_await engine::NextFrame();

    const bool needsClans = route.Destination == ClanChat || route.Destination == ClanJoinRequest;
    // With clans off, both clan destinations end at home, before any wait for the clan page
    // begins.
    if (needsClans && !IsClanFeatureActive()) {
        co_await NavigateTo(GamePages::HOME);
        co_return;
    }
    switch (route.Destination) {
    case DirectChat: co_await OpenDirectChat(route.ConversationId); break;
    case ClanChat: co_await NavigateTo(GamePages::CLAN); break;
    case FriendRequest: co_await NavigateTo(GamePages::SOCIAL); break;
    case Inbox: co_await OpenInbox(route.NewsId); break;
    case MatchInvitation: co_await JoinInvitedLobby(route.LobbyId); break;
    case ClanJoinRequest: co_await OpenClanJoinRequests(); break;
    default: break;
    }
}

/// False for a tap that was routed before. A tap is remembered first, so that one that fails is not tried again.
bool RememberTap(const std::string& tapId) {
    // Without an id there is nothing to compare, so such a tap passes each time and leaves no
    // entry.
    if (tapId.empty()) return true;
    NotificationTapHistory history(engine::Preferences::Text(NotificationTapRouter::HistoryKey));
    if (!history.Add(tapId)) return false;
    engine::Preferences::Set(NotificationTapRouter::HistoryKey, history.Save());
    // Written out before the routing starts, so the entry doesn't depend on the app living long
    // enough to save it later.
    engine::Preferences::Flush();
    return true;
}

}  // namespace

NotificationTapRouter::NotificationTapRouter() {
    NotificationTray::Get().tapped.Add(this, &NotificationTapRouter::CheckLocalNotificationTap);
    engine::App::focused.Add(this, [](bool focused) {
        if (focused) NotificationTray::Get().ClearShown();
    });
    // A tap that waits for the gate must not carry over to the next account. RoutePendingTaps
    // copes with finding it gone.
    foundation::WhenAccountEnds({this, [this] { pending_.reset(); }});
    // A tap that came before the subscription above, such as the one that launched the app, would
    // otherwise go unnoticed.
    CheckLocalNotificationTap();
}

void NotificationTapRouter::CheckLocalNotificationTap() {
    // Returns before TakeTapped, so under the restriction the tap isn't taken from the tray here.
    if (OfflineNotificationRestriction::IsRestricted()) return;
    const auto tap = NotificationTray::Get().TakeTapped(MobileOfflineNotification::ChannelId);
    if (!tap || tap->intentData.empty()) return;
    // The fire time is part of the tap id, so a notification that reuses an id at another time
    // counts as a new tap.
    const std::string ticks = std::to_string(TicksOf(foundation::DateTime(foundation::TimeSpan(tap->fireTime))));
    Tapped(NotificationTapData::Decode(tap->intentData), "local:" + tap->id + ":" + ticks, "local");
}

void NotificationTapRouter::Tapped(const TapPayload& data, std::string tapId, const std::string& source) {
    // Replaces a tap that is still waiting; the replaced one is neither routed nor remembered.
    pending_ = {NotificationTapRoute::From(data), std::move(tapId)};
    LogTap(source + " tap " + pending_->TapId + ": " + pending_->Route.ToString());
    // Only one loop runs at a time. If one is active, it finds the new tap in pending_ on its next
    // round.
    if (!routing_ || routing_->Done()) routing_ = RoutePendingTaps();
}

Task<> NotificationTapRouter::RoutePendingTaps() {
    while (pending_) {
        co_await ui::RedirectGate::Get().WaitUntilOpen();
        // Taken only after the gate has opened, so the newest tap wins. Emptying pending_ here
        // lets a tap that arrives during the routing below be seen as new by the loop condition.
        const auto tap = std::exchange(pending_, std::nullopt);
        // The tap may have been cleared during the wait, as happens when the account ends.
        if (!tap) break;
        if (RememberTap(tap->TapId))
            co_await RouteSafely(tap->Route);
        else
            LogTap(tap->TapId + " was routed before, skipped");
    }
}

Task<> NotificationTapRouter::RouteSafely(NotificationTapRoute route) {
    auto run = Route(route);
    run.StopWith(*this);
    co_await engine::WhenAny(run, engine::RealSeconds(RoutingTimeoutSeconds));
    // A route that hangs is stopped here; otherwise the loop would never get to the next tap.
    if (!run.Done()) {
        run.Stop();
        co_return foundation::LogWarning("[NotificationTap] routing did not finish, giving up on it");
    }
    try {
        // The task is already done, and awaiting it brings out its exception. Catching it here
        // keeps one failed route from ending the loop.
        co_await run;
    } catch (const std::exception& error) {
        engine::errorLog("[NotificationTap] routing " + route.ToString() + " failed: " + error.what());
    }
}

}  // namespace inbox
