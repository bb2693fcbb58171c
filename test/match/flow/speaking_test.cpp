#include "match/flow/speaking/player_speak_presenter.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/votes.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct SpeakingTurns : test::FlowTest {
    /// The whole way to the moment in which a player has the floor.
    void Speak(int seat, int next = 5) {
        auto turn = Turn(seat);
        turn.NextTurn = next;
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = turn});
        ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(seat); }));
    }
};

TEST_F(SpeakingTurns, ShowTheSpeakerAndLetOthersAnswer) {
    Tell(DayAnnouncementResponse{.Day = 2});
    loop.Run(4);
    Speak(1, 2);
    EXPECT_TRUE(At<PlayerSpeakView>(1));
    EXPECT_TRUE(Shows("نگار صحبت می‌کند"));
    loop.Run(3);
    EXPECT_TRUE(Shows("نوبت: ") && Shows("نفر بعد: کاوه"));
    EXPECT_FALSE(Has("پایان صحبت"));
    Picture("speaking");

    Tap("موافقم");
    Tap("مخالفم");
    EXPECT_EQ(Sent<PlayerLikeRequest>().size(), 1u);
    EXPECT_EQ(Sent<PlayerLikeRequest>().at(0).requesterId, 0);
    EXPECT_TRUE(Sent<PlayerDisLikeRequest>().empty());  // both rest after either
    loop.Run(3);
    Tap("مخالفم");
    EXPECT_EQ(Sent<PlayerDisLikeRequest>().size(), 1u);
}

TEST_F(SpeakingTurns, OwnOneHasABannerACountdownAndAnEnd) {
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    loop.Run(2);
    Picture("my_turn");
    ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(0); }));
    EXPECT_TRUE(At<PlayerSpeakView>(0));
    EXPECT_FALSE(Has("موافقم"));
    EXPECT_TRUE(Shows("نوبت توست"));
    auto* countdown = world.Find<HeaderTimerView>();
    ASSERT_TRUE(countdown);
    Picture("my_turn_runs");
    Tap("پایان صحبت");
    EXPECT_EQ(Sent<SkippingSpeakRequestModel>().size(), 1u);
    EXPECT_FALSE(countdown->GetNode().Named("Content")->Active());
}

TEST_F(SpeakingTurns, OwnOneAsksForASuspectOnlyWhenThereCanBeOne) {
    Tell(BlindDayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(0); }));
    EXPECT_TRUE(Shows("چند کلمه از خودت بگو"));
    Speak(3, 0);
    Speak(0);
    EXPECT_TRUE(Shows("بگو به چه کسی شک داری"));
}

TEST_F(SpeakingTurns, LaterOneOvertakesWhatTheEarlierStillWaitsFor) {
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});  // its banner takes a while
    loop.Run(1.5);
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    loop.Run(8);
    EXPECT_FALSE(At<PlayerSpeakView>(0));
    EXPECT_TRUE(At<PlayerSpeakView>(3));
    EXPECT_EQ(model.CurrentSpeakerId, 3);
}

TEST_F(SpeakingTurns, RingsRunByTheTurnAndOnlyTheOwnOneWaitsForItsBanner) {
    auto ring = [&](int seat) { return At<PlayerSpeakView>(seat)->GetNode().FindBelow<engine::Ring>()->amount; };
    Speak(0);
    EXPECT_GT(ring(0), 0.95);
    Speak(3);
    loop.Run(15);
    EXPECT_LT(ring(3), 0.51);
    EXPECT_GT(ring(3), 0.4);
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4, 0)});
    loop.Run(0.2);
    ASSERT_TRUE(At<PlayerSpeakView>(4));
    EXPECT_EQ(ring(4), 0);
}

TEST_F(SpeakingTurns, OnlyThoseThatFollowAnotherHaveACue) {
    struct {
        int seat, next;
        bool cue;
    } rows[] = {{1, 2, false}, {2, GameModel::kNobody, true}, {3, 4, false}};
    for (auto& row : rows) {
        auto turn = Turn(row.seat);
        turn.NextTurn = row.next;
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = turn});
        EXPECT_EQ(The<SFXViewManager>().Player().IsPlayingSound(SFXSoundLayers::SFXLayer), row.cue) << row.seat;
        loop.Run(5);
    }
}

TEST_F(SpeakingTurns, TheNarratorAsksForTheNextOneNowAndThenAndInNoShortTurn) {
    const auto countLines = [&](double turnSeconds) {
        int count = 0;
        for (int turn = 0; turn < 20; ++turn) {
            Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(1 + turn % 9, turnSeconds)});
            count += The<SFXViewManager>().Player().ClipOn(SFXSoundLayers::SFXLayer).starts_with("narrator/fa/");
            loop.Run(turnSeconds);
        }
        return count;
    };
    EXPECT_EQ(countLines(2.5), 0);
    EXPECT_EQ(countLines(8), 4);
}

TEST_F(SpeakingTurns, GameMasterHasTheSpeakerChosenButNotForTheOwnSpeech) {
    model.GameMasterId = 0;
    auto& selector = The<GameMasterPlayerSelectorViewManager>();
    Speak(3);
    EXPECT_EQ(selector.GetSelectedPlayer(), 3);
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = Turn(6, -1)});  // even of one that is over
    EXPECT_EQ(selector.GetSelectedPlayer(), 6);
    Tell(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = Turn(0)});
    ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(0); }));
    EXPECT_EQ(selector.GetSelectedPlayer(), 6);
}

TEST_F(SpeakingTurns, GameMasterCanEndTheOwnSpeech) {
    model.GameMasterId = 0;
    Tell(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = Turn(0)});
    ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(0); }));
    EXPECT_TRUE(Shows("شهر سراپا گوش است")) << "and names no suspect, as the game master knows all roles";
    Tap("پایان صحبت");
    EXPECT_EQ(Sent<SkippingSpeakRequestModel>().size(), 1u);
    Speak(3);
    EXPECT_FALSE(Has("پایان صحبت"));
}

TEST_F(SpeakingTurns, SeatsThatDontExistAreLeftOut) {
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(GameModel::kNobody)});
    loop.Run(2);
    Speak(3, 44);
    EXPECT_EQ(model.Players.size(), 10u);
}

TEST_F(SpeakingTurns, DefenceEndsWhenTheMayorBegins) {
    auto turn = Turn(0);
    turn.NextTurn = GameModel::kNobody;
    Tell(DefenseSpeakingTurnResponse{.TurnDto = turn});
    ASSERT_TRUE(RunUntil([&] { return At<PlayerSpeakView>(0); }));
    EXPECT_TRUE(Has("پایان صحبت") && Shows("به کسی «اتهام» بزن"));
    Picture("own_defence");
    Tell(MidDayMayorDecisionMakingAnnouncementResponse());
    EXPECT_FALSE(At<PlayerSpeakView>(0) || Has("پایان صحبت") || Shows("به کسی «اتهام» بزن"));
}

TEST_F(SpeakingTurns, ToldAgainOnlyCountAsLongAsTheyRun) {
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(2, -1)});
    EXPECT_FALSE(At<PlayerSpeakView>(2));
    EXPECT_EQ(model.CurrentSpeakerId, GameModel::kNobody);
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});
    EXPECT_TRUE(At<PlayerSpeakView>(4));  // at once
}

TEST_F(SpeakingTurns, AfterAReconnectTheHeaderSaysWhoSpeaksAndCountsDown) {
    const auto counts = [&] {
        auto* timer = world.Find<HeaderTimerView>();
        return timer && timer->GetNode().Named("Content")->Active();
    };
    TellAgain(DayAnnouncementResponse{.Day = 1});
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    EXPECT_TRUE(counts());
    loop.Run(2);  // the title is typed
    EXPECT_TRUE(Shows("نوبت توست"));
    EXPECT_FALSE(Shows("صبح شد"));
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = Turn(3)});
    EXPECT_FALSE(counts());
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});
    EXPECT_TRUE(counts());
}

TEST_F(SpeakingTurns, AfterAReconnectAGrantedChallengeIsStillOne) {
    TellAgain(ChallengeAcceptResponse{.playerId = 3});
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    loop.Run(3);
    EXPECT_TRUE(Shows("چالش دارد"));
}

TEST_F(SpeakingTurns, WhoBidsMostFollowsTheDaysLastSpeaker) {
    Tell(SpecialChallengeAuctionOpenedResponse());
    Speak(4, 3);
    const auto bid = [&](int seat) {
        Tell(SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = seat});
        loop.Run(0.5);
    };
    bid(3);
    bid(2);
    EXPECT_TRUE(At<NextPlayerView>(3)) << "whose own turn it is";
    Speak(3, GameModel::kNobody);
    bid(4);
    EXPECT_TRUE(At<NextPlayerView>(4));
    bid(2);
    EXPECT_TRUE(At<NextPlayerView>(2));
    EXPECT_FALSE(At<NextPlayerView>(4));
}

TEST_F(SpeakingTurns, MorningIsNoTitleForWhatFollowsWhenToldAgain) {
    TellAgain(DayAnnouncementResponse{.Day = 2});
    loop.Run(3);
    EXPECT_TRUE(Shows("صبح شد"));
    TellAgain(LastMoveCardAnnouncement());
    loop.Run(3);
    EXPECT_FALSE(Shows("صبح شد"));
}

TEST_F(SpeakingTurns, ThoseWhoTakeNoPartOnlyListen) {
    struct {
        const char* who;
        std::function<void()> become;
    } rows[] = {{"eliminated", [&] { model.EliminatedPlayers = {0}; }},
                {"game master",
                 [&] {
                     model.EliminatedPlayers = {};
                     model.GameMasterId = 0;
                 }},
                {"spectator", [&] {
                     model.GameMasterId = GameModel::kNobody;
                     model.IsSpectator = true;
                 }}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        row.become();
        Tell(PlayerChallengeAvailabilityResponse{.IsChallengeAvailable = true});
        Speak(3);
        EXPECT_TRUE(At<PlayerSpeakView>(3));
        EXPECT_FALSE(Has("موافقم") || Has("چالش") || Has("پایان صحبت"));
    }
}

TEST_F(SpeakingTurns, ChallengesAreOfferedForOneTurn) {
    Tell(PlayerChallengeAvailabilityResponse{.IsChallengeAvailable = true});
    Speak(3);
    Picture("challenge");
    Tap("چالش");
    EXPECT_EQ(Sent<ChallengeDemandRequest>().size(), 1u);
    EXPECT_FALSE(Has("چالش"));
    loop.Run(1);
    Speak(4);
    EXPECT_TRUE(Has("موافقم"));
    EXPECT_FALSE(Has("چالش"));
}

}  // namespace
}  // namespace match
