#include "assets/loaders/asset_manager_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "engine/view/button.h"
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/groups/api/group_requests.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/chat/group_manager.h"
#include "social/groups/group_screens.h"
#include "social/groups/settings/group_creation_avatars.h"
#include "social/groups/treasury/reward_component.h"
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
            "wallet": [{"amount": 1, "currency": {"name": "coin"}}, {"amount": 9, "currency": {"name": "group_gem"}}],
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
        Socket().OnGetChatGroup.Raise(Line("6", fmt::format("$t1ck6r={}#", number)), "");
    Socket().OnGroupPlayerDonated.Raise({.group = {.id = 6}, .message = {.type = "donation"}, .user = {.id = 7}});
    loop.Frame();
    GroupManager::TryGet()->LoadStoredChats();
    ASSERT_EQ(Room("6").messages.size(), 20u);
    EXPECT_EQ(StickerIdOf(Room("6").messages.front().message), "1");
    EXPECT_EQ(Room("6").lastMessage.Type, MessageType::Sticker);
    EXPECT_EQ(Room("6").notSeenMessagesCount, 21);
}

TEST_F(Groups, AListThatFailedComesByItselfOnceTheConnectionIsBack) {
    http.On("GET", "/api/social/group/", Json::Object(), 503);
    OpenPage();
    EXPECT_TRUE(Shows("فهرست دریافت نشد"));
    const auto isBack = [&] {
        Serve("", R"([{"id": 5, "name": "Foxes"}])");
        foundation::Raise(foundation::LookAgain());
        Settle();
    };
    isBack();
    EXPECT_TRUE(Has("Group_5"));

    http.On("GET", "/api/social/group/", Json::Object(), 503);
    RebuildGroupsList();
    Settle();
    EXPECT_TRUE(Shows("فهرست تازه نشد")) << "over the rows of before";
    isBack();
    EXPECT_FALSE(Shows("فهرست تازه نشد"));
}

TEST_F(Groups, OnlyTheOpenGroupsMessagesCountAsRead) {
    OpenPage();
    Tap("Group_5");
    Socket().OnGetChatGroup.Raise(Line("5", "here"), "");
    Socket().OnGetChatGroup.Raise(Line("6", "elsewhere"), "");
    Socket().OnNewMember.Raise({.group_id = 6, .message = {.message = "you have joined"}, .user = {.id = 7}});
    EXPECT_EQ(Room("5").ReadMessges, 2);
    EXPECT_EQ(Room("5").notSeenMessagesCount.value_or(0), 0);
    EXPECT_EQ(Room("6").notSeenMessagesCount, 1);
    Socket().OnGroupKiked.Raise({.group_id = 5, .user = {.id = 7}});
    Settle();
    EXPECT_FALSE(IsChatOpen());
}

TEST_F(Groups, AGroupThatWasReadIsNotMarkedWhileTheListLoads) {
    OpenPage();
    Socket().OnGetChatGroup.Raise(Line("5", "here"), "");
    Settle();
    const auto isMarked = [&] { return screen->Named("Group_5")->Named("Unseen")->ActiveSelf(); };
    EXPECT_TRUE(isMarked());
    Tap("Group_5");
    http.On("GET", "/api/social/group/", {.body = "[]", .delay = 10});
    CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group)->OnBack();
    Settle();
    EXPECT_FALSE(isMarked());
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
    EXPECT_FALSE(Has("ActiveMenuBtn"));
    EXPECT_FALSE(Has("Settings"));
    EXPECT_FALSE(Has("AskToJoin"));
    ServeGroup("admin");
    Result(GroupServerManager::Get().RetrieveGroup(5));
    Settle();
    Node& profile = popups->CurrentPopup()->GetNode();
    EXPECT_FALSE(profile.Named("Member_8")->At("ActiveMenuBtn").Active());
    profile.Named("Member_9")->At("ActiveMenuBtn").Find<Button>()->Click();
    Settle();
    EXPECT_TRUE(Has("Kick"));
    EXPECT_FALSE(Has("Promote"));
}

TEST_F(Groups, ARowTellsItsLevelAndWhetherItPlays) {
    Serve("", R"([{"id": 5, "status": 1, "level": {"id": 4}}, {"id": 6, "status": 0, "active_matches": 1}])");
    OpenPage();
    EXPECT_TRUE(Shows("سطح ۳"));
    EXPECT_TRUE(Shows("آماده بازی"));
    EXPECT_TRUE(Shows("در حال بازی"));
    Socket().OnGroupLobbyClosed.Raise({.group = 5});
    Settle();
    EXPECT_FALSE(Shows("آماده بازی"));
    Socket().OnGroupGameLobbyCreated.Raise({.group = {.id = 5}});
    Settle();
    EXPECT_TRUE(Shows("آماده بازی"));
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

TEST_F(Groups, TheOpenPageListsAGroupThatHasLetThePlayerIn) {
    Serve("", R"([{"id": 5, "name": "Foxes"}])");
    OpenPage();
    EXPECT_FALSE(Has("Group_6"));
    Serve("", R"([{"id": 5, "name": "Foxes"}, {"id": 6, "name": "Owls"}])");
    Socket().OnGroupRequestAccepted.Raise({.group = {.id = 6}});
    Settle();
    EXPECT_TRUE(Has("Group_6"));
}

TEST_F(Groups, WhoWasInvitedBecomesAMemberByAskingAndIsNotToldOfARequest) {
    Serve("", "[]");
    http.On("GET", "/api/social/group/5/send_join_request/", {{"id", 5}});
    ShowGroupProfile(5);
    Settle();
    Serve("", R"([{"id": 5, "name": "Foxes"}])");
    Tap("AskToJoin");
    Settle();
    EXPECT_FALSE(Shows("ارسال شد"));
    EXPECT_TRUE(Has("Leave"));
}

TEST_F(Groups, AGuestKeepsTheProfileWhenALaterLookFailsAndLearnsOfBeingLetIn) {
    Serve("", "[]");
    ShowGroupProfile(5);
    Settle();
    http.On("GET", "/api/social/group/5/", Json::Object(), 503);
    foundation::Raise(foundation::LookAgain());
    Settle();
    EXPECT_TRUE(Has("Member_9"));
    ServeGroup("member");
    Serve("", R"([{"id": 5, "name": "Foxes"}])");
    foundation::Raise(foundation::LookAgain());
    Settle();
    EXPECT_TRUE(Has("Leave"));
}

TEST_F(Groups, WhetherAskingMadeAMemberIsAskedUntilItIsKnown) {
    Serve("", "[]");
    http.On("GET", "/api/social/group/5/send_join_request/", {{"id", 5}});
    ShowGroupProfile(5);
    Settle();
    http.On("GET", "/api/social/group/", Json::Object(), 500);
    Tap("AskToJoin");
    Settle(5);
    EXPECT_FALSE(Shows("ارسال شد"));
    Serve("", R"([{"id": 5, "name": "Foxes"}])");
    Settle(5);
    EXPECT_FALSE(Shows("ارسال شد"));
    EXPECT_TRUE(Has("Leave"));
}

TEST_F(Groups, ARefusedQuestionWhetherAskingMadeAMemberIsNotAskedAgain) {
    Serve("", "[]");
    http.On("GET", "/api/social/group/5/send_join_request/", {{"id", 5}});
    ShowGroupProfile(5);
    Settle();
    http.On("GET", "/api/social/group/", Json::Object(), 403);
    Tap("AskToJoin");
    EXPECT_TRUE(Shows("ارسال شد"));
    const std::size_t calls = http.calls.size();
    Settle(10);
    EXPECT_EQ(http.calls.size(), calls);
}

TEST_F(Groups, UntouchedSettingsAreSavedAsTheyWereAndARefusalKeepsThem) {
    const std::string update = std::string(kGroup) + "update_settings/";
    http.On("POST", update, Json::Object(), 403);
    foundation::SetData<foundation::LastOpenedGroup>(5);
    GroupBtn_OpenSettingPanelService().Forget();
    Settle();
    EXPECT_FALSE(Has("DeleteButton"));
    for (const char* step : {"Decrease", "Decrease", "Increase"})  // 70 is between 0 and 250
        Tap(step);
    Tap("Save");
    EXPECT_EQ(http.Last("POST", update).Body(), Json::Parse(R"({"info": "", "is_searchable": false,
        "hide_members": false, "minimum_cup": 70, "join_member_state": "request_only"})"));
    EXPECT_FALSE(Shows("با موفقیت"));
    EXPECT_TRUE(Has("Save"));
}

TEST_F(Groups, ADescriptionIsKeptUntilItIsSavedUnlessItIsTheGroupsOwnAgain) {
    foundation::SetData<foundation::LastOpenedGroup>(5);
    const auto typeInto = [&](const std::string& saved, const std::string& typed) {
        Serve("5/", R"({"id": 5, "info": ")" + saved + "\"}");
        GroupBtn_OpenSettingPanelService().Forget();
        Settle();
        auto& input = *popups->CurrentPopup()->GetNode().FindBelow<TextInput>();
        const std::string shown = input.Text();
        input.Set(typed);
        popups->CloseAllPopups();
        Settle();
        return shown;
    };
    EXPECT_EQ(typeInto("old", "new"), "old");
    EXPECT_EQ(typeInto("old", "old"), "new");
    EXPECT_EQ(typeInto("another leader's", ""), "another leader's");
}

TEST_F(Groups, TheChoiceOfAnAvatarBeginsWithTheGroupsOwn) {
    foundation::SetData<foundation::LastOpenedGroup>(5);
    const auto selectedFor = [&](const std::string& avatar) {
        Serve("5/", R"({"id": 5, "image": {"current": ")" + avatar + "\"}}");
        GroupBtn_OpenSettingPanelService().Forget();
        Settle();
        Tap("ChangeAvatar");
        return popups->CurrentPopup()->GetNode().FindBelow<GroupCreationAvatars>()->Selected();
    };
    EXPECT_EQ(selectedFor("3"), "3");
    EXPECT_EQ(selectedFor("9"), "") << "it was bought";
}

TEST_F(Groups, TheSearchShowsItsResultsInBatchesAndRetriesAFailure) {
    const std::string search = "/api/social/group/search/?name=";
    http.On("GET", search, Json::Object(), 500);
    OpenGroupSearch();
    Tap("Find");
    http.On("GET", search, {{"results", Players(1, 12)}});
    Tap("تلاش دوباره");
    http.Once("GET", search, {{"detail", "busy"}}, 503);
    Tap("Find");
    EXPECT_TRUE(Shows("سرور پاسخ نمی‌دهد")) << "over the earlier results";
    EXPECT_TRUE(Has("Found_10"));
    EXPECT_FALSE(Has("Found_11"));
    popups->CurrentPopup()->GetNode().FindBelow<ScrollView>()->SetVertical(0);
    Picture("search_more");
    Tap("ViewMoreBtn");
    EXPECT_TRUE(Has("Found_12"));
    EXPECT_FALSE(Has("ViewMoreBtn"));
}

TEST_F(Groups, TheSearchTakesAnIdAsTheGameShowsIt) {
    const std::string search = "/api/social/group/search/?name=";
    http.On("GET", search, {{"results", Players(1, 12)}});
    OpenGroupSearch();
    Settle();
    for (const auto& [id, isValid] :
         {std::pair("۱۲", true), {"12", true}, {"G-0000012", true}, {"G-12", false}, {"12a", false}}) {
        popups->CurrentPopup()->GetNode().Named("GroupIdInputField")->Find<TextInput>()->Set(id);
        http.calls.clear();
        Tap("Find");
        EXPECT_EQ(http.Count("GET", search), std::size_t(isValid)) << id;
        EXPECT_TRUE(Has("Found_12"));
        EXPECT_FALSE(Has("Found_2"));
    }
    popups->CurrentPopup()->GetNode().Named("GroupIdInputField")->Find<TextInput>()->Set("77");
    Tap("Find");
    EXPECT_FALSE(Has("Found_12")) << "it isn't the group with that id";
}

TEST_F(Groups, TheShopSaysWhyItSellsNothingAndSavesWhatWasBought) {
    const std::string buy = "/api/social/group/shop_package/1/buy/", update = std::string(kGroup) + "update_settings/";
    Serve("shop_package/list_with_items/?type=0", R"([
        {"id": 1, "type": 0, "price": 9, "image": {"current": "6"}, "package_items": [{"asset": {"id": 11}}]},
        {"id": 2, "type": 0, "price": 10, "package_items": [{"asset": {"id": 12}}]},
        {"id": 3, "type": 0, "minimum_level": {"threshold": 300}, "package_items": [{"asset": {"id": 13}}]}])");
    http.On("POST", buy, Json::Parse(R"([{"id": 42, "asset": {"id": 11, "type": 0}}])"));
    http.On("POST", update, Json::Object());
    foundation::SetData<foundation::LastOpenedGroup>(5);
    const auto tapPackage = [&](const std::string& row) {
        Settle(4);
        Pointer::Tap(*popups->CurrentPopup()->GetNode().Named(row)->Named("BuyButton"));
        Settle();
    };
    OpenGroupShop();
    tapPackage("Package_1");
    EXPECT_TRUE(Shows("عضو عادی"));
    PressBack();

    ServeGroup("admin");
    OpenGroupShop();
    tapPackage("Package_2");
    EXPECT_TRUE(Shows("الماس کافی"));
    tapPackage("Package_3");
    EXPECT_TRUE(Shows("سطح مورد نیاز"));
    tapPackage("Package_1");
    Tap("بله");
    EXPECT_EQ(foundation::Data<foundation::GroupWallet>(), 0);
    http.Once("POST", update, Json::Object(), 503);
    http.On("GET", kGroup, Json::Object(), 503);  // which would tell whether it was saved
    Tap("Save");
    ServeGroup("admin");
    Settle(10);
    Tap("Save");
    EXPECT_EQ(http.Count("POST", update), 2u) << "a shop whose choice wasn't saved stays open";
    EXPECT_EQ(http.Last("POST", update).Body(), Json::Parse(R"({"image": {"current": "6"}})"));
}

TEST_F(Groups, TheMockShopNeedsNoServer) {
    http.others = test::FakeHttp::Script{.status = 500};
    OpenGroupShopWithMockData();
    Settle();
    EXPECT_TRUE(Shows("رایگان"));
    EXPECT_TRUE(popups->CurrentPopup()->GetNode().Named("Package_9003"));
}

TEST_F(Groups, TheSearchableSwitchOfANewGroupStartsAtNo) {
    Serve("types/", R"([{"type": "normal", "cost": {"amount": 20}}])");
    GroupBtn_CreateGroupInGroupTabService().Forget();
    Settle();
    Node& toggle = *popups->CurrentPopup()->GetNode().Named("Accessibility");
    toggle.SetActive(true);
    Tap("Accessibility");
    EXPECT_TRUE(Shows("بله"));
    toggle.SetActive(false);
    toggle.SetActive(true);
    EXPECT_TRUE(Shows("خیر"));
}

TEST_F(Groups, TooFewGemsCloseNoFormBeforeThePlayerGoesForMore) {
    Serve("types/", R"([{"type": "normal", "cost": {"amount": 20}}])");
    foundation::ServiceLocator::Register(Make<inventory::InventoryWalletContainer>());
    GroupBtn_CreateGroupInGroupTabService().Forget();
    Settle();
    popups->CurrentPopup()->GetNode().Named("GroupNameInputField")->Find<TextInput>()->Set("روباه‌ها");
    Tap("Pay");
    ASSERT_EQ(popups->GetOpenPopupCount(), 2u);
    PressBack();
    EXPECT_TRUE(Shows("روباه‌ها"));
    Tap("Avatar_3");
    Tap("Pay");
    Tap("باشه");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);

    GroupBtn_CreateGroupInGroupTabService().Forget();
    Settle();
    EXPECT_EQ(popups->CurrentPopup()->GetNode().FindBelow<GroupCreationAvatars>()->Selected(), "3");
}

TEST_F(Groups, AnOfferAsALevelRewardBelongsToOneGroupOnly) {
    auto& reward = screen->AddChild("Reward").Add<RewardComponent>();
    reward.identifier = ui::Identifiers::Reward::PermanentOffer;
    for (const int groupId : {5, 6}) {
        reward.GroupId = groupId;
        reward.Execute();
    }
    EXPECT_EQ(foundation::Data<foundation::GroupsThatHavePermanentOffer>(), std::vector{6});
    EXPECT_TRUE(foundation::Data<foundation::GroupsThatHaveTimeLimitedOffer>().empty());
}

TEST_F(Groups, AChangedGroupIsReadWithADefaultBannerAndItsThingsWithTheirData) {
    http.On("POST", std::string(kGroup) + "update_settings/",
            Json::Parse(R"({"code": "updated", "group": {"name": "Wolves", "hide_members": true, "minimum_cup": 9}})"));
    auto changed = Result(GroupServerManager::Get().UpdateGroup({.GroupId = 5}));
    EXPECT_EQ(changed->Code + changed->Group.Name + changed->Group.Banner, "updatedWolves1");
    EXPECT_TRUE(changed->Group.HideMembers);
    EXPECT_EQ(changed->Group.MinimumCup, 9);
    for (const char* asset : {R"({"data": "{\"id\": 3}"})", R"({"data": {"id": 3}})"})
        EXPECT_EQ(FromJson<Asset>(Json::Parse(asset)).Data["id"], Json(3)) << asset;
}

TEST_F(Groups, TheOlderCallsKeepTheirAddresses) {
    const std::string fixed = "/api/social/group/4/send_join_request/";
    http.On("POST", fixed, {{"code", "sent"}});
    http.On("POST", kAddFriend, Json::Object());
    http.On("GET", kRequests, Json::Parse(R"([{"id": 1, "sender": {"id": 8}}])"));
    EXPECT_EQ(Result(AddGroupMemberRequest({.playerId = "8"}).Send())->code, "sent");
    EXPECT_EQ(http.Last("POST", fixed).Body().Size(), 1u);
    EXPECT_TRUE(Result(GroupProfileRequest().Send()));
    Result(GroupServerManager::Get().AddGroupMember({.playerId = "8"}));
    EXPECT_TRUE(http.Last("POST", kAddFriend).Body().Has("player_id"));
    EXPECT_EQ(Result(GroupServerManager::Get().GetGroupJoinRequests())->size(), 1u);
}

}  // namespace
