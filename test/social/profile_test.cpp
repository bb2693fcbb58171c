/*
 * Plays out the social screens against scripted server answers: most tests raise an event or open
 * a popup, tap nodes by name or shown text, let time pass with Settle, and then check the visible
 * texts, the open popups and the requests that http counted. SocialPopups has player 7 signed in,
 * so id 7 is the player's own and 100, 101 and 200 are others. An answer set with Once is spent
 * before the standing one set with On, and the tests of failures and retries depend on that order.
 * The plain TEST cases at the start and near the end need no screen or server.
 */
#include "account/lookup/show_profile_requested.h"
#include "account/signin/single_avatar_controller.h"
#include "engine/app/app.h"
#include "foundation/services/game_events.h"
#include "social/history/match_history_popup.h"
#include "social/links/popup_social_media_links.h"
#include "social/links/social_link_view.h"
#include "social/profile/popup_edit_profile_name.h"
#include "social/profile/popup_profile.h"
#include "social/referral/referral_manager.h"
#include "test/social/social_test.h"
#include "test/support/recording_device.h"
#include "ui/widgets/btn_open_link.h"

using namespace engine;
using namespace social;

namespace {

class SocialPopups : public test::SocialTest {
protected:
    // Players returns a list, so its first element serves as the single card: id 100, name "P100",
    // status 0.
    SocialPopups() { http.On("GET", "/api/player/100/", Players(100, 1)[0]); }
    void RequestProfile(int id) {
        foundation::Raise(account::ShowProfileRequested(id));
        Settle(1);
    }
};

TEST(FriendControls, FollowTheRelationAndTheOrigin) {
    using enum socialTabItemType;
    struct Case {
        bool isFriend;
        ProfileOrigin origin;
        std::optional<bool> isSearchable;
        FriendControls expected;
    };
    // Fields left out keep their defaults, so each row names only what matters. An unknown
    // searchability still allows a request while a plain false forbids it, unless the row is a
    // PlayMate; a Requests row offers nothing even for a searchable player.
    const Case cases[] = {{true, {}, true, {.unfriend = true, .chat = true}},
                          {true, {.notFromChatView = false}, true, {}},
                          {false, {}, std::nullopt, {.addFriend = true}},
                          {false, {}, false, {}},
                          {false, {.rowType = PlayMate}, false, {.addFriend = true}},
                          {false, {.rowType = Requests}, true, {}}};
    // The loop variable has to stay a reference: the message subtracts the array's start from its
    // address to print the index of the failing row, which a copy would not give.
    for (const Case& each : cases)
        EXPECT_EQ(FriendControls::For({.IsSearchable = each.isSearchable}, each.isFriend, each.origin), each.expected)
            << &each - cases;
}

TEST_F(SocialPopups, TwoTapsOpenOneProfileAndAFailureOpensNone) {
    // No Settle stands between this event and the one inside RequestProfile, so both are raised
    // before the test lets any time pass.
    foundation::Raise(account::ShowProfileRequested(100));
    RequestProfile(100);
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
    Picture("profile_of_stranger");
    PressBack();

    http.On("GET", "/api/player/200/", Json::Object(), 404);
    RequestProfile(200);
    TakeErrors();
    EXPECT_FALSE(popups->GetPopup<Popup_Profile>());
    EXPECT_TRUE(Shows("انجام نشد"));
}

TEST_F(SocialPopups, AProfileOpensWithoutItsBadgesAndLearnsWhoIsAFriend) {
    foundation::ReplaceData<foundation::Friends>(std::vector<int>());
    // Replaces the fixture's immediate "[]" for paths without their own script. The delay of 10 is
    // longer than the 1 + 4 that the test settles, so the popup has to open while these answers
    // are still due.
    http.others = test::FakeHttp::Script{.body = "{}", .delay = 10};  // the badges among them
    // The stored friends were emptied above, so the missing FriendStatus button can only come from
    // this list, which names player 100.
    http.On("GET", kFriends, Players(100, 1));
    RequestProfile(100);
    Settle(4);
    ASSERT_TRUE(popups->GetPopup<Popup_Profile>());
    EXPECT_FALSE(Has("FriendStatus"));
}

TEST_F(SocialPopups, BadgesThatDoNotComeAreUnknownUntilTheyDo) {
    const std::string earned = "/api/player/100/achievements/";
    http.On("GET", "/api/match/achievement/", Json::Array());
    http.On("GET", earned, Json::Array({Json{{"id", 1}}, Json{{"id", 2}}}));
    // The first request for the badges gets this 503 and later ones get the two badges above,
    // although On was called before Once.
    http.Once("GET", earned, Json::Object(), 503);
    RequestProfile(100);
    TakeErrors();
    EXPECT_TRUE(Shows("نشان‌ها هنوز دریافت نشده‌اند"));
    EXPECT_FALSE(Shows("هنوز نشانی به دست نیامده"));
    Picture("profile_without_badges");
    // Nothing is tapped or raised here, so the profile has to ask again by itself. The second
    // answer holds two badges, shown as the Persian digit ۲.
    Settle(3);
    EXPECT_FALSE(Shows("نشان‌ها هنوز دریافت نشده‌اند"));
    EXPECT_TRUE(Shows("۲"));
}

TEST_F(SocialPopups, WhoWasAskedOrIsAFriendIsNotAskedAgain) {
    http.On("POST", kAddFriend, Json::Object());
    RequestProfile(100);
    Tap("FriendStatus");
    Settle();
    // Closes what the request put on top. The profile below stays open, since the first pass of
    // the loop reads its button without opening it again.
    PressBack();
    // The first pass taps again in the profile that is still open, the second in one opened anew.
    // The count must stay at 1 both times, so the memory of the request can't live in the popup
    // alone.
    for (const bool isOpenedAgain : {false, true}) {
        EXPECT_TRUE(Shows("ارسال شد"));
        Tap("FriendStatus");
        EXPECT_EQ(http.Count("POST", kAddFriend), 1u) << isOpenedAgain;
        if (isOpenedAgain) continue;
        Picture("profile_of_asked");
        PressBack();
        RequestProfile(100);
    }
    PressBack();

    http.On("GET", "/api/player/101/", Players(101, 1)[0]);
    // A refusal with the code "already_friend" has to be taken as news about the relation: the
    // button to ask disappears and the chat button comes, though no friendship was begun locally.
    http.On("POST", kAddFriend, {{"code", "already_friend"}, {"detail", "از قبل با هم دوست هستید"}}, 409);
    RequestProfile(101);
    Tap("FriendStatus");
    Settle();
    TakeErrors();
    PressBack();
    EXPECT_FALSE(Has("FriendStatus"));
    EXPECT_TRUE(Has("BtnPrivateChat"));
}

TEST_F(SocialPopups, AnOpenProfileFollowsTheAnswerToItsRequest) {
    http.On("POST", kAddFriend, Json::Object());
    RequestProfile(100);
    Tap("FriendStatus");
    Settle();
    PressBack();
    EXPECT_TRUE(Shows("ارسال شد"));
    // Called directly while the profile is open and with no new request for it, so the buttons can
    // only change if the popup listens for the relation.
    foundation::ServiceLocator::Find<AddFriendRequesterService>().BeginFriendship(100);
    EXPECT_FALSE(Has("FriendStatus"));
    EXPECT_TRUE(Has("BtnPrivateChat"));
}

TEST_F(SocialPopups, WhoWasAskedBeforeThisStartOrWasAFriendCanBeAsked) {
    http.On("POST", kAddFriend, Json::Object());
    // Puts player 100 among the stored requests without sending one in this run. Unlike a request
    // made in the same run, as tested above, this must not block the button.
    foundation::MergeData<foundation::SentFriendRequest>({100});
    // The counter is also the expected total: 1 after the stored mark was passed over, 2 after
    // EndFriendship has cleared the request sent in the first pass.
    for (std::size_t requests = 1; requests <= 2; ++requests) {
        RequestProfile(100);
        Tap("FriendStatus");
        Settle();
        EXPECT_EQ(http.Count("POST", kAddFriend), requests);
        foundation::Popups().CloseAllPopups();
        Settle();
        // Who has agreed and then ended the friendship is only missing in the next list.
        foundation::ServiceLocator::Find<AddFriendRequesterService>().EndFriendship(100);
    }
}

TEST_F(SocialPopups, AReportIsThankedForOnlyWhenTheServerTookIt) {
    RequestProfile(100);
    // Only the first report fails. The second has no script of its own and falls to http.others,
    // which the fixture answers with "[]".
    http.Once("POST", "/api/report/", Json::Object(), 500);
    for (const bool isTaken : {false, true}) {
        Tap("ReportOption");
        Tap("تأیید");
        Settle();
        // After the failure the option must still be there, because the second pass taps it again;
        // once the report is accepted it must be gone.
        EXPECT_EQ(Has("ReportOption"), !isTaken);
    }
    EXPECT_EQ(http.Last("POST", "/api/report/").Body()["reported"], Json(100));
    TakeErrors();
}

TEST_F(SocialPopups, TheMatchCardOffersFriendshipOnlyToOthers) {
    Result(ShowProfileService::Get().ShowInMatch(100, false));
    Picture("profile_in_match");
    Tap("Add Friend");
    // The id travels as the text "100" here, while the report above sends the number 100, so the
    // two comparisons can't share one form.
    EXPECT_EQ(http.Last("POST", kAddFriend).Body(), (Json{{"player_id", "100"}}));
    PressBack();
    Result(ShowProfileService::Get().ShowInMatch(7, false));
    Settle();
    // Player 7's own code proves that the card was filled. Without it, the missing button below
    // would also pass for a card that never appeared.
    EXPECT_TRUE(Shows("ZUV-7"));
    EXPECT_FALSE(Has("Add Friend"));
}

TEST_F(SocialPopups, AnAvatarIsSavedOnlyOnConfirm) {
    const std::vector<std::string> avatars{"1", "3"};
    foundation::ReplaceData<foundation::DefaultAvatars>(avatars);
    foundation::ReplaceData<foundation::ServerActiveAvatars>(avatars);
    http.On("POST", "/api/player/7/update/", Player(7, {{"avatar", {{"current", "1"}}}}));
    auto& popup = Open<Popup_Profile>();
    // Signing in set avatar "2", which is not among the offered "1" and "3". Choosing "3" before
    // the editor opens gives it one tile to mark as the player's own.
    foundation::SetData<foundation::AvatarID>(std::string("3"));
    popup.EditAvatar(Popup_Profile::AfterSaving::Close);
    Settle();
    for (auto* face : popup.GetNode().FindAll<account::SingleAvatarController>())
        EXPECT_EQ(face->GetNode().Find<engine::Button>()->interactable, face->Id() != "3") << "one's own is marked";
    Node& tile = popup.GetNode().FindBelow<account::SingleAvatarController>()->GetNode();
    Pointer::Tap(tile);
    // Tapping a tile only selects it; the request may go out after Confirm and then carries "1",
    // the avatar of the first tile.
    EXPECT_EQ(http.Count("POST", "/api/player/7/update/"), 0u);
    Tap("Confirm");
    Settle();
    EXPECT_EQ(http.Last("POST", "/api/player/7/update/").Body(), (Json{{"avatar", {{"current", "1"}}}}));
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(SocialPopups, NamesAreCheckedForLengthFirst) {
    // The edges of the length are covered by 12 characters, which pass, and 13, which fail; one
    // character is too short. A null rule means that no problem is found, so FindProblem must
    // return an empty string.
    const std::pair<const char*, const char*> cases[] = {
        {"", "Length"},      {"a", "Length"},      {"1234567890123", "Length"}, {"a-b", "Pattern"},
        {"ab🎉", "Pattern"}, {"آرش_7 ک", nullptr}, {"123456789012", nullptr}};
    for (const auto& [name, rule] : cases)
        EXPECT_EQ(Popup_EditProfileName::FindProblem(name),
                  rule ? "profile.name.ProfileName" + std::string(rule) + "IsntCorrect" : "")
            << name;
}

TEST_F(SocialPopups, TheOwnNameCostsNothing) {
    foundation::SetData<foundation::ProfileName>("آرش");
    auto& popup = foundation::Popups().OpenPopup<Popup_EditProfileName>()->Setup(1000);
    // The space at the end is deliberate: the typed text differs from the stored name only by it
    // and must still count as the same name, with no request sent.
    popup.GetNode().FindBelow<engine::TextInput>()->Set("آرش ");
    Tap("Rename");
    EXPECT_TRUE(Shows("همان نام"));
    EXPECT_EQ(http.Count("POST", "/api/player/7/change/profile_name/"), 0u);
}

TEST_F(SocialPopups, TheHistorySkipsWhatIsNotThePlayers) {
    // Of five entries two survive: the others lack "u7", are a bare number, or hold a number where
    // the player's object belongs. Bad details inside a valid entry don't drop it: avatar "x"
    // becomes 0 and the unknown role "simplecity" becomes Default.
    const Json response = Json::Parse(R"([
        {"result": {"players": {"other": {}}}}, 5, {"result": {"players": {"u7": 3}}},
        {"result": {"players": {"u7": {"won": true, "cup": 9, "role": "GODFATHER", "avatar": {"current": "x"}}}}},
        {"result": {"players": {"u7": {"role": "simplecity", "avatar": {"current": "4"}}}}}])");
    const auto matches = MatchHistoryResponseData::Read(response, "u7").matchHistories;
    ASSERT_EQ(matches.size(), 2u);
    EXPECT_TRUE(matches[0].won);
    EXPECT_EQ(matches[0].cup, 9);
    EXPECT_EQ(matches[0].avatar, 0);
    EXPECT_EQ(matches[0].role, RoleList::Godfather);
    EXPECT_EQ(matches[1].role, RoleList::Default);
    EXPECT_EQ(matches[1].avatar, 4);
}

TEST_F(SocialPopups, AChannelPaysOnceWhenThePlayerIsBack) {
    const test::RecordingDevice device;
    const std::string claim = "/api/media_link/1/reward";
    // Only the first of the three links is kept. The second offers a sticker and the third has an
    // empty reward, and both also lack a name and an address.
    const auto links = FromJson<SocialMediaLinksResponse>(Json::Parse(R"({"links": [
        {"id": 1, "name": "Telegram", "url": "https://example.com/t",
         "reward": {"items": [{"amount": 5, "currency": {"name": "Gem"}}]}},
        {"id": 2, "reward": {"items": [{"currency": {"name": "sticker"}}]}}, {"id": 3, "reward": {"items": []}}]})"));
    ASSERT_EQ(links.links.size(), 1u);
    Templates::Build<SocialLinkView>(*screen).Setup(links.links[0]);

    http.Once("GET", claim, Json::Object(), 403);
    Tap("Link telegram");
    // The app loses focus between two taps, and even a long wait must not claim anything. The
    // claim may follow only when focus returns, and the scripted 403 then answers it.
    App::focused.Raise(false);
    Tap("Link telegram");
    Settle(20);
    EXPECT_EQ(http.Count("GET", claim), 0u);
    App::focused.Raise(true);
    Settle(2);
    EXPECT_TRUE(Shows("دریافت جایزه انجام نشد"));
    PressBack();

    for (int visit = 0; visit < 2; ++visit) {
        Tap("Link telegram");
        Settle(3);
    }
    // One claim was refused with 403 and the first visit of the loop made the second, which
    // http.others answered. The second visit must add none, or the count would be 3.
    EXPECT_EQ(http.Count("GET", claim), 2u);
    EXPECT_TRUE(foundation::Data<foundation::ClaimedTelegramSubReward>());
    TakeErrors();
}

TEST_F(SocialPopups, AChannelsRewardThatWasTakenOnAnotherPhoneCountsAsTaken) {
    const test::RecordingDevice device;
    const Json all = Json::Parse(R"({"already_media_link_claimed": [1], "links": [
        {"id": 1, "name": "Telegram", "url": "https://example.com/t",
         "reward": {"items": [{"amount": 5, "currency": {"name": "Gem"}}]}}]})");
    auto link = FromJson<SocialMediaLinksResponse>(all).links.at(0);
    // The link is a copy, so this changes the row alone; the list scripted below still names link
    // 1 as claimed. The 409 must therefore turn the row to Done and show the server's own text
    // instead of the general failure.
    link.alreadyClaimed = false;  // when the list was loaded
    auto& row = Templates::Build<SocialLinkView>(*screen).Setup(link);
    http.On("GET", "/api/media_link/", all);
    http.On("GET", "/api/media_link/1/reward",
            Json{{"code", "taken"}, {"detail", "این جایزه را گرفته‌ای"}}, 409);
    Tap("Link telegram");
    Settle(3);
    EXPECT_TRUE(Shows("این جایزه را گرفته‌ای"));
    EXPECT_FALSE(Shows("دریافت جایزه انجام نشد"));
    EXPECT_TRUE(row.GetNode().Named("Done")->Active());
}

TEST_F(SocialPopups, APlainLinkShowsItsNameAndTakesItsAddress) {
    auto& row = Templates::Build<SetSocialMediaItems>(*screen);
    row.Execute("Rubika", "https://example.com/r");
    EXPECT_TRUE(Shows("Rubika"));
    EXPECT_EQ(row.GetNode().Find<ui::BtnOpenLink>()->Link, "https://example.com/r");
}

TEST(WheelCountdown, LeavesOutWholeDays) {
    using namespace std::chrono_literals;
    // 25 hours are one day and one hour; the day is dropped, leaving 01:02:05, written in Persian
    // digits.
    EXPECT_EQ(LuckyWheelButtonController::CountdownText(25h + 2min + 5s), "۰۱:۰۲:۰۵");
}

TEST(ReferralSteps, CountEveryStepAndKnowFourKindsOfRewards) {
    // The empty third object still becomes a row, with placement 3 counted from 1. A row is done
    // once its invited player has a name, and the "star" reward is left out, so the first row
    // keeps only "x100".
    const auto rows = ReadReferralRows(Json::Parse(R"([
        {"invited": {"profile_name": "Sara"}, "reward": {"items": [{"amount": 100, "currency": {"name": "BigCoinPack"}},
                                                                   {"currency": {"name": "star"}}]}},
        {"invited": {}, "reward": {"items": [{"currency": {"name": "avatar_9", "image": {"id": 9}}}]}}, {}])"));
    ASSERT_EQ(rows.size(), 3u);
    ASSERT_EQ(rows[0].referralRewards.size(), 1u);
    EXPECT_TRUE(rows[0].done);
    EXPECT_EQ(rows[0].avatarName, "Sara");
    EXPECT_EQ(rows[0].referralRewards[0].rewardAmount, "x100");
    EXPECT_FALSE(rows[1].done);
    EXPECT_EQ(rows[1].referralRewards[0].rewardAvatarID, "9");
    EXPECT_EQ(rows[2].placement, 3);
}

TEST_F(SocialPopups, AReferralCodeIsKeptUntilTheServerHasAnswered) {
    const std::string use = "/api/player/referral/use/";
    Service<ReferralManager>();
    foundation::SetData<foundation::ReferralActive>(true);
    foundation::SetData<foundation::OpenedUsingReferralDeepLink>("ZUV-1");
    http.On("POST", use, Json::Object());
    http.Once("POST", use, Json::Object(), 503);
    // Three visits give two requests: the first meets the 503 and keeps the code, the second
    // succeeds, and the third finds nothing left to send.
    for (int homePage = 0; homePage < 3; ++homePage) {
        foundation::Raise(foundation::MainMenuLoaded_GameStartupEvent());
        Settle();
    }
    EXPECT_EQ(http.Count("POST", use), 2u);
    EXPECT_TRUE(Shows("دعوت پذیرفته شد"));

    foundation::SetData<foundation::OpenedUsingReferralDeepLink>("ZUV-1");
    // Both answers belong to the single event below: the first attempt loses its answer and the
    // repeat gets 409. After a lost answer, that conflict means the first attempt had worked, so
    // success is shown and the code is cleared.
    http.Once("POST", use, {.fault = HttpResponse::Fault::Dropped});
    http.Once("POST", use, Json::Object(), 409);
    foundation::Raise(foundation::MainMenuLoaded_GameStartupEvent());
    Settle();
    EXPECT_TRUE(Shows("«دریافت جایزه» انجام شد")) << "the lost answer had granted it";
    EXPECT_EQ(foundation::Data<foundation::OpenedUsingReferralDeepLink>(), "");
    TakeErrors();
}

}  // namespace
