/*
 * Follows a match from entry to exit: how features are built, how players and spectators join, how
 * the end or a cancellation leads home, and how views are reset between phases. Small features
 * made for these tests write into one shared log, so that order can be compared as a list of
 * lines. Tests on entry set the features and session data first and then enter, because entering
 * acts on both. Tests on the end start a game whose result screen is steered through static flags.
 */
#include <gmock/gmock.h>

#include "match/core/entry/ending.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/model/gameplay_states.h"
#include "match/live/spectator/spectator_presenters.h"
#include "match/transport/contract/cancel_reasons.h"
#include "match/transport/contract/spectators.h"
#include "test/support/match_test.h"
#include "test/support/work_clock.h"

using foundation::SetData;
using testing::ElementsAre;
using testing::HasSubstr;

namespace match {
namespace {

std::vector<std::string> log;

/// Features that write down what happens to them.
template <int number> struct Traced : engine::Object {
    Traced() { log.push_back("made " + std::to_string(number)); }
    ~Traced() override { log.push_back("gone " + std::to_string(number)); }
};
// Its one second of preparation holds back the features listed after it, which opens a gap for
// messages to arrive in.
struct First final : Traced<1> {
    engine::Task<> Initialize() {
        co_await engine::Seconds(1);
        log.push_back("begun 1");
    }
};
struct Second final : Traced<2> {
    // The two overloads tell a message that arrives live from one delivered later in the rejoin
    // envelope.
    void Present(const GeneralResponseModel<DayAnnouncementResponse>& day) {
        log.push_back("day " + std::to_string(day.response.Day));
    }
    void Present(const RejoinResponseModel<DayAnnouncementResponse>& day) {
        log.push_back("again day " + std::to_string(day.response.Day));
    }
    Needs<First> first;
};
struct Failing final : engine::Object {
    Failing() { throw std::runtime_error("no such thing"); }
};
// Notes the game time at which each instance was made, so equal entries would mean the same frame.
struct Slow final : engine::Object {
    Slow() { frames.push_back(engine::Loop::Get().game.now); }
    static inline std::vector<double> frames;
};

struct MatchEntry : test::MatchTest {
    // The log outlives each test, so it is emptied here, after the base has set up a match without
    // features.
    MatchEntry() : MatchTest({}) { log.clear(); }
    void Enter(FeatureInitializerRepository features) {
        MatchSetup::Get().featureInitializerRepository = std::move(features);
        EnterMatch();
    }
    bool IsHome() { return world.ActiveScene() == "Meta"; }
};

TEST_F(MatchEntry, BuildsFeaturesInOrderWhileMessagesWaitAndEndsThemWithTheScene) {
    Enter({{Feature<First>(), Feature<Second, DayAnnouncementResponse>()}});
    Tell(DayAnnouncementResponse{.Day = 1});
    // The second feature does not exist yet, because the first is still in its one second of
    // preparation. The message for day 1 has to wait for it.
    EXPECT_THAT(log, ElementsAre("made 1"));
    loop.Run(1);
    Tell(DayAnnouncementResponse{.Day = 2});
    // The reference does not keep the feature alive, so it can show below that leaving the scene
    // destroyed it.
    engine::Ref<Second> second = MatchObjects::TryFind<Second>();
    ASSERT_TRUE(second);
    EXPECT_EQ(second->first.Get(), MatchObjects::TryFind<First>());
    MetaNavigator::NavigateToMeta();
    loop.Run(0.1);
    // Day 1 was held back and comes as a repeat once its listener is made; day 2 finds the
    // listener there and comes directly. Features go in the reverse of the order they were made,
    // so the second can still use the first while it is being destroyed.
    EXPECT_THAT(log, ElementsAre("made 1", "begun 1", "made 2", "again day 1", "day 2", "gone 2", "gone 1"));
    EXPECT_FALSE(second);
    EXPECT_EQ(MatchObjects::TryFind<First>(), nullptr);
}

TEST_F(MatchEntry, LeadsHomeWhenAFeatureFails) {
    Enter({{Feature<Failing>(), Feature<Second, DayAnnouncementResponse>()}});
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Failing")));
    // Nothing was made after the failure, although the second feature has no need of the first.
    EXPECT_TRUE(log.empty());
    // The back button must not close the message; its own button is the way home.
    PressBack();
    ASSERT_TRUE(Shows("خطا در اتصال"));
    Picture("cannot_join");
    Tap("متوجه شدم");
    EXPECT_TRUE(IsHome());
}

TEST_F(MatchEntry, GoesOnWithoutWhatIsOptional) {
    Enter({{Optional(Feature<Failing>()), Feature<Second, DayAnnouncementResponse>()}});
    // The failure is still logged, but the next feature is built. It is ready before the message
    // comes, hence the plain "day 1" below.
    EXPECT_EQ(TakeErrors().size(), 1u);
    Tell(DayAnnouncementResponse{.Day = 1});
    EXPECT_THAT(log, ElementsAre("made 2", "day 1"));
}

TEST_F(MatchEntry, TellsOfAFeatureThatIsListedTwice) {
    std::vector<std::string> warnings;
    // The reader is global and refers to a local list, so it has to be taken off again before this
    // test returns.
    foundation::logReader = [&](foundation::LogLevel level, const std::string& line) {
        if (level == foundation::LogLevel::Warning) warnings.push_back(line);
    };
    Enter({{Feature<First>(), Feature<Slow>(), Feature<First>()}});
    foundation::logReader = nullptr;
    EXPECT_THAT(warnings, testing::Contains(HasSubstr("Duplicate FeatureInitializer found at index 2: 'First'")));
}

TEST_F(MatchEntry, LeavesTimeToDraw) {
    Slow::frames.clear();
    // Each Slow that is made moves this clock on by 10 milliseconds, as if its constructor had
    // taken that long: 0, 10, 20, 30. That must use up a frame's share, so the next feature waits
    // for a later frame.
    engine::workClock = [] { return 10.0 * double(Slow::frames.size()); };  // milliseconds
    Enter({{Feature<Slow>(), Feature<Slow>(), Feature<Slow>()}});
    // Put back before the first assertion, since a failing ASSERT leaves the test at once.
    test::UseSteppedWorkClock();
    ASSERT_EQ(Slow::frames.size(), 3u);
    EXPECT_LT(Slow::frames[0], Slow::frames[1]);
    EXPECT_LT(Slow::frames[1], Slow::frames[2]);
}

TEST_F(MatchEntry, JoinsOnceForEachScene) {
    // The fixture has entered once already, so this is the second entry. Match and token stay the
    // same, but each join gets a new voice chat id.
    EnterMatch();
    auto joins = Sent<JoinToRoomRequest>();
    ASSERT_EQ(joins.size(), 2u);
    EXPECT_EQ(joins[0].matchId, id);
    EXPECT_EQ(joins[0].jointClient, MatchSession::Get().clientToken);
    EXPECT_NE(joins[0].VoiceChatId, joins[1].VoiceChatId);
}

TEST_F(MatchEntry, CannotJoinAnUnknownMatch) {
    // An id of nothing but a space counts as empty.
    SetData<foundation::ClientGuid>(" ");
    EnterMatch();
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Rizi Match Id cannot be empty.")));
    EXPECT_TRUE(Shows("خطا در اتصال"));
}

TEST_F(MatchEntry, GoesHomeWithoutALink) {
    server->connected = false;
    EnterMatch();
    EXPECT_TRUE(IsHome());
}

// Sets the features without entering, so that a test can first mark the session as a spectator's.
void AddSpectatorFeatures() {
    MatchSetup::Get().featureInitializerRepository = {
        {Feature<GameModel>(), Feature<SpectatorStartGamePresenter, SpectatorStartGameResponse>(),
         Feature<SpectatorJoinFailurePresenter, CannotJoinAsSpectatorResponse>()}};
}

TEST_F(MatchEntry, SpectatorWaitsForTheFirstPicture) {
    AddSpectatorFeatures();
    SetData<foundation::IsServerAuthoritativeSpectator>(true);
    SetData<foundation::ClientGuid>("");
    // The unanswered round comes last, so its message is still open for the tap after the loop.
    // What was sent is cleared each time, to count the joins of one round only.
    for (bool answered : {true, false}) {
        server->sent.clear();
        EnterMatch();
        EXPECT_EQ(Sent<JoinSpectatorToRoomRequest>().size(), 1u);
        EXPECT_TRUE(Sent<JoinToRoomRequest>().empty());
        if (answered) Tell(SpectatorStartGameResponse{.allPlayerLogicalIds = {0}});
        // The wait for the first picture runs out between 6 and 7 seconds: nothing is shown after
        // 6, and one second later the message is there unless an answer came.
        loop.Run(6);
        EXPECT_FALSE(Shows("تماشای بازی"));
        loop.Run(1);
        EXPECT_EQ(Shows("تماشای بازی"), !answered);
    }
    Tap("بازگشت");
    EXPECT_TRUE(IsHome());
    EXPECT_FALSE(SpectatorReadOnlyGuard::IsSpectatorSession());
}

TEST_F(MatchEntry, ASpectatorWhoIsRefusedHearsItAtOnce) {
    AddSpectatorFeatures();
    SetData<foundation::IsServerAuthoritativeSpectator>(true);
    EnterMatch();
    // No time is let pass before the tap, so the refusal must bring up its message without the
    // wait running out.
    Tell(CannotJoinAsSpectatorResponse{.reason = CannotJoinAsSpectatorReason::MatchFinished});
    Picture("spectator_refused");
    Tap("بازگشت");
    EXPECT_TRUE(IsHome());
}

TEST_F(MatchEntry, SpectatorsOnlyWatch) {
    const Message like = GeneralGameRequestModel<PlayerLikeRequest>(),
                  score = GeneralGameRequestModel<GameMasterScoreRequest>();
    EXPECT_FALSE(SpectatorReadOnlyGuard::ShouldBlock(like));
    SetData<foundation::IsServerAuthoritativeSpectator>(true);
    EXPECT_TRUE(SpectatorReadOnlyGuard::ShouldBlock(like));
    // The guard goes by the kind of request: a spectator's like is held back, but the score for
    // the game master goes through.
    EXPECT_FALSE(SpectatorReadOnlyGuard::ShouldBlock(score));
}

// ---- the end

struct ShownResult final : engine::Object, ResultScreen {
    bool HasStartedFinishFlow() const override { return started; }
    void OnPostMatchWindowEnded() override { ended = true; }
    // Static, so that a test can set and read them without getting hold of the feature; they must
    // be reset before each test.
    static inline bool started, ended;
};

struct MatchEnd : test::MatchTest {
    MatchEnd()
        : MatchTest({{Feature<ShownResult>(), Feature<GameEndPresenter, GameEnded>(),
                      Feature<CancelGamePresenter, CancelGameNotification>()}}) {
        ShownResult::started = ShownResult::ended = false;
        StartGame();
    }
};

TEST_F(MatchEnd, LeadsHomeUnlessTheResultIsShown) {
    // A result screen that has begun its own ending keeps the scene. It is told that the window
    // has ended, and going home is left to it.
    ShownResult::started = true;
    Tell(GameEnded());
    EXPECT_TRUE(ShownResult::ended);
    EXPECT_TRUE(PostMatchWindow::Get().IsEnded);
    EXPECT_EQ(world.ActiveScene(), kScene);
    ShownResult::started = false;
    // Puts the window back to its state before the end, so that the second ending is judged
    // afresh.
    PostMatchWindow::Reset();
    TellAgain(GameEnded());
    loop.Run(0.1);
    EXPECT_EQ(world.ActiveScene(), "Meta");
    EXPECT_FALSE(PostMatchWindow::Get().IsEnded);
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>() + foundation::Data<foundation::ClientGuid>(), "");
}

TEST_F(MatchEnd, ACancelledMatchIsLeftByItsOneButton) {
    TellBare(CancelGameNotification{.CancelReason = "server"});
    Picture("cancelled");
    // A tap beside the dialog does not close it, for its button must still be there two lines on.
    Tap("Scrim");
    EXPECT_FALSE(Shows("server"));
    Tap("بازگشت به خانه");
    EXPECT_EQ(world.ActiveScene(), "Meta");
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), "");
}

TEST_F(MatchEnd, WhoPlaysOnAnotherDeviceIsToldSoAndGoesHome) {
    // This reason brings up a text of its own, and the seat's data is cleared as soon as the
    // message is shown, before any button is tapped.
    TellBare(CancelGameNotification{.CancelReason = cancel_reasons::kPlaysElsewhere});
    EXPECT_TRUE(Shows("بازی روی دستگاه دیگر"));
    EXPECT_EQ(foundation::Data<foundation::ClientGuid>(), "") << "nothing wins the seat back by itself";
    Picture("plays_elsewhere");
    Tap("بازگشت به خانه");
    EXPECT_EQ(world.ActiveScene(), "Meta");
}

// ---- phases

struct Counted final : VornView {
    void ResetView() override {
        // Counts first and compares then, so failsAt 1 fails the first reset and the default 0
        // never fails.
        if (++resets == failsAt) throw std::runtime_error("stuck");
    }
    int resets = 0, failsAt = 0;
};

TEST_F(MatchEntry, ViewsOfAPhaseAreResetTogether) {
    auto cleaner = engine::Make<UIStateCleaner>();
    // Cleaning a state for which nothing is registered must do no harm.
    cleaner->CleanState<VotingTurnState>();
    auto &kept = Add<Counted>(), &gone = Add<Counted>(), &stuck = Add<Counted>();
    stuck.failsAt = 1;
    // Registered ahead of the others, so that its exception would keep them from being reset if it
    // were not caught for each view.
    cleaner->RegisterViewToGetClean<VotingTurnState>(stuck);
    cleaner->RegisterViewToGetClean<VotingTurnState>(gone);
    // Registering a view again has no effect: three registrations and two cleanings give 2 resets,
    // not 6.
    for (int i = 0; i < 3; ++i)
        cleaner->RegisterViewToGetClean<VotingTurnState>(kept);
    // The view goes while it is still registered, and the cleaner has to pass over it.
    gone.GetNode().Destroy();
    loop.Frame();
    cleaner->CleanState<VotingTurnState>();
    cleaner->CleanState<VotingTurnState>();
    EXPECT_EQ(kept.resets, 2);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("stuck")));
}

TEST_F(MatchEntry, SpectatorsSeeALaterPhaseAtOnce) {
    auto model = engine::Make<GameModel>();
    const DateTime now = Now();
    // Reanchor changes start and end in place; the pair gives both in seconds from now, for a
    // phase of 60 seconds.
    auto after = [&](int startsIn) {
        DateTime start = In(startsIn), end = In(startsIn + 60);
        model->Reanchor(now, start, end);
        return std::pair(foundation::ToSeconds(start - now), foundation::ToSeconds(end - now));
    };
    EXPECT_EQ(after(10), std::pair(10., 70.));
    model->IsSpectator = true;
    // A start in the future is moved to now and the end moves with it, so 10 to 70 becomes 0 to
    // 60. A phase that has already begun, -5 to 55, keeps its times.
    EXPECT_EQ(after(10), std::pair(0., 60.));
    EXPECT_EQ(after(-5), std::pair(-5., 55.));
}

}  // namespace
}  // namespace match
