/*
 * Declares the chat screen of one group, which owns its conversation only while it is open. The
 * rows read their data back through `Conversation` and `Group`, and the group's details come in by
 * way of `ShowDetails`.
 */
#pragma once
#include "chat/runtime/left_conversations.h"
#include "chat/screen/chat_screen.h"
#include "social/chats/chat_facades.h"
#include "social/groups/chat/group_conversation.h"
#include "social/groups/group_views.h"

namespace social::groups {

/// A group's chat, with the group's appearance and level in its header.
class CreateChatView_GroupService final : public CreateChatViewComponent {
public:
    static const engine::TypeOf<CreateChatView_GroupService> type;

    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Group; }
    // Valid from `Operation`, which fills `chat_`, until `OnDestroy` moves it away.
    const GroupConversation& Conversation() const { return *chat_; }
    /// As the server knew it last; empty before the first response.
    const GroupResponse& Group() const { return group_; }

    void OnBack() override;
    void OnDestroy() override { chat::LeftConversations::Add(std::move(chat_)); }
    void OnSend() override { chatScreen->SendTyped(); }
    void OnSendSticker(const std::string& stickerId) override;
    // The reply is dropped here because the `retrieved` event brings the same data to
    // `ShowDetails`.
    void OnUpdateLevelBar() override { GroupServerManager::Get().RetrieveGroup(GroupId()).Forget(); }

private:
    void Operation() override;
    void ReadChat() override;
    int GroupId() const { return std::atoi(Id().c_str()); }
    void ShowDetails(const GroupResponse& group);
    void OpenProfile() { ShowGroupProfile(GroupId()); }

    engine::Ref<GroupHeader> header;
    engine::Ref<chat::ChatScreen> chatScreen;
    engine::Ref<engine::Node> AddMemberBtn, matchesButton, lobbyNotice;

    engine::Own<GroupConversation> chat_;
    GroupResponse group_;
};

}  // namespace social::groups
