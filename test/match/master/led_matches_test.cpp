/*
 * Plays whole seeded matches under a game master and compares what the client ends up with to what
 * the referee knows. Setting ourSeat to kMaster before Deal makes us the leader; otherwise a
 * practice master leads and we are a player. Deal starts a match, PlayUntil carries it to a wanted
 * moment, and ExpectEndsWell sees it through to the result and goes home, so the next Deal can
 * follow. Seeds make a failure repeatable, which is why loops put theirs into the trace.
 */
#include "engine/kernel/census.h"
#include "match/core/views/game_result_view.h"
#include "match/live/master/game_master_controls.h"
#include "test/match/occasional_features.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

using practice::kMaster;

/// Whole matches with a game master. As in every test, a logged error fails them.
struct LedMatches : test::PlayedMatchTest {
    // Gives each match of this fixture a master; who plays that part is decided by ourSeat.
    LedMatches() { led = true; }

    const GameModel& Model() const { return *MatchObjects::TryFind<GameModel>(); }
    // The elimination control stands for the whole panel. A missing control counts as not being
    // allowed, so this can be asked in any phase.
    bool MayAct() {
        auto* kick = world.Find<KickAbilityView>();
        return kick && kick->GetNode().FindBelow<engine::Button>()->interactable;
    }
    /// Any action on any seat, also when it isn't allowed.
    void ActAtRandom(std::mt19937& random) {
        // Targets run from 0 to kMaster + 1, so the master's own seat and one beyond it are tried
        // as well.
        const int target = int(random() % (kMaster + 2));
        // Eight of the twelve values are one action each; the remaining four, 8 to 11, end the own
        // speech, which makes that the likeliest step.
        switch (random() % 12) {
        case 0: return server->SendAsBaseRequest(GameMasterInstantEliminationRequest{{.Target = target}});
        case 1: return server->SendAsBaseRequest(GameMasterNightEliminationRequest{{.Target = target}});
        case 2: return server->SendAsBaseRequest(GameMasterRevokeVotePermissionRequest{{.Target = target}});
        case 3: return server->SendAsBaseRequest(GameMasterPrivateWarningRequest{{.Target = target}});
        case 4: return server->SendAsBaseRequest(GameMasterPublicWarningRequest{{.Target = target}});
        case 5: return server->SendAsBaseRequest(GameMasterSkipTurnRequest());
        case 6: return server->SendRequest(GameMasterReserveChallengeSpeakingRequest());
        case 7: return server->SendRequest(GameMasterRevokeChallengeSpeakingRequest());
        default: return server->SendRequest(SkippingSpeakRequestModel());
        }
    }
    void ExpectEndsWell() {
        // A failed assertion leaves only this helper; the calling test goes on with its next step.
        ASSERT_TRUE(PlayUntil([&] { return world.Find<OpenGameResultButtonView>() != nullptr; }));
        // The model has to be compared before GoHome, since it belongs to the match.
        EXPECT_EQ(Model().EliminatedPlayers, Out());
        EXPECT_EQ(Unheard(), std::set<std::string>());
        GoHome();
        // The first match has no earlier count, so the number is compared with itself. From the
        // second on, any difference means that objects of the match outlived it or that something
        // kept was lost.
        EXPECT_EQ(engine::LivingObjects(), atHome.value_or(engine::LivingObjects()));
        atHome = engine::LivingObjects();
    }
    std::optional<std::size_t> atHome;  // what is made once and kept, the first match has made
};

TEST_F(LedMatches, EndWhateverTheGameMasterDoes) {
    ourSeat = kMaster;
    for (unsigned seed = 1; seed <= 4; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        Deal(seed);
        // The limit keeps a match that doesn't finish from running on here for ever.
        for (int step = 0; step < 1000 && !Referee().Over(); ++step) {
            ActAtRandom(random);
            // The pause grows with the seed, from 3 seconds at seed 1 to 12 at seed 4, so both
            // hasty and slow masters are tried.
            loop.Run(3.0 * seed, 0.1);
        }
        EXPECT_EQ(Model().PlayersRoles.size(), 10u);
        ExpectEndsWell();
    }
}

TEST_F(LedMatches, ShowTheGameMasterEveryFeatureAndAskNothingOfThem) {
    ourSeat = kMaster;
    test::OccasionalFeatures features;
    bool asked = false;
    // The handler is added under this object, so it has to live through all matches. It is
    // declared after what the handler captures by reference and is therefore released first.
    const auto listener = engine::Make<engine::Object>();
    PresenterRegistry::Arrived().Add(listener.get(), [&](const Message& message) {
        features.Note(message);
        // Collects over all messages, so a single question to the master is enough to fail the
        // test.
        asked |= message.Body<MidDayEliminationVotingResponse>() || message.Body<ChaosHandshakingResponse>();
    });
    // Goes on to the next seed until no feature is missing; how many matches that takes depends on
    // what the seeds bring.
    for (int seed = 1; !features.Missing().empty(); ++seed) {
        ASSERT_LE(seed, features.kMostMatches) << "no match had " << testing::PrintToString(features.Missing());
        SCOPED_TRACE("seed " + std::to_string(seed));
        Deal(std::uint64_t(seed));
        // Stops as soon as a question turns up, so the failure is reported under the seed that
        // caused it.
        ASSERT_TRUE(PlayUntil([&] { return Referee().Over() || asked; }));
        ASSERT_FALSE(asked) << "the game master would be shown a ballot";
        ExpectEndsWell();
    }
}

TEST_F(LedMatches, LetTheGameMasterJoinTheTalkAfterwards) {
    ourSeat = kMaster;
    Deal(1);
    ASSERT_TRUE(PlayUntil([&] { return Has("دیدن نتیجه"); }));
    Tap("دیدن نتیجه");
    loop.Run(10, 0.1);
    Tap("TalkButton");
    loop.Run(30, 0.1);
    Picture("master_in_the_chat");
    // A room id in the model shows that the master was let into the talk, not merely that a panel
    // opened.
    EXPECT_FALSE(Model().ChatRoomId.empty());
    EXPECT_EQ(Unheard(), std::set<std::string>());
}

TEST_F(LedMatches, EndUnderAPracticeGameMaster) {
    for (unsigned seed = 1; seed <= 3; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Deal(seed);
        // Waits for a speech of the practice master; by then the button for rating them must be
        // there.
        ASSERT_TRUE(PlayUntil([&] { return Model().CurrentSpeakerId == kMaster; }));
        EXPECT_TRUE(Shows("امتیاز"));
        // We are a player here, so the roles that a master gets must not reach us.
        EXPECT_TRUE(Model().PlayersRoles.empty());
        EXPECT_GE(Referee().MasterScore(), 5) << "the practice players are content";
        ExpectEndsWell();
    }
}

TEST_F(LedMatches, AGameMasterWhoFallsOutFindsEachPhaseAsItWas) {
    ourSeat = kMaster;
    Deal(2);
    // Enters the match anew and checks what must hold in every phase: the master sees the roles
    // again, and the same players are out as for the referee.
    auto comeBack = [&] {
        EnterMatch();
        loop.Run(0.5, 0.1);
        EXPECT_TRUE(Shows("پدرخوانده"));
        EXPECT_EQ(Model().EliminatedPlayers, Out());
    };
    ASSERT_TRUE(PlayUntil([&] { return Referee().Day() == 1 && MayAct(); }));
    // Reserves a speech before the return, so that the controls have to come back offering to
    // cancel it.
    server->SendRequest(GameMasterReserveChallengeSpeakingRequest());
    loop.Run(0.2, 0.1);
    comeBack();
    EXPECT_TRUE(MayAct());
    EXPECT_TRUE(Shows("لغو نوبت"));

    // The reserved speech has come. After a return in the middle of it the controls for acting
    // must be off, while the speech can still be ended.
    ASSERT_TRUE(PlayUntil([&] { return Shows("پایان صحبت"); }));
    comeBack();
    EXPECT_FALSE(MayAct());
    Tap("پایان صحبت");

    ASSERT_TRUE(PlayUntil([&] { return MayAct(); }, 0.1));
    // One elimination for the morning and one for now: right after the return seat 9 is out, while
    // seat 8 goes only with the second day.
    server->SendAsBaseRequest(GameMasterNightEliminationRequest{{.Target = 8}});
    server->SendAsBaseRequest(GameMasterInstantEliminationRequest{{.Target = 9}});
    loop.Run(0.2, 0.1);
    comeBack();
    EXPECT_FALSE(Model().IsAlive(9));

    // The first night, in which the master comes back to a table where nothing may be done.
    ASSERT_TRUE(
        PlayUntil([&] { return Model().DayTimeSection == DayTimeSection::Night && Model().SectionNumber == 1; }));
    comeBack();
    EXPECT_FALSE(MayAct());
    ASSERT_TRUE(PlayUntil([&] { return Referee().Day() == 2 && !Model().IsAlive(8); }));
    comeBack();
    ExpectEndsWell();
}

}  // namespace
}  // namespace match
