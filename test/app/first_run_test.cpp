/*
 * Plays the first minutes of a new player by taps: name form, welcome reward, then the highlighted
 * start button. Later tests disturb this path with a killed game, an invitation or a lobby link,
 * and the last group repeats it with odd server configurations. FillForm and TakeReward have to be
 * called in this order, because the reward appears after the form was sent.
 */
#include "account/auth/user_account_manager.h"
#include "account/progress/signup_reward_flow.h"
#include "account/signin/popup_enter_name.h"
#include "engine/device/device.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "social/referral/referral_manager.h"
#include "test/support/start_test.h"

namespace {

using namespace test;
using foundation::Data;
using Flow = account::SignupRewardFlow;

/// The first minutes of a new player, on the game's own home screen and with a server that keeps its own books.
struct FirstRun : StartTest {
    bool HomeHas(const std::string& node) {
        // Waits for the node, whereas Find looks at the present moment and gives null for one that
        // is absent or inactive.
        return RunUntil([&] { return Find(node) != nullptr; });
    }
    engine::Node* Find(const std::string& name) {
        for (auto* root : world.Roots())
            if (engine::Node* found = root->Named(name); found && found->Active()) return found;
        return nullptr;
    }
    void FillForm(const std::string& name) {
        // The keyboard types into the field that has the focus, so the field is focused before the
        // name is typed.
        Find("Popup_EnterName")->Named("Form")->At("Name").Find<engine::TextInput>()->Focus();
        engine::Keyboard::Type(name);
        Tap("Above");
        Tap("Accept");
        Tap("Submit");
    }
    void TakeReward() {
        // A failed ASSERT leaves just this helper and not the test that called it, so the test
        // goes on and fails again at its next step.
        ASSERT_TRUE(HomeHas("VornRewardPresentationRootView"));
        Settle(1);
        // The tap goes to a fixed point of the screen and not to a named control. The pauses
        // around it let the reward view come and go.
        engine::Pointer::Tap(engine::Vec2{270, 500});
        Settle(1);
    }
    std::string Coins() { return Find("Coins")->At("Text").Find<engine::Label>()->Text(); }
};

TEST_F(FirstRun, FromTheFirstStartToTheFirstMatch) {
    Launch();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    EXPECT_EQ(Coins(), "۰");
    Picture("first_run_1");
    FillForm("آرش");
    TakeReward();
    Picture("first_run_3");
    ASSERT_TRUE(HomeHas("ForcedStartHighlight"));
    EXPECT_EQ(Coins(), "۵۰۰");
    Picture("first_run_4");
    Tap("Start");
    // The tap on the start button is what ends the guided flow.
    EXPECT_FALSE(Flow::IsActive());
    EXPECT_EQ(Data<foundation::ProfileName>(), "آرش");
}

TEST_F(FirstRun, AGameThatIsKilledWhileTheAccountIsMadeWelcomesItsPlayerAtTheNextStart) {
    Launch();
    // The account must already exist on the server before the kill is imitated, or the restart
    // would simply be another first start.
    ASSERT_TRUE(RunUntil([this] { return !server.Calls("POST /api/player/signup/guest/").empty(); }));
    ASSERT_TRUE(ComesHome());
    // This and the next two lines undo what the first run stored after the password. The second
    // run then finds an account but no trace of the welcome, and must still give it.
    engine::Preferences::Remove("FtueFunnel.State.v2");  // what follows the password
    foundation::SetData<foundation::IsUserGuest>(false);
    foundation::SetData<foundation::IsThisUsersFirstGameplaySession>(0);
    Restart();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    FillForm("آرش");
    TakeReward();
    EXPECT_TRUE(HomeHas("ForcedStartHighlight"));
    EXPECT_TRUE(Shows("آرش"));
    EXPECT_TRUE(account::UserAccountManager::HasGuestAccount());
    Picture("first_run_after_kill");
}

TEST_F(FirstRun, AnInvitationIsAcceptedAfterTheWelcomeAndItsCoinsShowAtOnce) {
    Launch();
    // The code belongs to the first player in the practice server's data, so it is a real friend's
    // code and the invitation can be accepted.
    ASSERT_TRUE(ComesHome());
    const std::string friendsCode =
        server.players.Card(server.Data("players.json")[0]["id"].Int()).Get("zolvane_id", "");
    engine::Device::linkOpened.Raise("gloamtide://game?invite_friend?id!" + friendsCode);
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    Settle(2);
    FillForm("آرش");
    ASSERT_TRUE(Says("۵۰۰")) << "the welcome alone";
    TakeReward();
    ASSERT_TRUE(Says("دعوت پذیرفته شد"));
    PressBack();
    // The welcome gives 500 and the invitation brings the sum to 800, so 300 have to appear
    // without a restart or a change of screen.
    EXPECT_TRUE(RunUntil([&] { return Coins() == "۸۰۰"; })) << Coins();
}

TEST_F(FirstRun, AnInvitationThatStartsTheGameIsAcceptedOnce) {
    Launch();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    FillForm("آرش");
    TakeReward();
    Restart();
    // Waits just until the referral service exists, which is earlier than the home screen, so the
    // link arrives while the game is still starting.
    ASSERT_TRUE(RunUntil([] {
        return foundation::ServiceLocator::IsInited() && foundation::ServiceLocator::TryFind<social::ReferralManager>();
    }));
    engine::Device::linkOpened.Raise(
        "gloamtide://game?invite_friend?id!" +
        server.players.Card(server.Data("players.json")[0]["id"].Int()).Get("zolvane_id", ""));
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(Says("دعوت پذیرفته شد"));
    PressBack();
    // Leaves time for a second request, which would show in the count below.
    Settle(5);
    EXPECT_EQ(server.Calls("POST /api/player/referral/use/").size(), 1u);
}

TEST_F(FirstRun, ALinkToALobbyLeadsNobodyPastTheNameForm) {
    Launch();
    ASSERT_TRUE(ComesHome());
    engine::Device::linkOpened.Raise("gloamtide://game?join_lobby?id!999");
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    Settle(3);
    // While the form is open the server is not even asked about the lobby. The link is kept,
    // though: after the reward the player hears that lobby 999 no longer exists.
    EXPECT_TRUE(server.Calls("POST /api/lobby/{id}/can_join/").empty());
    FillForm("آرش");
    TakeReward();
    EXPECT_TRUE(Says("این اتاق دیگر وجود ندارد"));
}

using engine::Json;

/// The same document with other values at its leaves.
Json WithLeaves(const Json& value, const std::function<Json(const Json&)>& change) {
    // Lists and maps are rebuilt with the same keys and order of items, and just the values in
    // them change. Turning numbers to zero makes {"a": [1, "b"]} into {"a": [0, "b"]}.
    if (!value.IsList() && !value.IsMap()) return change(value);
    Json changed = value.IsList() ? Json::Array() : Json::Object();
    if (value.IsList())
        for (const Json& item : value.Items())
            changed.Add(WithLeaves(item, change));
    else
        for (auto& [key, member] : value.Members())
            changed.Set(key, WithLeaves(member, change));
    return changed;
}

/// What a server's configuration may say instead of something useful.
struct OddConfiguration : FirstRun, testing::WithParamInterface<std::string> {
    // The document is replaced in the constructor, before the test body launches the game, so the
    // first fetch already gets the odd one.
    OddConfiguration() {
        Json document = server.Data("configuration.json");
        Json entries = document["json_config"];
        if (GetParam() == "nothing") {
            // Entries whose name starts with GameServerMode are kept, and the currencies go too.
            // What is kept still passes through the loop below, where its numbers become 0.
            std::erase_if(entries.MutableItems(),
                          [](auto& entry) { return !entry.Get("name", "").starts_with("GameServerMode"); });
            document.Remove("currencies");
        }
        for (Json& entry : entries.MutableItems())
            entry.Set("config", WithLeaves(entry["config"], [](const Json& value) {
                          // Text becomes a number, and numbers, flags and nulls become text, so a
                          // reader that trusts a type meets the wrong one.
                          if (GetParam() == "other types") return value.IsString() ? Json(5) : Json("x");
                          return value.IsNumber() ? Json(0) : value;
                      }));
        document.Set("json_config", entries);
        server.ReplaceData("configuration.json", document);
    }
};
INSTANTIATE_TEST_SUITE_P(FirstRun, OddConfiguration, testing::Values("nothing", "zeros", "other types"));

TEST_P(OddConfiguration, KeepsNobodyFromAMatch) {
    Launch();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(HomeHas("Popup_EnterName"));
    Settle(1);
    FillForm("آرش");
    TakeReward();
    ASSERT_TRUE(HomeHas("ForcedStartHighlight"));
    Tap("Start");
    Settle(1);
    if (Has("انتخاب")) Tap("انتخاب");  // the match's look, which is asked for unless the server says otherwise
    // The wait is longer here, and the log is printed on a failure, as it is the best hint at
    // which odd value stopped the player.
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() != "Meta"; }, 90)) << log;
    Settle(5);
    EXPECT_NE(world.ActiveScene(), "Meta") << log;
    // Such documents may well cause errors in the log. They are taken away without being counted,
    // since the test asks only whether a match is reached.
    TakeErrors();
}

}  // namespace
