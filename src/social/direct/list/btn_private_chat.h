#pragma once
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"

/// The two steps before a conversation opens: from a friend to a room, and from a room to its conversation.
namespace social {

/// Syncs the list of chats, or makes sure that one room has a conversation on the server.
class InitializeChatList_SocialService final : public InitializeChatListComponent {
public:
    static const engine::TypeOf<InitializeChatList_SocialService> type;

    ui::Identifiers::InitializeChatlist Identifier() const override {
        return ui::Identifiers::InitializeChatlist::Social;
    }
    /// Opens the room's screen over the social page. False after a refusal, which a toast has explained.
    engine::Task<bool> OpenRoom(std::string roomId);

private:
    void Operation() override;
    ChatManager& Manager() override { return *SocialManager::TryGet()->chatManager; }
    void StartGivingData() override;
    bool RemoveCache(int) override { return false; }
    void AppendOrFixCache(const std::string&, int) override {}
    void ReloadChaches() override;

    engine::Task<> SyncInbox();
    engine::Task<bool> EnsureConversation(int playerId);
};

/// What the chat buttons of a friend's row and of a profile do.
struct BtnPrivateChat {
    /// Checks the friendship, leads to the social page and opens the conversation.
    static engine::Task<> Execute(DirectChatPort& chat, BtnPrivateChatDto dto);
};

}  // namespace social
