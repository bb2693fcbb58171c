#include "foundation/application/account_lifetime.h"
#include "social/api/legacy_group_requests.h"
#include "social/chats/chat_facades.h"
#include "social/friends/popup_remove_friend.h"
#include "test/social/social_test.h"

using namespace engine;
using namespace social;

namespace {

struct FakeDirectChat final : DirectChatPort {
    int messageCount = 250;
    bool failsToHide = false;
    std::vector<std::size_t> hidden;  // the size of each batch

    bool IsActive() const override { return true; }
    void Start() override {}
    void Stop() override {}
    bool IsFeatureEnabled() const override { return true; }
    void CountUnread() override {}
    void OpenChat(BtnPrivateChatDto) override {}
    Task<bool> ShowConversation(int) override { co_return false; }
    void WatchPresence(const std::vector<int>&) override {}
    void OverlayPresence(SocialUsers&) const override {}
    int HideBatchLimit() const override { return 60; }
    void ForgetMessages(int) override {}
    Task<> RefreshConversation(int) override { co_return; }
    Task<std::optional<HistoryPage>> GetMessages(int, int limit, std::string cursor) override {
        HistoryPage page;
        int id = cursor.empty() ? messageCount : std::stoi(cursor) - 1;
        for (; id > 0 && std::ssize(page.results) < limit; --id)
            page.results.push_back({std::to_string(id), id == 1});
        page.hasNext = id > 0;
        co_return page;
    }
    Task<bool> HideMessages(int, std::vector<std::string> ids) override {
        hidden.push_back(ids.size());
        co_return !failsToHide;
    }
};

struct FakeRoomView final : CreateChatViewComponent {
    int readRequests = 0;

    void OnCreate() override { roomName = &GetNode().Add<Label>(); }
    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Social; }
    void OnBack() override {}
    void ReadChat() override { ++readRequests; }
};

struct FakeListLoader final : InitializeChatListComponent {
    ui::Identifiers::InitializeChatlist Identifier() const override { return {}; }
    ChatManager& Manager() override { return *SocialManager::TryGet()->chatManager; }
    void StartGivingData() override { FixSpecificCache({{.Id = 1}}); }
    bool RemoveCache(int) override { return true; }
    void AppendOrFixCache(const std::string& id, int) override { CheckInitializeWillBeCompelete(id); }
    void ReloadChaches() override {}
};

class ChatRooms : public test::SocialTest {
protected:
    ChatRooms() { installer.RegisterRequireServices(); }
    static ChatManager& Rooms() { return *SocialManager::TryGet()->chatManager; }
    static CachedMessage Message(int id, const std::string& sender) {
        CachedMessage message;
        message.id = std::to_string(id);
        message.dateTime = foundation::DateTime(std::chrono::seconds(id));
        message.sender = {.uuid = sender, .profileName = "P" + sender, .avatarId = "3"};
        return message;
    }
    SocialManagerInstaller& installer = Service<SocialManagerInstaller>();
};

TEST_F(ChatRooms, ARoomKeepsItsNewestTwentyMessagesOverARestart) {
    for (int id = 1; id <= 21; ++id)
        Rooms().OnGetChat(Message(id, "100"), "P100");
    Rooms().FindChat("100")->peerLastReadId = "20";
    Rooms().OnChat("200", Message(30, "7"));
    loop.Frame();

    const auto restarted = Make<ChatManager>();
    restarted->LoadStoredChats();
    ASSERT_EQ(restarted->LoadChats().size(), 2u);
    EXPECT_EQ(restarted->chatList[0]->id, "200");
    EXPECT_TRUE(restarted->chatList[0]->notSeenMessages.empty());
    const ChatCache& room = *restarted->chatList[1];
    EXPECT_EQ(room.messages.size(), 20u);
    EXPECT_EQ(room.messages.front().id, "2");
    EXPECT_EQ(room.lastMessage.sender.profileName, "P100");
    EXPECT_EQ(room.peerLastReadId, "20");

    for (const char* broken : {"[{", "{}", R"([{"id": "1"}, {"messages": 5}])"}) {
        foundation::SetData<foundation::ChatListData>(broken);
        restarted->LoadStoredChats();
        EXPECT_TRUE(restarted->chatList.empty()) << broken;
    }
}

TEST_F(ChatRooms, OnlyTheOpenRoomsMessagesAreReadAtOnce) {
    const ChatRoom open = Rooms().GetChat("100", "P100"), closed = Rooms().GetChat("200", "P200");
    closed->notSeenMessagesCount = 1;
    auto& view = Add<FakeRoomView>();
    view.Execute({open});
    EXPECT_EQ(view.readRequests, 0);
    Rooms().OnGetChat(Message(1, "100"), "");
    Rooms().OnGetChat(Message(2, "200"), "");
    Settle();
    EXPECT_EQ(http.Count("POST", "/api/social/chat/read/"), 1u);
    EXPECT_TRUE(open->messages[0].isRead && open->notSeenMessages.empty());
    EXPECT_EQ(closed->notSeenMessagesCount, 2);
    Rooms().ReadChat("200", {"2", "3", "4"});
    EXPECT_EQ(closed->notSeenMessagesCount, std::nullopt);

    Rooms().OnGetChat(Message(3, "200"), "");
    view.Execute({closed});
    EXPECT_EQ(view.readRequests, 1);
}

TEST_F(ChatRooms, ALoaderDropsTheOldListOnceAndReportsOnItsRoom) {
    auto& loader = Add<FakeListLoader>();
    std::vector<bool> removed;
    for (const auto& [room, roomsLeft] : {std::pair(1, 0u), std::pair(2, 1u)}) {
        Rooms().GetChat("1", "");
        Rooms().GetChat("", "");
        loader.Execute({room, {&loader, [&](bool wasRemoved) { removed.push_back(wasRemoved); }}});
        EXPECT_EQ(Rooms().chatList.size(), roomsLeft);
    }
    EXPECT_EQ(removed, (std::vector{false, true}));
}

TEST_F(ChatRooms, TheyFollowAFriendsNewNameAndEndWithTheAccount) {
    Rooms().GetChat("100", "Old");
    const SocialUsers friends{{.profile = {.ID = 100, .AvatarId = "4", .ProfileName = "New"}}};
    EXPECT_TRUE(UpdateCacheNameAndAvatar(Rooms(), friends));
    EXPECT_FALSE(UpdateCacheNameAndAvatar(Rooms(), friends));
    foundation::EndAccount();
    EXPECT_FALSE(SocialManager::TryGet());
    installer.RegisterRequireServices();
    EXPECT_TRUE(Rooms().chatList.empty());
}

TEST_F(ChatRooms, TheHistoryIsClearedOnlyOnceTheFriendIsRemoved) {
    SocialManager& manager = *SocialManager::TryGet();
    manager.DirectChat = Make<FakeDirectChat>();
    auto& chat = static_cast<FakeDirectChat&>(*manager.DirectChat);
    const ChatRoom room = Rooms().GetChat("100", "P100");
    room->conversationId = 5;

    http.On("POST", "/api/player/unfriend/", {{"code", "blocked"}}, 403);
    Result(ChatMenuPopup_OkBtn::RemoveFriend(manager, room));
    EXPECT_TRUE(room->isFriend);
    EXPECT_TRUE(chat.hidden.empty()) << "the chat is gone, and the friend is not";

    http.On("POST", "/api/player/unfriend/", {{"code", "friendship_not_found"}}, 404);
    Result(ChatMenuPopup_OkBtn::RemoveFriend(manager, room));
    EXPECT_EQ(chat.hidden, (std::vector<std::size_t>{60, 40, 60, 40, 49}));
    EXPECT_TRUE(!room->isFriend && room->iEndedFriendship);
    TakeErrors();
}

TEST_F(ChatRooms, OlderRequestsSendWhatTheServerExpects) {
    http.others = {.body = R"({"total_docs": 4, "Chat": {"reported": {"id": 3}}})"};
    auto& server = SocialServerManager::Get();
    EXPECT_EQ(Result(server.ListChats({"9", "", RequestToLoadOlderMessages::directions::previous, 21}))->TotalDocs, 4);
    EXPECT_EQ(http.calls.back().query, "contact=9&offset=&limit=21&direction=previous");
    EXPECT_EQ(Result(server.ReportChat("m1"))->Reported.id, 3);
    Result(legacy::UpdateGroupRequestAndResponse(4, {.name = "Wolves"}).Send());
    EXPECT_EQ(http.Last("PUT", "/api/social/group/4/").Body(), (Json{{"name", "Wolves"}}));
    EXPECT_TRUE(Result(legacy::RetrieveGroupRequestAndResponse(4).Send())->Has("Chat"));
}

}  // namespace
