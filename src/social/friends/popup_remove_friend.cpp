/*
 * Ends friendships and clears conversations once the player has confirmed. Both ways to unfriend
 * go through EndFriendship, which asks the server first and changes the friend service, the chat
 * room, the friends tab and the leaderboard only after a success. From a profile that is all; from
 * the chat menu, the room of the open conversation is looked up, and its history is cleared
 * afterwards or on its own. Clearing hides the messages on the server, page by page, before the
 * local ones are forgotten.
 */
#include "social/friends/popup_remove_friend.h"

#include "engine/device/texts.h"
#include "foundation/util/log.h"
#include "social/api/social_server_manager.h"
#include "social/chats/chat_facades.h"
#include "social/friends/create_tab_friends.h"
#include "social/page/create_social_leaderboard.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social {
namespace {

void OnFriendRemoved(int playerId) {
    foundation::ServiceLocator::Find<AddFriendRequesterService>().EndFriendship(playerId);
    SocialManager* manager = SocialManager::TryGet();
    // A direct chat is found by the player's ID as text. Without a manager or such a chat, just
    // the lists below are refreshed. The cache is updated after both flags, so that it gets their
    // new values.
    if (const ChatRoom room = manager ? manager->chatManager->FindChat(std::to_string(playerId)) : nullptr) {
        room->isFriend = false;
        room->iEndedFriendship = true;
        manager->chatManager->UpdateChatListCache();
    }
    CreateTab_FriendsService::Rebuild();
    CreateSocialLeaderboard::RefreshIfShown();
}

/// Goes on to its end if its screen is closed meanwhile.
SocialServerManager::Response<> EndFriendship(int playerId) {
    const auto response = co_await SocialServerManager::Get().Unfriend(playerId);
    if (response) OnFriendRemoved(playerId);
    co_return response;
}

void ShowChatMenuError() { ui::Toast(Texts::Get("friends.chat_menu.error")); }

Task<bool> HideAllMessages(DirectChatPort& chat, int conversationId) {
    constexpr int kPageSize = 100;
    // A limit of 0 or less counts as 1. With 0, no filled batch would ever match the size, and a
    // whole page would go out at once. With a limit of 40, a page of 100 messages makes batches of
    // 40, 40 and 20.
    const auto batchSize = std::size_t(std::max(1, chat.HideBatchLimit()));
    for (std::string cursor;;) {
        const auto page = co_await chat.GetMessages(conversationId, kPageSize, cursor);
        if (!page) co_return false;

        std::vector<std::vector<std::string>> batches;
        for (const auto& message : page->results) {
            if (message.isDeleted || message.id.empty()) continue;
            if (batches.empty() || batches.back().size() == batchSize) batches.emplace_back();
            batches.back().push_back(message.id);
        }
        for (const auto& batch : batches) {
            if (!co_await chat.HideMessages(conversationId, batch)) co_return false;
        }
        // The test for an empty page also guards back() below. The cursor is the page's last
        // message, even if that one was skipped as deleted, so the next page starts beyond it.
        if (page->results.empty() || !page->hasNext) co_return true;
        cursor = page->results.back().id;
    }
}

}  // namespace

const TypeOf<Popup_RemoveFriend> Popup_RemoveFriend::type{
    "Features.Social.Popup_RemoveFriend",
    {Base<SocialBasePopup>(), Field("message", &Popup_RemoveFriend::message),
     Operation("OkBtn", &Popup_RemoveFriend::OkBtn)}};

void Popup_RemoveFriend::Execute(int playerId, const std::string& profileName, ui::BasePopup& profile) {
    playerId_ = playerId;
    profile_ = &profile;
    message->SetKey("friends.remove.question", {profileName});
}

Task<> Popup_RemoveFriend::Unfriend() {
    const ui::Loading loading(Texts::Get("busy.removing"));
    const auto removed = co_await EndFriendship(playerId_);
    // Closes the popup whatever the outcome. A late answer then ends without a message here,
    // though EndFriendship has already updated the local state if it was a success.
    Closing();
    if (removed.isLate) co_return;
    if (!removed) co_return ui::ToastFailure(removed);
    if (profile_) profile_->Close({}, kCloseDelay);
    Popup_SocialMessage::Show(Texts::Get("friends.remove.done"));
}

const TypeOf<Popup_ChatMenuRemoveFriend> Popup_ChatMenuRemoveFriend::type{"Features.Social.Popup_ChatMenuRemoveFriend",
                                                                          {Base<SocialBasePopup>()}};
const TypeOf<Popup_ChatMenuRemoveHistory> Popup_ChatMenuRemoveHistory::type{
    "Features.Social.Popup_ChatMenuRemoveHistory", {Base<SocialBasePopup>()}};

const TypeOf<ChatMenuPopup_OkBtn> ChatMenuPopup_OkBtn::type{
    "Features.Social.ChatMenuPopup_OkBtn",
    {Field("identifier", &ChatMenuPopup_OkBtn::identifier), Operation("Execute", &ChatMenuPopup_OkBtn::Execute)}};

void ChatMenuPopup_OkBtn::Execute() {
    // Set at the first tap and not reset, so a second tap can't start the work again.
    if (std::exchange(confirmed_, true)) return;
    GetNode().FindAbove<SocialBasePopup>()->Closing();
    SocialManager* manager = SocialManager::TryGet();
    const auto* view = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social);
    const ChatRoom room = manager && view ? manager->chatManager->FindChat(view->Id()) : nullptr;
    if (!room) return;
    // Both tasks are static and take the manager and the room as arguments, so they need nothing
    // of this button once its popup has closed.
    if (identifier == ui::Identifiers::Identidier_MenuItem::RemoveFriend)
        RemoveFriend(*manager, room).Forget();
    else
        RemoveHistory(*manager, room).Forget();
}

Task<bool> ChatMenuPopup_OkBtn::ClearHistory(DirectChatPort& chat, int conversationId) {
    if (!co_await HideAllMessages(chat, conversationId)) {
        foundation::LogWarning("[DirectChat] History not cleared: conversation {}", conversationId);
        ShowChatMenuError();
        co_return false;
    }
    // Comes after the server has hidden everything, so a failure leaves the local messages in
    // place. The view is looked up after the waiting, as it may have been closed meanwhile.
    chat.ForgetMessages(conversationId);
    co_await chat.RefreshConversation(conversationId);
    if (auto* view = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social)) view->OnBack();
    co_return true;
}

Task<> ChatMenuPopup_OkBtn::RemoveHistory(SocialManager& manager, ChatRoom room) {
    if (!manager.DirectChat || room->conversationId <= 0) co_return;
    const ui::Loading loading(Texts::Get("busy.removing"));
    co_await ClearHistory(*manager.DirectChat, room->conversationId);
}

// The friendship ends first, and the history is cleared only if that succeeded. If the clearing
// fails, the friendship stays ended.
Task<> ChatMenuPopup_OkBtn::RemoveFriend(SocialManager& manager, ChatRoom room) {
    const ui::Loading loading(Texts::Get("busy.removing"));
    const auto removed = co_await EndFriendship(std::atoi(room->id.c_str()));
    // A late failure shows no error here, but a late success still goes on to clear the history.
    if (!removed && !removed.isLate) ShowChatMenuError();
    if (!removed || !manager.DirectChat || room->conversationId <= 0) co_return;
    co_await ClearHistory(*manager.DirectChat, room->conversationId);
}

}  // namespace social
