/*
 * Plays a new player's first matches by calling FtueFunnel's static methods and compares the
 * events it sends with expected lists. The fixture signs the player up and registers a listener
 * that turns funnel events into short strings. Tests report searches, matches, days and visits to
 * the menu in the order a game would, and let time pass where a wait matters. The second fixture
 * starts with a first match already found and joined.
 */
#include "foundation/analytics/ftue_funnel.h"

#include <fstream>

#include "engine/device/store.h"
#include "foundation/analytics/micro_events.h"
#include "test/support/net_test.h"

using analytics::FtueFunnel;

namespace {

struct FtueFunnelTest : test::NetTest {
    struct Statistics final : engine::Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
            // Events of other kinds give null here and are skipped. A value is cut to a whole
            // number and follows the name, as in "10_MatchFound 20".
            auto* step = event.As<analytics::FtueFunnelEvent>();
            if (step) heard.push_back(step->CustomId + (step->HasValue ? " " + std::to_string(int(step->Value)) : ""));
        }
        std::vector<std::string> heard;
    };
    // The listener is registered after the sign-up, so the tests do not hear what the sign-up
    // itself may send.
    FtueFunnelTest() {
        foundation::SetData<foundation::UUID>("u1");
        FtueFunnel::OnGuestSignupSucceeded({{"created_time", epoch / 1000}});
        foundation::ServiceLocator::Find<foundation::EventManager>().Register(statistics.get());
    }
    engine::Own<Statistics> statistics = engine::Make<Statistics>();
};

TEST_F(FtueFunnelTest, AGameThatIsKilledAtOnceKnowsItsNewPlayer) {
    // No frame has run since the sign-up, so the record must have been written at once. Its quotes
    // carry backslashes because it is stored as a string within the JSON.
    std::ifstream file(engine::Folders::Persistent() / "preferences.json");
    const std::string stored(std::istreambuf_iterator<char>(file), {});
    EXPECT_THAT(stored, testing::HasSubstr(R"(\"enrolled\":true)"));
}

TEST_F(FtueFunnelTest, FollowsTheFirstTwoMatches) {
    auto search = [&](double seconds) {
        FtueFunnel::OnMatchmakingStarted();
        loop.Run(seconds);
    };
    // Searches before the first match count as Match1, later ones as Match2, and the seconds are
    // those of the last search alone. Finding "a" again tells nothing, and after the second match
    // neither a cancelled search nor a third match does.
    search(5);
    FtueFunnel::OnMatchmakingCancelled();
    FtueFunnel::OnMatchmakingCancelled();  // nobody was searching: no wait to tell
    search(20);
    FtueFunnel::OnMatchFound("a");
    FtueFunnel::OnMatchFound("a");
    search(60);
    FtueFunnel::OnMatchmakingTimedOut();
    search(7);
    FtueFunnel::OnMatchFound("b");
    search(7);
    FtueFunnel::OnMatchmakingCancelled();
    FtueFunnel::OnMatchFound("c");
    EXPECT_EQ(
        statistics->heard,
        (std::vector<std::string>{"Exit:MatchmakingCancelled:Match1 5", "Exit:MatchmakingCancelled:Match1",
                                  "10_MatchFound 20", "Exit:MatchmakingTimeout:Match2 60", "16_SecondMatchFound 7"}));
}

TEST_F(FtueFunnelTest, OnlyTheFirstMatchsResultIsAStep) {
    // No match has been found yet, and an empty id must not pass for the first one.
    FtueFunnel::OnResultSeen("");
    FtueFunnel::OnMatchFound("a");
    FtueFunnel::OnMatchFound("b");
    statistics->heard.clear();
    FtueFunnel::OnResultSeen("b");
    EXPECT_TRUE(statistics->heard.empty());
    FtueFunnel::OnResultSeen("a");
    EXPECT_EQ(statistics->heard, std::vector<std::string>{"14_ResultSeen"});
}

using Heard = std::vector<std::string>;
using analytics::EliminationReason;

/// The player has found a first match and sits on seat 4.
struct FtueFunnelInMatch : FtueFunnelTest {
    FtueFunnelInMatch() {
        // Found with braces and capitals, joined in plain small letters: both spellings must count
        // as the same match, as the tests below use the plain one.
        FtueFunnel::OnMatchFound("{0A1B2C3D-0000-4000-8000-00000000ABCD}");
        FtueFunnel::OnMatchJoined(first, 4, false);
        Take();
    }
    Heard Take() { return std::exchange(statistics->heard, {}); }
    const std::string first = "0a1b2c3d-0000-4000-8000-00000000abcd";
};

TEST_F(FtueFunnelInMatch, StepsLeadThroughTwoMatchesAndThenItCloses) {
    FtueFunnel::OnMatchStarted("another");
    FtueFunnel::OnNightStarted(first);
    EXPECT_EQ(Take(), Heard{}) << "a night before the first day is no step";
    // The first match gives steps 11 to 15; finding it again adds none. The second gives just 16
    // and 17, and the menu after it closes the funnel.
    for (const std::string& match : {first, std::string("second")}) {
        FtueFunnel::OnMatchFound(match);
        FtueFunnel::OnMatchStarted(match);
        FtueFunnel::OnDayStarted(match, 1);
        FtueFunnel::OnNightStarted(match);
        FtueFunnel::OnMatchFinished(match);
        FtueFunnel::OnResultSeen(match);
        FtueFunnel::OnMainMenuLoaded(false);
    }
    EXPECT_EQ(Take(), (Heard{"11_MatchStarted", "12_FirstDayDone", "13_MatchCompleted", "14_ResultSeen",
                             "15_BackToMenu", "16_SecondMatchFound", "17_SecondMatchCompleted"}));
    EXPECT_FALSE(FtueFunnel::IsNewUserInFunnel());
}

TEST_F(FtueFunnelInMatch, ASecondMatchThatWasLeftClosesItAtHome) {
    FtueFunnel::OnMatchFound("second");
    FtueFunnel::OnMainMenuLoaded(true);
    EXPECT_TRUE(FtueFunnel::IsNewUserInFunnel());
    FtueFunnel::OnMainMenuLoaded(false);
    EXPECT_FALSE(FtueFunnel::IsNewUserInFunnel());
}

TEST_F(FtueFunnelInMatch, AnEliminationIsReportedOnceWithItsReason) {
    const struct {
        std::vector<int> out;
        EliminationReason reason;
        bool live;
        Heard heard;
    } cases[] = {
        {{2, 4}, EliminationReason::DayVote, true, {"Info:Eliminated:Match1_DayVote_D3"}},
        {{4},
         EliminationReason::Moderator,
         true,
         {"Info:Eliminated:Match1_Moderator_D3", "Exit:KickedByModerator:Match1"}},
        {{4},
         EliminationReason::Inactivity,
         true,
         {"Info:Eliminated:Match1_Inactivity_D3", "Exit:InactivityEliminated:Match1"}},
        {{4}, EliminationReason::Night, false, {}},
        {{2}, EliminationReason::Night, true, {"Info:Eliminated:Match1_Unknown_D3"}},
    };
    // Copied, because the expected list grows below. The day stays at 3 although day 2 is reported
    // later. A report that isn't live tells nothing, yet it uses up the elimination, so the Mayor
    // call stays silent too. If just seat 2 is out, the player's own death leads to the reason
    // Unknown.
    for (auto test : cases) {
        FtueFunnel::OnMatchJoined("another", 1, false);  // the next join begins with a new record
        FtueFunnel::OnMatchJoined(first, 4, false);
        FtueFunnel::OnDayStarted(first, 3);
        FtueFunnel::OnDayStarted(first, 2);
        FtueFunnel::OnPlayersEliminated(first, test.out, test.reason, test.live);
        FtueFunnel::OnPlayersEliminated(first, test.out, EliminationReason::Mayor, true);
        FtueFunnel::OnMyDeath(first);
        FtueFunnel::OnLeftAfterElimination(first);
        test.heard.push_back("Exit:LeftAfterElimination:Match1");
        EXPECT_EQ(Take(), test.heard);
    }
}

TEST_F(FtueFunnelInMatch, ClosingTheGameInAMatchIsReportedAtHomeUnlessThePlayerCameBack) {
    FtueFunnel::OnAppLeftDuringMatch();
    // A day that starts 2 seconds after leaving does not count as a return, while one after 4
    // seconds, further down, does. The exit waits for the menu that loads with false, and is told
    // once.
    loop.Run(2);
    FtueFunnel::OnDayStarted(first, 1);  // was on its way
    FtueFunnel::OnMainMenuLoaded(true);
    EXPECT_EQ(Take(), Heard{});
    FtueFunnel::OnMainMenuLoaded(false);
    FtueFunnel::OnMainMenuLoaded(false);
    EXPECT_EQ(Take(), (Heard{"Exit:AppClosedInMatch:Match1", "15_BackToMenu"}));

    FtueFunnel::OnMatchJoined(first, 4, false);
    FtueFunnel::OnAppLeftDuringMatch();
    loop.Run(4);
    FtueFunnel::OnDayStarted(first, 2);
    FtueFunnel::OnMyDeath(first);
    FtueFunnel::OnAppLeftDuringMatch();  // who is out may go
    FtueFunnel::OnMainMenuLoaded(false);
    EXPECT_EQ(Take(), Heard{});
}

}  // namespace
