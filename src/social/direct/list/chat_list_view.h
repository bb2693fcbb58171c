#pragma once
#include "social/page/social_page_controller.h"
#include "ui/lists/list_view.h"

/// The chats tab of the social page (templates `ChatListView` and `ChatRoomItemView`).
namespace social {

class DirectChatService;

/// A conversation's row. A tap opens it, and a long press offers to pin it.
class ChatRoomItemView final : public engine::Component {
public:
    static const engine::TypeOf<ChatRoomItemView> type;

    struct Entry {
        ChatRoom room;
        bool pinned = false;
        int unread = 0;           // 0 while its conversation is open
        std::string unsent = {};  // a text that hasn't got through
    };
    void Setup(const Entry& entry);
    void BounceUnread();
    void OpenChat();
    int ConversationId() const { return entry_.room ? entry_.room->conversationId : 0; }

private:
    void OnClick();

    engine::Ref<engine::Image> avatar;
    engine::Ref<engine::Label> roomName, lastMessage, time, notSeenMessages;
    engine::Ref<engine::Node> PinIcon, MutedIcon, notSeenMessagesObj;
    Entry entry_;
};

class ChatListView final : public engine::Component, public ChatListPort {
public:
    static const engine::TypeOf<ChatListView> type;

    void ReloadChatList(const std::vector<ChatRoom>& chats, bool reveal) override;
    void ShowChatTurnedOff(bool isTurnedOff) override;
    void RemoveChatLists() override { ReloadChatList({}, false); }
    /// What shows while there are no rows: Loading, Failed or Empty.
    void ShowSyncState(ui::ListState state);
    void PinUnpin(int roomId);

    engine::Ref<ActiveDeactiveMenuComponent> menu;

    void OnCreate() override;

private:
    void BindRow(ChatRoomItemView& row, const ChatRoomItemView::Entry& entry, int index, engine::Lifetime& use);
    void ShowState();

    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Node> chatTurnedOffOverlay;
    int maximumPinedPlayersCount = 5;

    engine::Own<ui::PooledList<ChatRoomItemView, ChatRoomItemView::Entry>> rooms_;
    std::map<std::string, int> shownUnread_;  // by room
    ui::ListState stateWithoutRows_ = ui::ListState::Loading;
};

/// The number of all unread direct messages, wherever a screen places it.
class DirectChatUnreadBadge final : public engine::Component {
public:
    static const engine::TypeOf<DirectChatUnreadBadge> type;

    void Apply(int count);
    void OnEnable() override;

private:
    void Attach();

    engine::Ref<engine::Node> badgeRoot;
    engine::Ref<engine::Label> countText;
    int maxDisplayedCount = 99;
};

}  // namespace social
