/*
 * Opens a private chat from a player's profile and fills the social page's chat list.
 * BtnPrivateChat::Execute waits for the social socket, reloads the friends, checks that the player
 * is among them, moves to the social page and adds a room if there is none. OpenRoom then makes
 * sure that the server has a conversation for the room and builds the chat view. The player may
 * leave or the page may vanish during a wait, so these conditions are checked again afterwards,
 * and a failed check ends the attempt.
 */
#include "social/direct/list/btn_private_chat.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/network_availability.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/social_server_manager.h"
#include "social/direct/list/chat_list_view.h"
#include "social/direct/service/direct_chat_service.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/navigation_item_presenter.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/toasts/toasts.h"

namespace social {

using namespace engine;
using ui::ToastKey;

namespace {

bool IsSocialSocketConnected() { return foundation::ServiceLocator::Find<net::SocketIOManager>().Connected; }

/// It comes back from a lost link by itself, which takes some seconds.
Task<bool> WaitForSocialSocket() {
    constexpr double kPatienceSeconds = 8;
    const auto deadline = RealSeconds(kPatienceSeconds);
    // Being offline ends the wait early, as the socket can't come back then. Otherwise it is
    // checked once a frame until the patience runs out.
    while (!IsSocialSocketConnected() && !net::NetworkAvailability::IsOffline() && !deadline.Done())
        co_await NextFrame();
    co_return IsSocialSocketConnected();
}

void ExplainRefusedOpening(const DirectChatApiException& refusal) {
    if (refusal.Is(DirectChatErrorCodes::NotFriends))
        ui::Toast(Texts::Get("direct_chat.not_friends"));
    else if (refusal.Is(DirectChatErrorCodes::ChatDisabled))
        ui::Toast(Texts::Get("direct_chat.turned_off"));
    else
        ui::Toast(ToastKey::DataFetchError);
}

/// The button's own spinner, or else the loading overlay, for as long as it lives.
class PrivateChatBusySign {
public:
    // Without a living callback there is no spinner to show, so the overlay takes its place. It is
    // a member and therefore disappears together with the sign.
    explicit PrivateChatBusySign(Callback<void(bool)> showBusy) : showBusy_(std::move(showBusy)) {
        showBusy_(true);
        if (!showBusy_.Alive()) overlay_.emplace(Texts::Get("busy.chat"));
    }
    ~PrivateChatBusySign() { showBusy_(false); }

private:
    Callback<void(bool)> showBusy_;
    std::optional<ui::Loading> overlay_;
};

/// A profile is often reached through other popups or a group's chat, which would cover the conversation.
void CloseCoveringScreens() {
    if (foundation::Popups().CurrentPopup()) foundation::Popups().CloseAllClosablePopup();
    if (auto* group = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group)) group->OnBack();
}

/// False when the player goes elsewhere before the page has arrived.
Task<bool> GoToSocialPage(SocialPageController& page, DirectChatPort& chat) {
    constexpr double kPatienceSeconds = 3;
    CloseCoveringScreens();
    // The page is reached by pressing its navigation item, as the player would, and only if it
    // isn't already in front.
    if (!page.isFocused)
        for (auto* item : World::Get().FindAll<ui::NavigationItemPresenter>(true))
            if (item->refrencePage == ui::GamePages::SOCIAL) item->OnNavItemPressed();
    const auto* strip = World::Get().Find<ui::PagesHolderAndNavigator>();
    const auto deadline = RealSeconds(kPatienceSeconds);
    // Three things must hold together: the page is focused, the chat is active and the navigation
    // strip isn't locked. A missing strip doesn't hold anything up. If all are met at the start,
    // no frame is spent; after three seconds the attempt is given up.
    while (!(page.isFocused && chat.IsActive() && !(strip && strip->IsNavigationLocked()))) {
        if (deadline.Done()) co_return false;
        co_await NextFrame();
    }
    co_return ui::RedirectGate::Get().IsPlayerFree();
}

void AddRoomIfMissing(const BtnPrivateChatDto& dto) {
    ChatManager& rooms = *SocialManager::TryGet()->chatManager;
    // The room's id is the other player's id as text. OpenRoom looks the room up by it and gives
    // up if there is none, so this has to run first.
    if (rooms.FindChat(dto.PlayerId)) return;
    rooms.chatList.push_back(std::make_shared<ChatCache>(dto.PlayerId, dto.OpponnentProfileName,
                                                         std::vector<CachedMessage>(), dto.Avatar, 0,
                                                         dto.OpponnentProfileTheme));
    rooms.UpdateChatListCache();
}

}  // namespace

const TypeOf<InitializeChatList_SocialService> InitializeChatList_SocialService::type{
    "Features.Social.InitializeChatList_SocialService", {Base<InitializeChatListComponent>()}};

void InitializeChatList_SocialService::Operation() {
    // The base operation is skipped entirely when there is no SocialManager.
    if (!SocialManager::TryGet()) return foundation::LogWarning("initialize Chats faield.");
    InitializeChatListComponent::Operation();
}

void InitializeChatList_SocialService::StartGivingData() {
    const DirectChatService* chat = DirectChatService::TryGet();
    if (chat && chat->IsActive()) SyncInbox().Forget();
}

Task<> InitializeChatList_SocialService::SyncInbox() {
    auto& list = *GetNode().Find<ChatListView>();
    list.ShowSyncState(ui::ListState::Loading);
    // Success ends the loading state with Empty and failure with Failed. The list is reloaded
    // below in both cases, so rooms that are already known appear even after a failed sync.
    list.ShowSyncState(co_await DirectChatService::TryGet()->Inbox.SyncAsync() ? ui::ListState::Empty
                                                                               : ui::ListState::Failed);
    ReloadChaches();
    // The sign may be absent, and it is hidden only if the socket is really connected, whatever
    // the sync returned.
    if (socketConnectError && IsSocialSocketConnected()) socketConnectError->SetActive(false);
}

void InitializeChatList_SocialService::ReloadChaches() {
    GetNode().FindAbove<SocialPageController>()->ReloadChatList();
}

Task<bool> InitializeChatList_SocialService::EnsureConversation(int playerId) {
    const ChatRoom room = Manager().FindChat(std::to_string(playerId));
    // A positive conversationId means that the server's conversation is already known, so no
    // request is made.
    if (room && room->conversationId > 0) co_return true;
    try {
        if (const auto conversation = co_await DirectChatService::TryGet()->Api.OpenConversationAsync(playerId))
            DirectChatService::TryGet()->Inbox.Accept(*conversation);
        co_return true;
    } catch (const DirectChatApiException& refusal) {
        // The details go to the log, while the player gets a short reason. False tells OpenRoom to
        // stop without a toast of its own.
        WarnOfFailure(fmt::format("Conversation with {} not opened", playerId), refusal);
        ExplainRefusedOpening(refusal);
        co_return false;
    }
}

Task<bool> InitializeChatList_SocialService::OpenRoom(std::string roomId) {
    constexpr auto kRetryAfter = std::chrono::seconds(30);
    const auto now = foundation::Utility::GetDateTimeUtc();
    // An entry exists while an attempt is waiting for the server. If one began at 12:00:00 and is
    // still waiting, a tap at 12:00:10 is turned away and one at 12:00:31 may try again. The
    // absolute value also copes with a clock that was set back: one moved by an hour doesn't block
    // the room for that hour.
    if (fixingCache.contains(roomId) && std::chrono::abs(now - fixingCache[roomId]) < kRetryAfter) {
        ui::Toast(ToastKey::PleaseTryAgainLater);
        co_return false;
    }
    fixingCache[roomId] = now;
    const ui::AwaitedScreen screen;
    const bool hasConversation = co_await EnsureConversation(std::atoi(roomId.c_str()));
    // Removed whether or not it worked, so the next attempt after an answer doesn't have to wait
    // out the 30 seconds.
    fixingCache.erase(roomId);
    if (!hasConversation || !screen.MayOpen()) co_return false;

    const auto& page = *GetNode().FindAbove<SocialPageController>();
    // Looked up only after the wait, because accepting the conversation or a sync may have changed
    // the list in the meantime.
    const ChatRoom room = Manager().FindChat(roomId);
    if (!room || !page.isFocused) co_return false;

    if (auto* open = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social)) {
        // The wanted chat is already open, so it stays as it is. One that is closing doesn't count
        // and is replaced, like another player's chat.
        if (open->Id() == roomId && !open->IsClosing()) co_return true;
        open->GetNode().SetActive(false);
        open->GetNode().Destroy();
    }
    Templates::Build("DirectChatView", *page.chatViewParent).Find<CreateChatViewComponent>()->Execute({.Chat = room});
    co_return true;
}

Task<> BtnPrivateChat::Execute(DirectChatPort& chat, BtnPrivateChatDto dto) {
    constexpr float kConnectionToastSeconds = 5;
    if (!ui::RedirectGate::Get().IsPlayerFree()) co_return ui::Toast(ToastKey::PleaseTryAgainLater);
    const Ref<SocialPageController> page = SocialPageController::Find();
    const ui::AwaitedScreen screen;
    // Optional so that the sign can be taken down in the middle: it is off during the move to the
    // social page and on again while the room opens. An early return removes it too.
    std::optional<PrivateChatBusySign> busy(dto.ShowBusy);
    // The page is checked after the wait, since it may have gone while the socket was coming back.
    if (!co_await WaitForSocialSocket() || !page)
        co_return ui::Toast(ToastKey::ServerConnectionError, {}, kConnectionToastSeconds);
    foundation::PlaySound(foundation::SoundType::OpenPopup);
    const auto friends = co_await SocialServerManager::Get().GetFriendsFromServer();
    busy.reset();
    if (friends) StoreFriends(*friends);
    if (!page) co_return;

    // While they can't be loaded, the last ones that were known count.
    if (std::ranges::count(foundation::Data<foundation::Friends>(), std::atoi(dto.PlayerId.c_str())) == 0) {
        ui::Toast(friends ? ToastKey::NotFriends : ToastKey::ServerCommunicationError);
        if (friends) CreateTab_FriendsService::Rebuild();
    } else {
        if (!screen.MayLeadAway() || !co_await GoToSocialPage(*page, chat)) co_return;
        AddRoomIfMissing(dto);
        busy.emplace(dto.ShowBusy);
        if (!co_await page->GetNode().FindBelow<InitializeChatList_SocialService>()->OpenRoom(dto.PlayerId)) co_return;
        busy.reset();
    }
    // Reached when the conversation has opened and also when the friend check failed. The early
    // returns above don't call it.
    dto.CloseProfilePopup();
}

}  // namespace social
