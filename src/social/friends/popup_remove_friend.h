#pragma once
#include "social/chats/social_manager.h"
#include "social/popups/social_base_popup.h"

/// The confirmations for ending a friendship and for clearing a conversation.
namespace social {

/// Opened from a friend's profile, which closes with it after a success.
class Popup_RemoveFriend final : public SocialBasePopup {
public:
    static const engine::TypeOf<Popup_RemoveFriend> type;

    void Execute(int playerId, const std::string& profileName, ui::BasePopup& profile);
    void OkBtn() { Unfriend().Forget(); }

private:
    engine::Task<> Unfriend();

    engine::Ref<engine::Label> message;
    int playerId_ = 0;
    engine::Ref<ui::BasePopup> profile_;
};

// Opened from the menu of the open conversation.
struct Popup_ChatMenuRemoveFriend final : SocialBasePopup {
    static const engine::TypeOf<Popup_ChatMenuRemoveFriend> type;
};
struct Popup_ChatMenuRemoveHistory final : SocialBasePopup {
    static const engine::TypeOf<Popup_ChatMenuRemoveHistory> type;
};

/// Their confirm button. The work outlives the popup.
class ChatMenuPopup_OkBtn final : public engine::Component {
public:
    static const engine::TypeOf<ChatMenuPopup_OkBtn> type;

    void Execute();

    /// Hides all messages of a conversation for this player, page by page. What was hidden before a failure stays so.
    static engine::Task<bool> ClearHistory(DirectChatPort& chat, int conversationId);
    /// Clears the history first, and stops if that fails.
    static engine::Task<> RemoveFriend(SocialManager& manager, ChatRoom room);
    static engine::Task<> RemoveHistory(SocialManager& manager, ChatRoom room);

private:
    ui::Identifiers::Identidier_MenuItem identifier = {};
    bool confirmed_ = false;
};

}  // namespace social
