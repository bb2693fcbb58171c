#include "social/friends/create_tab_friends.h"
#include "social/friends/popup_new_friend.h"
#include "social/page/create_social_leaderboard.h"
#include "social/page/social_page_controller.h"
#include "test/social/social_test.h"

using namespace engine;
using namespace social;

namespace {

class FriendsTab : public test::SocialTest {
protected:
    void OpenPage() {
        page = &Templates::Build<SocialPageController>(*screen);
        page->isFocused = true;
        tab = page->createTab;
        Settle();
    }
    std::vector<int> ShownIds() {
        std::vector<int> ids;
        for (auto* row : tab->column->BuiltRows())
            ids.push_back(row->Item().UserId);
        return ids;
    }
    double& Scrolled() { return tab->list->Content().rect.position.y; }

    Ref<SocialPageController> page;
    Ref<CreateTab_FriendsService> tab;
};

std::vector<int> IdsOfRows(const SocialSection& section) {
    std::vector<int> ids;
    for (const auto& row : section.rows)
        ids.push_back(row.UserId);
    return ids;
}

SocialUsersDataStructure Entry(int player, int status = 0, int day = 0) {
    return {.profile = {.ID = player}, .createdTime = foundation::DateTime(std::chrono::days(day)), .status = status};
}

TEST(FriendSections, ArePinnedFirstThenByStateAndAge) {
    const FriendLists lists{
        .requests = {Entry(1, 0, 1), Entry(2, 0, 5)},
        .friends = {Entry(10), Entry(11, 2), Entry(12, 1, 1), Entry(13, 1, 9), Entry(14, 8), Entry(15), Entry(16)},
        .playmates = {Entry(21), Entry(7), Entry(12), Entry(20)}};
    const SocialSections sections = MapFriendSections(lists, {15, 16, 20}, 7);
    EXPECT_EQ(IdsOfRows(sections[0]), (std::vector{2, 1}));
    EXPECT_EQ(IdsOfRows(sections[1]), (std::vector{16, 15, 13, 12, 11, 10}));
    EXPECT_EQ(IdsOfRows(sections[2]), (std::vector{21, 20}));
}

TEST(FriendRanking, PutsThePlayerBelowFriendsWithAsManyCups) {
    SocialUsers friends{Entry(1), Entry(2), Entry(3)};
    friends[1].profile.CupCount = 50;
    friends[2].profile.CupCount = 90;
    const auto rows = RankFriends(friends, {.userId = 7, .cupAmount = 50});
    EXPECT_EQ(rows[1].userId, 2);
    EXPECT_EQ(rows[2].userId, 7);
    EXPECT_EQ(rows[2].rank, 3);
}

TEST_F(FriendsTab, ShowsThreeEmptySections) {
    OpenPage();
    Picture("friends_empty");
    for (const char* text : {"دوستان (۰)", "درخواستی وجود ندارد", "دوستی وجود ندارد", "پیشنهادی وجود ندارد"})
        EXPECT_TRUE(Shows(text)) << text;
}

TEST_F(FriendsTab, OddEntriesDoNotStopTheList) {
    http.On("GET", kFriends,
            Json::Parse(R"([7, null, {"id": 1, "cup": "12", "xp": "", "level": null, "created_time": "?",
                            "profile_name": "<b>علی</b> Ali 12 🎉"}, {"profile_name": "nobody"}])"));
    OpenPage();
    ASSERT_EQ(ShownIds(), std::vector{1});
    EXPECT_EQ(tab->Friends()->front().profile.CupCount, 12);
    EXPECT_TRUE(Shows("<b>علی</b> Ali 12 🎉"));
}

TEST_F(FriendsTab, APlayerWhomTheServerListsTwiceHasOneRow) {
    Json playmates = Players(100, 2);
    playmates.Add(playmates[0]);
    http.On("GET", kPlaymates, playmates);
    OpenPage();
    EXPECT_EQ(ShownIds(), (std::vector{100, 101}));
    EXPECT_TRUE(Shows("دوستان پیشنهادی (۲)"));
}

TEST_F(FriendsTab, ViewMoreAddsTenAndAThousandFriendsNeedFewRows) {
    http.On("GET", kFriends, Players(100, 1000));
    OpenPage();
    tab->list->scroll->SetVertical(0);
    Settle();
    EXPECT_EQ(ShownIds().back(), 119);
    Tap("نمایش بیشتر");
    tab->list->scroll->SetVertical(0);
    Settle();
    EXPECT_EQ(ShownIds().back(), 129);

    ASSERT_TRUE(tab->column->ScrollTo(socialTabItemType::Friend, 1099));
    Settle();
    EXPECT_TRUE(Shows("P1099"));
    EXPECT_FALSE(Shows("نمایش بیشتر"));
    EXPECT_LT(tab->GetNode().FindAll<SetupSocialTabItemComponent>().size(), 20u);
}

TEST_F(FriendsTab, ARefreshKeepsThePlaceAndWhatIsFolded) {
    http.On("GET", kFriends, Players(100, 20));
    OpenPage();
    Tap("درخواست ها (۰)");
    Scrolled() = 700;
    Settle();

    Json friends = Players(100, 21);
    friends.MutableItems()[8].Set("profile_name", "Renamed");
    http.On("GET", kFriends, friends);
    EXPECT_TRUE(Result(page->RefreshData()));
    Settle();
    auto& refresher = FriendsPageDataRefresher::Get();
    EXPECT_EQ(refresher.RebuildCount, 1);
    friends.MutableItems()[9].Set("status", 1);
    for (int refresh = 0; refresh < 2; ++refresh) {
        http.On("GET", kFriends, friends);
        EXPECT_TRUE(Result(page->RefreshData()));
    }
    EXPECT_EQ(refresher.UpdatedRowCount + 10 * refresher.ReorderedSectionCount, 11);
    EXPECT_EQ(refresher.SkippedUnchangedCount, 1);
    Settle();
    EXPECT_TRUE(Shows("Renamed"));
    EXPECT_NEAR(Scrolled(), 700, 1);
    EXPECT_FALSE(tab->column->Sections()[0].Extend);
    EXPECT_EQ(foundation::Data<foundation::Friends>().size(), 21u);

    page->isFocused = false;
    http.calls.clear();
    EXPECT_FALSE(Result(page->RefreshData()));
    EXPECT_TRUE(http.calls.empty());
}

TEST_F(FriendsTab, ASlowRefreshDoesNotUndoANewerBuild) {
    OpenPage();
    http.Once("GET", kPlaymates, {.body = "[]", .delay = 5});
    const auto refresh = page->RefreshData();
    Settle();
    http.On("GET", kFriends, Players(100, 1));
    Result(tab->Build());
    EXPECT_TRUE(Result(refresh));
    EXPECT_EQ(ShownIds(), std::vector{100});
}

TEST_F(FriendsTab, AFailedBuildKeepsTheRowsUnderANotice) {
    http.On("GET", kFriends, Players(100, 2));
    OpenPage();
    http.Once("GET", kPlaymates, {.body = "garbage"});
    EXPECT_FALSE(Result(tab->Build()));
    TakeErrors();
    EXPECT_TRUE(Shows("فهرست تازه نشد") && Shows("P101"));
    EXPECT_TRUE(Result(tab->Build()));
    EXPECT_FALSE(Shows("فهرست تازه نشد"));
}

TEST_F(FriendsTab, ARunningBuildDropsRequestsAndItsLateResponseIsIgnoredOnceReplaced) {
    OpenPage();
    http.Once("GET", kFriends, {.body = Players(100, 1).Text(), .delay = 10});
    const auto slow = tab->Build();
    Settle(1);
    EXPECT_FALSE(Result(tab->Build()));

    Settle(CreateTabComponent::kRetrySeconds);
    http.On("GET", kFriends, Players(200, 1));
    EXPECT_TRUE(Result(tab->Build()));
    EXPECT_TRUE(Result(slow));
    Settle(10);
    EXPECT_EQ(ShownIds(), std::vector{200});
    EXPECT_EQ(foundation::Data<foundation::Friends>(), std::vector{200});
}

TEST_F(FriendsTab, OnlyALongPullRefreshes) {
    OpenPage();
    for (const auto& [share, builds] : {std::pair(0.1, 1u), std::pair(0.3, 2u)}) {
        const Vec2 start{Screen::width / 2.0, Screen::height * 0.7};
        Pointer::Down(start);
        for (int step = 1; step <= 20; ++step) {
            Pointer::Move(start - Vec2{0, Screen::height * share * step / 20});
            loop.Frame();
        }
        Pointer::Up(start - Vec2{0, Screen::height * share});
        Settle(1);
        EXPECT_EQ(http.Count("GET", kFriends), builds);
        EXPECT_NEAR(Scrolled(), 0, 1);
    }
}

TEST_F(FriendsTab, ARefusedAnswerSaysWhyAndLocksItsRowForTenSeconds) {
    const std::string accept = std::string(kRequests) + "55/accept/";
    http.On("GET", kRequests, Json::Array({{{"id", 55}, {"sender", Players(100, 1)[0]}}}));
    http.On("POST", accept, {{"code", "you_have_reach_friend_limit"}, {"detail", "پر است"}}, 400);
    OpenPage();
    Tap("Accept");
    EXPECT_TRUE(Shows("پر است"));
    EXPECT_FALSE(Shows(engine::Texts::Get("toast_messages.ServerConnectionError"))) << "it did answer";
    Tap("باشه");
    const Button& ignore = *tab->GetNode().Named("Ignore")->Find<Button>();
    EXPECT_FALSE(ignore.interactable);
    Settle(10);
    EXPECT_TRUE(ignore.interactable);

    http.On("POST", accept, {{"id", 9}, {"second_player", Players(100, 1)[0]}});
    http.On("GET", kRequests, Json::Array());
    http.On("GET", kFriends, Players(100, 1));
    Tap("Accept");
    Settle();
    EXPECT_TRUE(Shows("دوستان (۱)") && Shows("درخواست ها (۰)"));
    EXPECT_TRUE(tab->column->BuiltRows().at(0)->GetNode().At("Glow").Active());
    TakeErrors();
}

TEST_F(FriendsTab, ARequestThatIsGoneLeavesTheList) {
    http.On("GET", kRequests, Json::Array({{{"id", 55}, {"sender", Players(100, 1)[0]}}}));
    http.On("POST", std::string(kRequests) + "55/accept/", {{"code", "not_found"}, {"detail", "پس گرفته شد"}}, 404);
    OpenPage();
    http.On("GET", kRequests, Json::Array());
    Tap("Accept");
    Settle(2);
    EXPECT_TRUE(Shows("پس گرفته شد") && Shows("درخواست ها (۰)"));
    TakeErrors();
}

TEST_F(FriendsTab, ARequestThatIsAnsweredInTheInboxLeavesTheList) {
    http.On("GET", kRequests, Json::Array({{{"id", 55}, {"sender", Players(100, 1)[0]}}}));
    http.On("POST", std::string(kRequests) + "55/accept/", {{"id", 9}, {"second_player", Players(100, 1)[0]}});
    OpenPage();
    http.On("GET", kRequests, Json::Array());
    http.On("GET", kFriends, Players(100, 1));
    SocialServerManager::Get().AcceptFriendRequest(55, 100).Forget();
    Settle(2);
    EXPECT_TRUE(Shows("دوستان (۱)") && Shows("درخواست ها (۰)"));
}

TEST_F(FriendsTab, TheListStaysWhereTheNextRequestIsAnswered) {
    const Json first{{"id", 51}, {"sender", Players(101, 1)[0]}}, second{{"id", 52}, {"sender", Players(102, 1)[0]}};
    http.On("GET", kRequests, Json::Array({first, second}));
    http.On("GET", kFriends, Players(200, 29));
    OpenPage();
    http.On("POST", std::string(kRequests) + "52/accept/", {{"id", 9}, {"second_player", Players(228, 1)[0]}});
    http.On("GET", kRequests, Json::Array({first}));
    http.On("GET", kFriends, Players(200, 30));
    Tap("Accept");
    Settle(2);
    EXPECT_TRUE(Shows("دوستان (۳۰)"));
    EXPECT_NEAR(Scrolled(), 0, 1);
}

TEST_F(FriendsTab, ATapMissesWhatHasJustMovedUnderTheFinger) {
    Json requests = Json::Array();
    for (int id = 51; id <= 53; ++id)
        requests.Add({{"id", id}, {"sender", Players(50 + id, 1)[0]}});
    http.On("GET", kRequests, requests);
    http.On("GET", kFriends, Players(200, 3));
    OpenPage();
    const auto placeOf = [&](std::size_t row) {
        const Node& accept = *tab->column->BuiltRows().at(row)->GetNode().Named("Accept");
        return LocalToScreen(accept, accept.rect.Local().Center());
    };
    const Vec2 first = placeOf(0), second = placeOf(1), last = placeOf(2);
    const std::vector<int> ids = ShownIds();
    const auto accept = [&](int player) { return std::string(kRequests) + std::to_string(player - 50) + "/accept/"; };
    for (int index = 0; index < 3; ++index)
        http.On("POST", accept(ids[index]), {{"id", 9}, {"second_player", Players(ids[index], 1)[0]}});
    http.On("GET", kRequests, {.body = "[]", .delay = 60});  // only the page itself moves the rows

    Pointer::Tap(first);
    ASSERT_TRUE(RunUntil([&] { return ShownIds()[0] == ids[1]; }));
    loop.Run(0.1);
    Pointer::Tap(last);    // where the friends' header is now
    Pointer::Tap(second);  // where the third request is now
    loop.Run(0.5);
    EXPECT_TRUE(tab->column->Sections()[1].Extend);
    EXPECT_EQ(http.Count("POST", accept(ids[2])), 0u);
    Pointer::Tap(second);
    loop.Run(0.5);
    EXPECT_EQ(http.Count("POST", accept(ids[2])), 1u);
}

TEST_F(FriendsTab, APlaymatesRequestSurvivesItsRowsReuse) {
    http.On("GET", kPlaymates, Players(100, 1));
    http.On("POST", kAddFriend, {.body = "{}", .delay = 5});
    OpenPage();
    Tap("Button");
    Tap("دوستان پیشنهادی (۱)");
    Tap("دوستان پیشنهادی (۱)");
    Tap("Button");
    Settle(5);
    EXPECT_EQ(http.Count("POST", kAddFriend), 1u);
    EXPECT_TRUE(Shows("ارسال شد"));
}

TEST_F(FriendsTab, ARequestFromAnotherScreenShowsOnThePlaymatesRow) {
    http.On("GET", kPlaymates, Players(100, 1));
    http.On("POST", kAddFriend, Json::Object());
    OpenPage();
    Result(foundation::ServiceLocator::Find<AddFriendRequesterService>().SendRequest({.playerId = "100"}));
    Settle();
    EXPECT_TRUE(Shows("ارسال شد"));
}

TEST_F(FriendsTab, WhoAgreedAndThenEndedTheFriendshipCanBeAskedAgain) {
    using State = AddFriendRequesterService::State;
    auto& requests = foundation::ServiceLocator::Find<AddFriendRequesterService>();
    http.On("POST", kAddFriend, Json::Object());
    Result(requests.SendRequest({.playerId = "100"}));
    EXPECT_EQ(requests.StateOf(100), State::Sent);
    http.On("GET", kFriends, Players(100, 1));
    OpenPage();
    http.On("GET", kFriends, Players(100, 0));
    EXPECT_TRUE(Result(tab->Build({.ForceRebuild = true})));
    EXPECT_EQ(requests.StateOf(100), State::Idle);
    EXPECT_EQ(requests.StateOfPlaymate(100), State::Idle);
}

TEST_F(FriendsTab, FiveFriendsCanBePinnedAndAFormerFriendDoesNotCount) {
    http.On("GET", kFriends, Players(100, 7));
    foundation::ReplaceData<foundation::PinnedPlayer>({999});
    OpenPage();
    for (int id = 101; id <= 106; ++id)
        tab->PinUnpin(id);
    EXPECT_EQ(IdsOfRows(tab->column->Sections()[1]), (std::vector{105, 104, 103, 102, 101, 100, 106}));
    tab->PinUnpin(105);
    EXPECT_EQ(ShownIds().front(), 104);
}

TEST_F(FriendsTab, TheRankingFallsBackOnThePagesFriendsAndTheChatsTabTellsOfADeadSocket) {
    http.On("GET", kFriends, Players(100, 2));
    OpenPage();
    http.On("GET", kFriends, Json::Object(), 500);
    Tap("Ranking Tab");
    Settle();
    TakeErrors();
    EXPECT_TRUE(Shows("P101") && Shows("Player 7"));
    Tap("Chats Tab");
    Picture("chats_offline");
    EXPECT_TRUE(Shows("وصل نیستی"));
}

TEST_F(FriendsTab, RecipientsAreReadAndChecked) {
    using Form = SendSocialRequestBtn;
    const auto parsed = [](const std::string& typed) {
        const auto to = Form::TryParseRecipient(typed);
        return to ? to->mobileNumber + "|" + to->zolvaneId : "none";
    };
    const std::pair<const char*, const char*> single[] = {{" ۰۹۱۲ ٣٤٥ 6789 ", "09123456789|"},
                                                          {"+989123456789", "+989123456789|"},
                                                          {"zuv-aB۱", "|ZUV-aB1"},
                                                          {"ZUV-", "none"},
                                                          {"ZUV-1 2", "none"},
                                                          {"0912", "none"},
                                                          {"  ", "none"}};
    for (const auto& [typed, expected] : single)
        EXPECT_EQ(parsed(typed), expected) << typed;

    const std::array<const char*, 3> twoFields[] = {{"", "", "friends.add.no_number"},
                                                    {" zuv-7", "", "friends.add.own"},
                                                    {"", "۰۹۱۲۳۴۵۶۷۸۹", ""},
                                                    {"", "0912345۶۷۸۹", "friends.add.bad_number"},
                                                    {"abcd", "", "friends.add.bad_id"},
                                                    {"abcde", "", ""}};
    for (const auto& [id, number, problem] : twoFields)
        EXPECT_EQ(Form::FindProblem(Form::ReadTwoFields(id, number)), problem) << id << number;
}

TEST_F(FriendsTab, TheNewFriendPopupShowsTheServersReason) {
    Open<Popup_NewFriend>().GetNode().FindBelow<TextInput>()->Set("09123456789");
    Settle();
    http.Once("POST", kAddFriend, {{"detail", ""}, {"message", "پیدا نشد"}}, 404);
    Tap("ارسال درخواست");
    EXPECT_TRUE(Shows("پیدا نشد"));
    EXPECT_EQ(http.Last("POST", kAddFriend).Body(), (Json{{"mobile_number", "09123456789"}}));
    http.Once("POST", kAddFriend, {.fault = HttpResponse::Fault::Refused});
    Tap("ارسال درخواست");
    EXPECT_TRUE(Shows("به سرور وصل نشدیم"));
    TakeErrors();
}

}  // namespace
