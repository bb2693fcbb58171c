#include "assets/loaders/asset_manager_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "foundation/data/data_manager.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/chat/group_manager.h"
#include "social/groups/group_screens.h"
#include "test/social/social_test.h"
#include "ui/navigation/single_page_controller.h"

using namespace engine;
using namespace social;
using namespace social::groups;

namespace {

class Groups : public test::SocialTest {
protected:
    static constexpr auto kGroup = "/api/social/group/5/";

    Groups() {
        auto& art = Service<assets::LocalAssetLoader>();
        foundation::ServiceLocator::Register(Make<assets::AssetManagerService>(art, art));
        Serve("level/?page=1", R"({"next": "more", "results": [{"threshold": 0}, {"threshold": 100}]})");
        Serve("level/?page=2", R"({"results": [{"threshold": 300}]})");
        Serve("level/configuration/", R"({"searchable_option": {"id": 3}})");
        Serve("", R"([{"id": 5, "name": "Foxes"}, {"id": 6, "name": "Owls"}])");
        Serve("chat/summary/", R"([{"group_id": 5, "count": 1}])");
        Serve("chat?group_id=5&limit=20&direction=previous",
              R"({"chat_messages": [{"id": "a", "message": "hello", "sender": {"id": 8}}]})");
        ServeGroup("member");
        foundation::ServiceLocator::Register(Make<SocialManager>());
    }
    void Serve(const std::string& path, const std::string& body) {
        http.On("GET", "/api/social/group/" + path, Json::Parse(body));
    }
    void ServeGroup(const std::string& ownRole) {
        Serve("5/", R"({"id": 5, "name": "Foxes", "xp": 150, "join_member_state": "request_only", "minimum_cup": 70,
            "wallet": [{"amount": 9, "currency": {"name": "gem"}}, {"amount": 1, "currency": {"name": "coin"}}],
            "members": [{"user": {"id": 8}, "role": "owner"}, {"user": {"id": 9}}, {"user": {"id": 7}, "role": ")" +
                        ownRole + "\"}]}");
    }
    void OpenPage() {
        Templates::Build("GroupPageController", *screen).Find<ui::SinglePageController>()->PrepareState().Forget();
        Settle();
    }
    static net::SocketIOManager& Socket() { return foundation::ServiceLocator::Find<net::SocketIOManager>(); }
    static CachedMessage Line(const std::string& group, const std::string& text) {
        CachedMessage message;
        message.GroupId = group;
        message.id = message.message = text;
        message.sender.uuid = "8";
        return message;
    }
    static ChatCache& Room(const std::string& id) { return *GroupManager::TryGet()->FindChat(id); }
    static bool IsChatOpen() { return CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group); }
};

TEST(GroupLevels, FollowTheThresholds) {
    for (const auto& [xp, index] : {std::pair(-5, 0), {10, 0}, {99, 0}, {100, 1}, {299, 1}, {300, 2}, {9999, 2}})
        EXPECT_EQ(SetLevel(xp, {10, 100, 300}), index) << xp;
    EXPECT_EQ(SetLevel(5, {}), -1);
    EXPECT_EQ(LevelProgress(150, {.Threshold = 100}, GroupLevelModel{.Threshold = 300}), 0.25);
    EXPECT_EQ(LevelProgress(150, {.Threshold = 100}, {}), 0.5);
    EXPECT_EQ(LevelProgress(0, {}, {}), 0);
}

TEST_F(Groups, TheFirstGroupIsReadWithAllPagesOfLevels) {
    ServeGroup("admin");
    EXPECT_EQ(Result(GroupServerManager::Get().RetrieveGroup(5))->Level(), 1);
    EXPECT_EQ(foundation::Data<foundation::LevelsLimit>(), 2);
    EXPECT_EQ(foundation::Data<foundation::IsGroupAdmin>(), 1);
    EXPECT_EQ(foundation::Data<foundation::GroupOwner>(), "8");
    EXPECT_EQ(foundation::Data<foundation::GroupWallet>(), 9);
    EXPECT_TRUE(Result(GroupServerManager::Get().RetrieveGroupLevels())->back().HasSearchable);
}

TEST_F(Groups, RoomsKeepTwentyMessagesAndLeaveOutOwnGifts) {
    for (int number = 0; number < 21; ++number)
        Socket().OnGetChatGroup.Raise(Line("6", "$t1ck6r=" + std::to_string(number) + "#"), "");
    Socket().OnGroupPlayerDonated.Raise({.group = {.id = 6}, .message = {.type = "donation"}, .user = {.id = 7}});
    GroupManager::TryGet()->LoadStoredChats();
    ASSERT_EQ(Room("6").messages.size(), 20u);
    EXPECT_EQ(StickerIdOf(Room("6").messages.front().message), "1");
    EXPECT_EQ(Room("6").lastMessage.Type, MessageType::Sticker);
    EXPECT_EQ(Room("6").notSeenMessagesCount, 21);
}

TEST_F(Groups, OnlyTheOpenGroupsMessagesCountAsRead) {
    OpenPage();
    Tap("Group_5");
    Socket().OnGetChatGroup.Raise(Line("5", "here"), "");
    Socket().OnGetChatGroup.Raise(Line("6", "elsewhere"), "");
    EXPECT_EQ(Room("5").ReadMessges, 2);
    EXPECT_EQ(Room("5").notSeenMessagesCount.value_or(0), 0);
    EXPECT_EQ(Room("6").notSeenMessagesCount, 1);
    Socket().OnGroupKiked.Raise({.group_id = 5, .user = {.id = 7}});
    Settle();
    EXPECT_FALSE(IsChatOpen());
}

TEST_F(Groups, AChatThatFailedToLoadOpensOnTheNextTap) {
    Serve("chat?group_id=5&limit=20&direction=previous", "{}");
    OpenPage();
    http.On("GET", "/api/social/group/chat?group_id=5&limit=20&direction=previous", Json::Object(), 500);
    Tap("Group_5");
    EXPECT_FALSE(IsChatOpen());
    Serve("chat?group_id=5&limit=20&direction=previous", "{}");
    Settle();
    Tap("Group_5");
    EXPECT_TRUE(IsChatOpen());
}

TEST_F(Groups, TheProfileOffersWhatTheRoleAllows) {
    ShowGroupProfile(5);
    Settle();
    EXPECT_TRUE(Has("Leave"));
    EXPECT_FALSE(Has("ActiveMenuBtn") || Has("Settings") || Has("AskToJoin"));
    ServeGroup("admin");
    Result(GroupServerManager::Get().RetrieveGroup(5));
    Settle();
    EXPECT_FALSE(popups->CurrentPopup()->GetNode().Named("Member_8")->At("ActiveMenuBtn").Active());
    Tap("ActiveMenuBtn");
    EXPECT_TRUE(Has("Kick"));
    EXPECT_FALSE(Has("Promote"));
}

TEST_F(Groups, ARefusedRequestToJoinIsNotCalledSent) {
    Serve("", "[]");
    http.On("GET", "/api/social/group/5/send_join_request/", {{"message", "It is full"}}, 400);
    ShowGroupProfile(5);
    Settle();
    Tap("AskToJoin");
    EXPECT_TRUE(Shows("It is full"));
    EXPECT_FALSE(Shows("ارسال شد"));
}

TEST_F(Groups, UntouchedSettingsAreSavedAsTheyWereAndARefusalKeepsThem) {
    const std::string update = std::string(kGroup) + "update_settings/";
    http.On("POST", update, Json::Object(), 403);
    foundation::SetData<foundation::LastOpenedGroup>(5);
    OpenGroupSettings().Forget();
    Settle();
    EXPECT_FALSE(Has("DeleteButton"));
    Tap("Save");
    EXPECT_EQ(http.Last("POST", update).Body(), Json::Parse(R"({"info": "", "is_searchable": false,
        "hide_members": false, "minimum_cup": 70, "join_member_state": "request_only"})"));
    EXPECT_FALSE(Shows("با موفقیت"));
    EXPECT_TRUE(Has("Save"));
}

}  // namespace
