/*
 * Pins the text under which events reach the statistics and the moments at which one-time events
 * are sent. Seen turns an event into a short line, which the name table compares directly and the
 * Statistics listener collects from the event manager. What has already been told is remembered
 * through the data manager, so the order of calls inside a test decides what is counted.
 */
#include "foundation/analytics/micro_events.h"

#include "foundation/data/data_manager.h"
#include "test/support/game_test.h"

using namespace analytics;

namespace {

/// What the statistics see of an event.
std::string Seen(const foundation::GameEvent& event) {
    std::string seen = event.FullName();
    if (auto* design = event.As<ICustomDesignAnalytics>()) seen += " " + design->CustomId;
    // The number is cut to an int and shown only when HasValue is set: FtueFunnelEvent with 4 ends
    // in " 4", the one without a value ends in its id.
    if (auto* number = event.As<IDesignAnalyticsValue>(); number && number->HasValue)
        seen += " " + std::to_string(int(number->Value));
    // Cutting comes last and goes by length alone, so an event from another namespace loses just
    // as many characters, and a line shorter than the prefix makes substr throw.
    return seen.substr(std::string("Features.Global.MicroEvents.").size());
}

TEST(MicroEvents, KeepTheirNames) {
    EXPECT_EQ(MatchmakingStarted().FullName(), "Features.Global.MicroEvents.MatchmakingStarted");
    struct Case {
        std::string seen, expected;
    };
    for (auto& [seen, expected] :
         std::vector<Case>{{Seen(SpecialOfferPurchaseSuccess(1, "a")), "SpecialOfferPurchaseSuccess"},
                           {Seen(FreeRewardInstaClicked()), "FreeRewardInstaClicked"},
                           {Seen(ShopFirstPurchaseGem(6)), "ShopFirstPurchaseGem6"},
                           {Seen(SimpleMatchMakingAttempt("MatchMade")), "SimpleMatchMakingAttempt AsPlayer:MatchMade"},
                           {Seen(DailyRewardEvent("Weekly", 3, 12, "p")), "DailyRewardEvent Weekly:Day_3:12:p"},
                           {Seen(KethraAccountLinkingSuccessEvent("g", 2)),
                            "KethraAccountLinkingSuccessEvent SuccessAccountLinking:g:2"},
                           {Seen(FtueFunnelEvent("01_FirstOpen")), "FtueFunnelEvent 01_FirstOpen"},
                           {Seen(FtueFunnelEvent("02_Next", 4)), "FtueFunnelEvent 02_Next 4"}})
        EXPECT_EQ(seen, expected);
}

struct FirstMatchmaking : test::GameTest {
    struct Counter : engine::Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
            // The comparison adds 0 or 1, so other events passing through the manager leave the
            // count as it is.
            count += event.As<FirstMatchmakingStarted>() != nullptr;
        }
        int count = 0;
    };
};

TEST_F(FirstMatchmaking, IsToldOnceOnADevice) {
    using foundation::ServiceLocator;
    ServiceLocator::Init();
    auto& events = ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
    auto counter = engine::Make<Counter>();
    events.Register(counter.get());
    // The event manager outlives both rounds while the data manager is made anew, so the second
    // round can know of the first only from what was stored. Four calls must give one event.
    for (int run = 0; run < 2; ++run) {
        ServiceLocator::Register(engine::Make<foundation::DataManager>());
        FirstMatchmakingStarted::PropagateIfFirst(nullptr);
        FirstMatchmakingStarted::PropagateIfFirst(nullptr);
        ServiceLocator::UnRegister<foundation::DataManager>();
    }
    EXPECT_EQ(counter->count, 1);
}

struct FirstGamesTest : test::GameTest {
    struct Statistics final : engine::Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override { seen += Seen(event) + " "; }
        std::string seen;
    };
    // The member initialiser below has made the listener before this body runs, so it can be
    // registered here.
    FirstGamesTest() {
        using foundation::ServiceLocator;
        ServiceLocator::Init();
        ServiceLocator::Register(engine::Make<foundation::BasicEventManager>()).Register(statistics.get());
        ServiceLocator::Register(engine::Make<foundation::DataManager>());
    }
    /// What is counted from the start of the game to the way home after a match.
    std::string Play() {
        FirstGames::OnHomeStarted(false, nullptr);
        FirstGames::InFirstSession(TapOnGameModeButtonFunnel(), nullptr);
        FirstGames::OnMatchStarted(nullptr);
        FirstGames::OnResultShown(nullptr);
        FirstGames::OnHomeStarted(true, nullptr);
        // Takes the text and empties it, so each Play reports its own round alone.
        return std::exchange(statistics->seen, "");
    }
    engine::Own<Statistics> statistics = engine::Make<Statistics>();
};

// Without the mark of a first session nothing is counted. After it the tap on the mode button
// shows up in one round, the match, result and home events in two, with 1st and 2nd in their
// names, and the fourth round is silent again.
TEST_F(FirstGamesTest, OnlyANewPlayersFirstTwoAreCounted) {
    EXPECT_EQ(Play(), "");
    foundation::SetData<foundation::IsThisUsersFirstGameplaySession>(1);
    EXPECT_EQ(Play(),
              "TapOnGameModeButtonFunnel Start1stMatchFunnel MatchResultAfter1stGameFunnel MetaAfter1stGameFunnel ");
    EXPECT_EQ(Play(), "Start2ndMatchFunnel MatchResultAfter2ndGameFunnel MetaAfter2ndGameFunnel ");
    EXPECT_EQ(Play(), "");
}

}  // namespace
