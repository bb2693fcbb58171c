/*
 * Runs the signed-in player's model against scripted server replies and checks three results: the
 * stored attributes, the requests sent and the text on screen. A reply is registered with
 * `http.On` before the call that needs it, and a later one for the same route takes over. Updates
 * and sign-ins change the model, and presenters carry that change to rows built from a template.
 * Other tests cover the rule for asking a phone number, the tolerant reading of the player's JSON
 * and attributes of a feature's own type.
 */
#include "account/user/chat_phone_number_restriction_activation_service.h"
#include "account/user/user_data.h"
#include "account/user/user_presenters.h"
#include "foundation/application/account_lifetime.h"
#include "test/support/account_test.h"

namespace account {
namespace {

using engine::Json;

struct Users : test::AccountTest {
    engine::Node& Row(const UserModel& user) {
        engine::Node& row = engine::Templates::Build("Player_Row", *screen);
        UserPresenterBuilder::BuildPresentersForUserAttributes(row, user);
        return row;
    }
};

// A new name has its own route, and it goes first. Refused with 400, it ends the whole update: the
// changed `isNameThemeVisible` isn't sent either, so the count for `update` stays 0 and the model
// keeps "Player 7".
TEST_F(Users, TheModelFollowsWhatTheServerAccepts) {
    SignIn(7, {{"frame", "f1"}, {"profile_theme", "gold"}});
    const char *update = "/api/player/7/update/", *rename = "/api/player/7/change/profile_name/";
    http.On("POST", rename, {{"code", "taken"}}, 400);
    http.On("POST", update, Player(7, {{"frame", "f2"}}));
    UserProfile wanted = *me->User().profile;
    wanted.name = "Sara";
    wanted.isNameThemeVisible = false;
    EXPECT_FALSE(Await(me->UpdateUserAttribute(wanted)));
    EXPECT_EQ(me->User().profile->name, "Player 7");
    EXPECT_TRUE(Shows(engine::Texts::Get("toast_messages.UserDataUpdateFailed"))) << "the player hears of it";
    EXPECT_EQ(http.Count("POST", update), 0u);

    // To show or hide the golden name is no renaming, which would cost coins.
    http.On("POST", update, Player(7, {{"profile_theme", "gold"}, {"visible_name_theme", false}}));
    // With the name back at its current value only the visibility differs, and the body holds just
    // that field. The rename route would still answer 400, so a needless rename would fail here.
    wanted.name = "Player 7";
    EXPECT_TRUE(Await(me->UpdateUserAttribute(wanted)));
    EXPECT_EQ(http.calls.back().Body(), (Json{{"visible_name_theme", false}}));
    EXPECT_FALSE(me->User().profile->isNameThemeVisible);

    http.On("POST", update, Player(7, {{"avatar", {{"current", "4"}}}, {"frame", "f2"}}));
    EXPECT_TRUE(Await(me->UpdateUserAttribute(UserCosmetic{.avatar = "4", .frame = "f2"})));
    EXPECT_EQ(http.calls.back().Body(), (Json{{"avatar", {{"current", "4"}}}, {"frame", "f2"}}));
    EXPECT_EQ(me->User().cosmetic->frame, "f2");
    // The cosmetic now equals the stored one, so the call succeeds without a request. The 2 counts
    // the visibility change and the avatar with its frame.
    EXPECT_TRUE(Await(me->UpdateUserAttribute(*me->User().cosmetic)));
    EXPECT_EQ(http.Count("POST", update), 2u) << "nothing new, nothing sent";
}

TEST_F(Users, FeaturesAddWhatOnlyTheyKnow) {
    SignIn(7);
    engine::Node& row = engine::Templates::Build("Player_Row", *screen);
    // This presenter joins after the sign-in and must still show the player already there, then
    // follow each attribute added or removed.
    row.Add<MetaUserPresenter>();
    me->AddUserAttribute(UserTag{.tagName = "گرگ‌ها"});
    EXPECT_TRUE(Shows("گرگ‌ها") && Shows("Player 7"));
    me->RemoveUserAttribute<UserTag>();
    EXPECT_FALSE(Shows("گرگ‌ها"));
}

// A number is demanded when the feature is on and the player has none. Each sign-in replaces the
// player's data, so the "0912" of the second is gone again at the third.
TEST_F(Users, ChatsAskForANumberOnlyWhenTheyShall) {
    auto& rule = Service<ChatPhoneNumberRestrictionActivationService>();
    SignIn(7);
    EXPECT_FALSE(rule.MustRegisterPhoneNumber());
    rule.SetFeatureActivationState(true);
    EXPECT_TRUE(rule.MustRegisterPhoneNumber());
    SignIn(7, {{"mobile_number", "0912"}});
    EXPECT_FALSE(rule.MustRegisterPhoneNumber());

    SignIn(7);
    http.On("POST", "/api/player/sync-mobile-number-verify/", Player(7));
    EXPECT_EQ(Await(account->SendSyncMobileVerifyRequest("0912", "1234")), "");
    EXPECT_FALSE(rule.MustRegisterPhoneNumber()) << "verified, though the server's answer doesn't say so yet";
    // The account ends before player 9 signs in, so the verification just remembered can't count
    // for the newcomer. The feature switch set above still holds.
    foundation::EndAccount();
    SignIn(9);
    EXPECT_TRUE(rule.MustRegisterPhoneNumber()) << "that was another player's number";
}

TEST_F(Users, ThePlayersObjectIsReadInFull) {
    // Values of the wrong kind must not spoil the rest: "4" reads as 4 and makes 2 + 4 = 6, null
    // reads as false, "x" drops out of the list, and the numeric image id 9 becomes text, giving
    // "t9". The absent `visible_name_theme` counts as true.
    const auto data = engine::FromJson<UserData>(Json::Parse(R"({"id": 7, "dc_block_level": 2, "is_searchable": null,
        "second_party_wins": "4", "invited_players": [3, "x", 5], "bought_starter_pack": "true", "gender": [],
        "credentials": {"token": "t"}, "wallet": [{"currency": {"name": "coin", "image": {"id": 9}}, "amount": 50}],
        "asset": {"nameplate": [{"id": 12}]}, "cohort": {"name": "b", "match_entry_fee_coefficient": 1.5,
        "json_config": [1, 2]}})"));
    EXPECT_EQ(data.DcBlockLevel + data.SecondPartyWins, 6);
    EXPECT_FALSE(data.IsSearchable);
    EXPECT_EQ(data.InvitedPlayers, (std::vector{3, 5}));
    EXPECT_TRUE(data.BoughtStarterPack && data.VisibleNameTheme);
    EXPECT_EQ(data.Credentials.Token + data.Wallet.at(0).Currency.Image.Id, "t9");
    EXPECT_EQ(data.Asset.Nameplate.at(0).Id, 12);
    EXPECT_EQ(data.Cohort.MatchEntryFeeCoefficient, 1.5f);
    EXPECT_EQ(data.Cohort.JsonConfig.size(), 2u);
}

TEST_F(Users, ARowShowsOneAfterAnother) {
    // The theme may also come as a list. The empty object in it is passed over and "gold" still
    // colours the name.
    const Json theme = Json::Array({Json::Object(), "gold"});
    UserModel leader =
        GenerateUserModel(Player(12, {{"profile_name", "سارا"}, {"cup", 2480}, {"profile_theme", theme}}));
    leader.tag = UserTag{.tagName = "گرگ‌ها", .tagCosmetic = {.top = TagTopAsset::Crown}};
    engine::Node& row = Row(leader);
    Picture("player_row");
    EXPECT_TRUE(Shows("سارا") && Shows("۲٬۴۸۰") && Shows("گرگ‌ها"));
    auto& name = *row.At("Name").Find<engine::Label>();
    EXPECT_TRUE(name.gradient) << "golden";

    // The same row is filled again with a profile alone. Whatever the new user lacks must
    // disappear, or the leader's tag, cup and portrait would stay beside another name. The theme
    // is gold here too, but hidden, so the gradient goes as well.
    UserPresenterBuilder::BuildPresentersForUserAttributes(
        row, {.profile = UserProfile{.name = "مریم", .theme = "gold", .isNameThemeVisible = false}});
    EXPECT_TRUE(Shows("مریم"));
    EXPECT_FALSE(name.gradient || Shows("گرگ‌ها") || Shows("۲٬۴۸۰") || row.At("Portrait").Active());
    // Parts hidden for the previous user must come back when the next one has them.
    UserPresenterBuilder::BuildPresentersForUserAttributes(row, leader);
    EXPECT_TRUE(Shows("گرگ‌ها") && row.At("Portrait").Active());
}

TEST_F(Users, AFeatureMayAddAKindOfItsOwn) {
    struct Badge {
        std::string name;
    };
    UserModel user{.id = 7};
    EXPECT_FALSE(user.Attribute<Badge>());
    user.Attribute<Badge>() = {"first of the season"};
    // For a built-in kind, `Attribute` reaches the same value as the member, which is why
    // `copy.tag` reads "YAR" below.
    user.Attribute<UserTag>() = {.tagName = "YAR"};
    const UserModel copy = user;
    // The copy was taken before this reset and must keep its own badge, as must a copy made from
    // it.
    user.Attribute<Badge>().reset();
    EXPECT_EQ(UserModel(copy).Attribute<Badge>()->name, "first of the season");
    EXPECT_EQ(copy.tag->tagName, "YAR");
}

TEST_F(Users, TheOwnPresentersFollow) {
    // Here the presenter exists before anyone signs in, so it has to pick up the first player and
    // then the changed name by itself.
    engine::Templates::Build("Player_Row", *screen).Add<MetaUserPresenter>();
    SignIn(7);
    EXPECT_TRUE(Shows("Player 7"));
    SignIn(7, {{"profile_name", "Sara"}});
    EXPECT_TRUE(Shows("Sara"));
}

}  // namespace
}  // namespace account
