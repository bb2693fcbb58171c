#include "match/flow/speaking/speaker_views.h"
#include "match/roles/ties/chaos.h"
#include "match/roles/ties/popup_lottery_of_death_view.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Chaos : test::FlowTest {
    Chaos() { TellAgain(NightEliminationResponse{.NewEliminatedPlayers = {1, 3, 4, 5, 7, 8, 9}}); }
    ChaosStartedAnnouncementResponse Started(std::vector<int> players, double seconds = 20) {
        return {.InChaosPlayers = players, .StartTime = Now(), .EndTime = In(seconds)};
    }
    ChaosHandshakingResponse Offer(double seconds = 10) {
        return {.CandidatePlayers = {2, 6}, .StartTime = Now(), .EndTime = In(seconds)};
    }
    bool Counts() {
        return world.Find<HeaderTimerView>() && world.Find<HeaderTimerView>()->GetNode().Named("Content")->Active();
    }
};

TEST_F(Chaos, AllSpeakUntilTheTimeIsOver) {
    foundation::SetData<foundation::PhotonVoiceActive>(true);
    for (bool takesPart : {true, false}) {
        Tell(Started({2, -1, 6, takesPart ? 0 : 42}));
        loop.Run(8, 0.1);
        EXPECT_TRUE(At<PlayerSpeakView>(2) && At<PlayerSpeakView>(6));
        EXPECT_EQ(bool(At<PlayerSpeakView>(0)), takesPart);
        EXPECT_EQ(Counts(), takesPart);
        auto* microphone = world.Find<MuteMicrophoneView>();
        ASSERT_TRUE(microphone);
        const engine::Node& button = *microphone->GetNode().Named("Content");
        EXPECT_EQ(button.Active(), takesPart);
        EXPECT_GT(button.rect.Size().x, 2 * microphone->GetNode().rect.Size().x) << "it has the footer to itself";
        if (takesPart) Picture("chaos_speaking");
        loop.Run(13, 0.1);
        EXPECT_EQ(The<VoiceControls>().HasClosedMicrophone(), takesPart) << "its button is gone";
        EXPECT_FALSE(At<PlayerSpeakView>(2) || At<PlayerSpeakView>(6) || At<PlayerSpeakView>(0));
    }
}

TEST_F(Chaos, IsReplayedOnlyWhileItLasts) {
    TellAgain(Started({0, 2, 6}, -1));
    TellAgain(Offer(-1));
    EXPECT_FALSE(At<PlayerSpeakView>(2) || world.Find<GameplayPopupView>());
    TellAgain(Started({0, 2, 6}));
    EXPECT_TRUE(At<PlayerSpeakView>(2) && Counts());
    TellAgain(Offer());
    EXPECT_FALSE(At<PlayerSpeakView>(2));
    EXPECT_TRUE(world.Find<GameplayPopupView>());
}

TEST_F(Chaos, SendsAtMostOnePickAWindow) {
    Tell(Offer());
    TapSeat(6);
    Picture("chaos_pick");
    Tap("دست می‌دهم");
    loop.Run(12, 0.1);
    Tell(Offer());
    TapSeat(2);
    loop.Run(12, 0.1);
    Tell(Offer());
    loop.Run(12, 0.1);
    const auto picks = Sent<ChaosHandshakingSelectionRequest>();
    ASSERT_EQ(picks.size(), 2u);
    EXPECT_EQ(picks[0].selectedPlayer, 6);
    EXPECT_EQ(picks[1].selectedPlayer, 2);

    model.IsSpectator = true;
    Tell(Offer());
    EXPECT_FALSE(world.Find<GameplayPopupView>());
}

TEST_F(Chaos, PicksStayAtTheSeatsUntilTheOutcome) {
    Tell(Started({0, 2, 6}));
    for (auto [voter, candidate] : {std::pair(0, 2), {2, 6}, {6, 0}})
        Tell(ChaosHandshakeSelectResponse{.VoterId = voter, .CandidateId = candidate});
    loop.Run(4);
    Picture("chaos_picks");
    EXPECT_EQ(At<ChaosHandshakingResultView>(2)->GetNode().FindBelow<engine::Label>()->Text(), "۷");
    EXPECT_TRUE(Shows(engine::Texts::Get("match_flow.middle.handshake.headline"))) << "also to who isn't asked";
    Tell(ChaosHandshakingResultResponse{.IsOver = false});
    EXPECT_FALSE(At<ChaosHandshakingResultView>(2));
    Tell(Started({0, 2, 6}));
    EXPECT_TRUE(
        RunUntil([&] { return Shows(GetText(PhaseAnnouncerAssetUniqueIdentifiers::ChaosShouldBeRepeated)); }, 4));
}

struct Lottery : test::FlowTest {
    RandomExitAnnouncementResponse Draw(std::vector<int> players, int victim, double seconds = 20) {
        return {.Participants = players, .Victim = victim, .StartTime = Now(), .EndTime = In(seconds)};
    }
    int InTheMiddle() {
        for (auto* portrait : world.FindAll<PlayerVisualContainerView>())
            if (std::abs(portrait->GetNode().rect.position.x) < 1) return portrait->Player();
        return GameModel::kNobody;
    }
    bool IsDrawn() { return Shows("قرعه به نام"); }
    bool IsOpen() { return world.Find<Popup_LotteryOfDeathView>(); }
};

TEST_F(Lottery, StopsAtTheVictimAndClosesWithItsWindow) {
    const std::pair<std::vector<int>, int> rows[] = {{{2, 6}, 2}, {{2, 6}, 6}, {{4, 4, 42, 5}, 5}, {{0, 3, 8}, 3}};
    for (auto& [players, victim] : rows) {
        Tell(Draw(players, victim));
        loop.Run(10, 0.05);
        Picture("lottery_running");
        EXPECT_FALSE(IsDrawn());
        ASSERT_TRUE(RunUntil([&] { return IsDrawn(); }, 8));
        Picture("lottery_drawn");
        EXPECT_EQ(InTheMiddle(), victim);
        EXPECT_TRUE(RunUntil([&] { return !IsOpen(); }, 4));
    }
}

TEST_F(Lottery, ARejoinPlaysOnlyWhatIsLeft) {
    auto lottery = Draw({2, 6}, 6, 40);
    loop.Run(28, 0.25);
    TellAgain(lottery);
    ASSERT_TRUE(RunUntil([&] { return IsDrawn(); }, 11));
    loop.Run(7);
    TellAgain(lottery);
    EXPECT_FALSE(IsOpen());
}

TEST_F(Lottery, ShowsItsVictimAtOnceWhenTheMatchGoesOn) {
    Tell(Draw({2, 6, 7}, 7));
    loop.Run(4);
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 7});
    loop.Run(1);
    EXPECT_EQ(InTheMiddle(), 7);
    loop.Run(2);
    EXPECT_FALSE(IsOpen());
}

TEST_F(Lottery, LogsAVictimWhoIsNotOnTheReel) {
    Tell(Draw({2, 6}, 9, 5));
    ASSERT_TRUE(RunUntil([&] { return IsDrawn(); }, 10));
    EXPECT_EQ(InTheMiddle(), 2);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

}  // namespace
}  // namespace match
