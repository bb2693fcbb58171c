#include "practice/match/referee.h"

#include <gtest/gtest.h>

#include "test/practice/match/role_seats.h"

using namespace practice;
using namespace match;

namespace {

const std::vector<int> kAll{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};

/// A match in which the seats do what the test says.
struct Played {
    std::vector<std::pair<int, Message>> told;
    std::size_t read = 0;
    std::map<int, std::vector<int>> hands;  // whom against, by the candidate
    std::map<int, int> votes;               // by the voter
    DateTime now{std::chrono::hours(1)};
    Referee referee;

    explicit Played(std::vector<std::string> cards = {}, std::uint64_t seed = 1, bool led = false)
        : referee({.blind_day = false, .cards = std::move(cards)}, Guid::New(), seed,
                  [this](int seat, const Message& m) { told.emplace_back(seat, m); }) {
        if (led) referee.AddMaster();
        referee.Begin(now, {kRoles.begin(), kRoles.end()});
    }
    template <class R> bool Ask(int seat, R request) {
        return referee.HandleRequest(seat, GeneralGameRequestModel<R>{{}, std::move(request)});
    }
    bool Shoot(int target) { return Ask(GodFather, GodFatherShotAbilityRequest{{.TargetId = target}}); }

    /// Goes on until the seat is told such a message.
    template <class T> T Next(int seat = Referee::kWatchers) {
        for (int steps = 0; steps < 5000; ++steps) {
            for (; read < told.size(); ++read) {
                auto [who, message] = told[read];
                if (auto* found = message.Body<T>(); found && who == seat) {
                    ++read;
                    return *found;
                }
                React(who, message);
            }
            if (referee.Over()) break;
            now = std::max(now, referee.Due());
            referee.Advance(now);
        }
        ADD_FAILURE() << "never told: " << WireTypeOf<T>().shortName;
        return {};
    }
    template <class T> int Count(int seat = Referee::kWatchers) const {
        return int(
            std::ranges::count_if(told, [&](auto& one) { return one.first == seat && one.second.template Body<T>(); }));
    }

private:
    void React(int seat, const Message& message) {
        if (auto* turn = message.Body<DefenseVotePlayerTurnResponse>();
            turn && Has(hands[turn->TurnDto.CurrentTurn], seat))
            EXPECT_EQ(Ask(seat, DefenseVoteDemandRequest{.Candidate = turn->TurnDto.CurrentTurn}),
                      turn->IsVoteAvailable);
        if (message.Body<MidDayEliminationVotingResponse>() && votes.contains(seat))
            Ask(seat, MidDayEliminationVoteDemandRequest{.Candidate = votes[seat]});
    }
};

}  // namespace

TEST(PracticeReferee, ALoneDefendantLeavesWhenHalfTheTableWantsItTwice) {
    for (int hands : {4, 5}) {
        Played match;
        match.hands[Citizen] = {0, 1, 2, 4, 5};
        match.hands[Doctor] = {0, 1, 2, 4};
        EXPECT_EQ(match.Next<VoteDefendantIndicatorResponse>().LastDefendantId, Citizen);
        EXPECT_EQ(match.Next<DefenseSpeakingTurnResponse>().TurnDto.CurrentTurn, Citizen);
        EXPECT_FALSE(match.Ask(Doctor, SkippingSpeakRequestModel()));
        EXPECT_TRUE(match.Ask(Citizen, SkippingSpeakRequestModel()));
        EXPECT_FALSE(match.Next<NormalEliminationVotePlayerTurnResponse>(Citizen).IsVoteAvailable);
        for (int i = 0; i < hands + 1; ++i)
            EXPECT_EQ(match.Ask(i, NormalEliminationVoteDemandRequest()), i != Citizen);
        EXPECT_FALSE(match.Ask(0, NormalEliminationVoteDemandRequest()));
        match.Next<DayToNightTransitionResponse>();
        EXPECT_EQ(match.Count<EliminatedPlayerAnnouncementResponse>(), hands == 5);
        EXPECT_EQ(match.Count<PlayerDeathResponse>(Citizen), hands == 5);
        EXPECT_EQ(match.Count<MidDayEliminationVoteAnnouncementResponse>(), 0);
    }
}

TEST(PracticeReferee, OfSeveralTheOneWithMostVotesLeavesAndTheLotDecidesAmongEquals) {
    struct Case {
        std::map<int, int> votes;
        std::vector<int> lot, counts;
        int out;
    };
    for (auto& c :
         {Case{{{0, Doctor}, {1, Citizen}, {2, Doctor}, {Doctor, Citizen}}, {}, {1, 2}, Doctor},
          Case{{{0, Doctor}, {1, Citizen}}, {Citizen, Doctor}, {1, 1}, kNobody}, Case{{}, {}, {0, 0}, kNobody}}) {
        Played match;
        match.hands = {{Citizen, kAll}, {Doctor, kAll}};
        match.votes = c.votes;
        auto result = match.Next<MidDayEliminationVoteResultResponse>().PlayerVoteDtoCollection;
        ASSERT_EQ(result.size(), 2u);
        EXPECT_EQ((std::vector{result[0].VoteCount, result[1].VoteCount}), c.counts);
        if (!c.lot.empty()) {
            auto lot = match.Next<RandomExitAnnouncementResponse>();
            EXPECT_EQ(lot.Participants, c.lot);
            EXPECT_EQ(match.Next<EliminatedPlayerAnnouncementResponse>().EliminatedPlayerId, lot.Victim);
        } else if (c.out != kNobody) {
            EXPECT_EQ(match.Next<EliminatedPlayerAnnouncementResponse>().EliminatedPlayerId, c.out);
        } else {
            match.Next<DayToNightTransitionResponse>();
            EXPECT_EQ(match.Count<EliminatedPlayerAnnouncementResponse>(), 0);
        }
    }
}

TEST(PracticeReferee, TheMayorEndsATrialOnceButNeverTheirOwn) {
    Played match;
    match.hands[Mayor] = kAll;
    match.Next<MidDayMayorDecisionMakingDeniedResponse>(Mayor);
    EXPECT_FALSE(match.Ask(Mayor, MayorCancelVotingRequest()));
    match.Next<MayorRefusedMakingDecisionResponse>();
    match.hands = {{GodFather, kAll}, {Citizen, kAll}};
    EXPECT_EQ(match.Next<MidDayMayorDecisionMakingPendingResponse>(Mayor).AvailableTargets,
              (std::vector{Citizen, GodFather}));
    EXPECT_FALSE(match.Ask(Mayor, MayorDirectEliminationRequest{{.TargetId = Lecter}}));
    EXPECT_FALSE(match.Ask(Doctor, MayorDirectEliminationRequest{{.TargetId = GodFather}}));
    EXPECT_TRUE(match.Ask(Mayor, MayorDirectEliminationRequest{{.TargetId = GodFather}}));
    EXPECT_EQ(match.Next<EliminatedPlayerAnnouncementResponse>().EliminatedPlayerId, GodFather);
    match.hands = {{Normal, kAll}};
    match.Next<NormalEliminationVotePlayerTurnResponse>(Doctor);
    EXPECT_EQ(match.Count<MidDayMayorDecisionMakingAnnouncementResponse>(), 2);
}

TEST(PracticeReferee, ANightAsksEachRoleAndTheMorningTells) {
    Played match;
    match.Next<UseHealAbilityResponse>(Doctor);
    EXPECT_TRUE(match.Ask(Doctor, DoctorHealAbilityRequest{{.TargetId = Doctor}}));
    EXPECT_FALSE(match.Ask(Doctor, DoctorHealAbilityRequest{{.TargetId = Citizen}}));
    match.Next<UseInspectionAbilityResponse>(Detective);
    for (int target : {Lecter, GodFather}) {
        EXPECT_TRUE(match.Ask(Detective, DetectiveInspectionAbilityRequest{{.TargetId = target}}));
        EXPECT_EQ(match.Next<InspectionResultResponse>(Detective).IsPositive, target == Lecter);
        if (target == GodFather) break;
        match.Next<UseInspectionAbilityResponse>(Detective);
    }
    match.Next<UseGodFatherAbilityResponse>(GodFather);
    EXPECT_FALSE(match.Shoot(Normal));
    EXPECT_TRUE(match.Shoot(Detective));
    EXPECT_EQ(match.Next<NightEliminationResponse>().NewEliminatedPlayers, std::vector{Detective});
    // The doctor has healed himself once, which is all he may; the shot goes on to the next vavuz.
    match.hands[GodFather] = kAll;
    match.Next<NormalEliminationVotePlayerTurnResponse>(0);
    for (int i = 1; i < kSeats; ++i)
        match.Ask(i, NormalEliminationVoteDemandRequest());
    EXPECT_FALSE(Has(match.Next<UseHealAbilityResponse>(Doctor).AvailablePlayers, Doctor));
    match.Next<UseDoctorLecterVavuzPendingHealResponse>(Lecter);
    EXPECT_EQ(match.Count<UseDoctorLecterPendingShotResponse>(Lecter), 0);
    EXPECT_TRUE(match.Ask(Lecter, DoctorLecterHealAbilityRequest{{.TargetId = Normal}}));
    match.Next<UseDoctorLecterPendingShotResponse>(Lecter);
    EXPECT_TRUE(match.Ask(Lecter, DoctorLecterShotAbilityRequest{{.TargetId = Mayor}}));
    EXPECT_TRUE(match.Ask(DieHard, DieHardInquiryExecutionRequest()));
    EXPECT_TRUE(match.Ask(Psychiatrist, PsychiatristMuteRequest{{.TargetId = Normal}}));
    auto report = match.Next<NightActionResultResponse>();
    EXPECT_EQ(report.LastInquiryData.RevealedRoles,
              (std::vector{RoleType::GodFatherRoleType, RoleType::DetectiveRoleType, RoleType::MayorRoleType}));
    EXPECT_EQ(report.PsychiatristMutedPlayer, Normal);
    std::set<int> spoke;
    for (int i = 0; i < 6; ++i)
        spoke.insert(match.Next<DayPlayerSpeakingResponse>().PlayerTurnDto.CurrentTurn);
    EXPECT_FALSE(spoke.contains(Normal));
}

TEST(PracticeReferee, ANightEndsEarlyOnlyWhenTheDieHardHasDecidedToo) {
    for (bool asks : {true, false}) {
        Played match;
        match.Next<UseGodFatherAbilityResponse>(GodFather);
        match.Shoot(Citizen);
        match.Next<UseDieHardInquiryResponse>(DieHard);
        const DateTime dusk = match.now;
        EXPECT_TRUE(match.Shoot(kNobody) && match.Ask(Lecter, DoctorLecterHealAbilityRequest{{.TargetId = Normal}}) &&
                    match.Ask(Doctor, DoctorHealAbilityRequest{{.TargetId = Mayor}}) &&
                    match.Ask(Detective, DetectiveInspectionAbilityRequest{{.TargetId = Mayor}}) &&
                    match.Ask(Psychiatrist, PsychiatristMuteRequest{{.TargetId = Mayor}}) &&
                    match.Ask(Professional, ProfessionalShotAbilityRequest{{.TargetId = kNobody}}));
        if (asks) EXPECT_TRUE(match.Ask(DieHard, DieHardInquiryExecutionRequest()));
        match.Next<NightToDayTransitionResponse>();
        EXPECT_EQ(match.now - dusk < std::chrono::seconds(25), asks);
    }
}

TEST(PracticeReferee, ASpeakerMayPointAtEachPlayerOnceASecondWhateverElseWasSent) {
    Played match;
    const int speaker = match.Next<DayPlayerSpeakingResponse>().PlayerTurnDto.CurrentTurn;
    EXPECT_TRUE(match.Ask(speaker, PlayerStickerRequest{.StickerId = "wink"}));
    EXPECT_TRUE(match.Ask(speaker, PlayerPingRequest{.ReceiverId = Mayor}));
    EXPECT_FALSE(match.Ask(speaker, PlayerPingRequest{.ReceiverId = Mayor}));
    EXPECT_TRUE(match.Ask(speaker, PlayerPingRequest{.ReceiverId = Doctor}));
    match.referee.Advance(match.now += std::chrono::seconds(1));
    EXPECT_TRUE(match.Ask(speaker, PlayerPingRequest{.ReceiverId = Mayor}));
    EXPECT_FALSE(match.Ask(speaker, PlayerStickerRequest{.StickerId = "wink"}));

    const int listener = speaker == Doctor ? Mayor : Doctor;
    EXPECT_TRUE(match.Ask(listener, PlayerLikeRequest()));
    EXPECT_TRUE(match.Ask(listener, PlayerStickerRequest{.StickerId = "wink"})) << "a pause for each kind";
}

TEST(PracticeReferee, LastMovesReachIntoTheNextNightAndDay) {
    auto out = [](Played& match, int seat) {
        match.hands = {{seat, kAll}};
        match.Next<NormalEliminationVotePlayerTurnResponse>(seat);
        for (int i = 0; i < kSeats; ++i)
            match.Ask(i, NormalEliminationVoteDemandRequest());
        match.hands.clear();
    };
    {
        Played match({"RedCarpetType"});
        out(match, Citizen);
        match.Next<RedCarpetSelectAPlayerResponse>(Citizen);
        EXPECT_FALSE(match.Ask(Doctor, RedCarpetUseRequest{{.TargetId = Lecter}}));
        EXPECT_TRUE(match.Ask(Citizen, RedCarpetUseRequest{{.TargetId = Lecter}}));
        EXPECT_EQ(match.Next<RedCarpetSelectionResponse>().PlayerId, Lecter);
        EXPECT_EQ(match.Next<VoteDefendantIndicatorResponse>().LastDefendantId, Lecter);
        EXPECT_EQ(match.Next<RemoveRedCarpetEffectResponse>().PlayerId, Lecter);
    }
    {
        Played match({"GreenPathType"});
        out(match, Citizen);
        match.Next<GreenPathSelectAPlayerResponse>(Citizen);
        match.Ask(Citizen, GreenPathUseRequest{{.TargetId = Doctor}});
        match.Next<DayAnnouncementResponse>();
        for (int i = 0; i < 8; ++i)
            EXPECT_NE(match.Next<SpectatorDefenseVotePlayerTurnResponse>().TurnDto.CurrentTurn, Doctor);
        EXPECT_EQ(match.Next<RemoveGreenPathEffectResponse>().PlayerId, Doctor);
    }
    {
        Played match({"FinalShotType"});
        out(match, Citizen);
        match.Next<UsePendingFinalShotResponse>(Citizen);
        match.Ask(Citizen, FinalShotAttemptRequest{{.TargetId = GodFather}});
        EXPECT_EQ(match.Next<NightEliminationResponse>().NewEliminatedPlayers, std::vector{GodFather});
    }
    {
        Played match({"VertigoType"});
        out(match, Citizen);
        match.Next<VertigoSelectAPlayerResponse>(Citizen);
        match.Ask(Citizen, VertigoUseRequest{{.TargetId = GodFather}});
        match.Next<UseGodFatherAbilityResponse>(GodFather);
        match.Shoot(Doctor);
        EXPECT_EQ(match.Next<NightActionResultResponse>().PlayersEliminatedByNightActions, std::vector<int>());
    }
    {
        Played match({"InsomniaType"});
        out(match, Citizen);
        EXPECT_EQ(match.Next<InsomniaAdvanceDayResponse>().Day, 2);
        EXPECT_EQ(match.Count<NightAnnouncementResponse>(), 0);
    }
    {
        Played match({"BeautifulMindType"});
        out(match, Citizen);
        match.Next<BeautifulMindUseAbilityResponse>(Citizen);
        match.Ask(Citizen, BeautifulMindUseAbilityRequest{{.TargetId = Lecter}, RoleType::DoctorRoleType});
        auto result = match.Next<BeautifulMindResultResponse>();
        EXPECT_FALSE(result.IsCorrect);
        EXPECT_EQ(result.Role, RoleType::DoctorRoleType);  // the guess; the truth stays hidden
    }
    for (auto card : {LastMoveCardType::VertigoType, LastMoveCardType::GreenPathType}) {
        Played match({"GreenPathType", "VertigoType"});
        EXPECT_FALSE(match.Ask(GodFather, TestLastMoveCardSelection{.CardType = LastMoveCardType::InsomniaType}));
        EXPECT_TRUE(match.Ask(GodFather, TestLastMoveCardSelection{.CardType = card}));
        out(match, Citizen);
        EXPECT_EQ(match.Next<LastMoveCardAnnouncement>().LastMoveCardType, card);
    }
    {
        Played match({"RedCarpetType"});
        out(match, Citizen);
        match.Next<NotUsedLastCardMoveResponse>();
        match.Next<NightAnnouncementResponse>();
    }
}

TEST(PracticeReferee, HandsAreCountedWhenTheAnnouncedTimeIsOver) {
    for (bool isPerson : {false, true}) {
        Played match;
        match.referee.SetPeople([=](int) { return isPerson; });
        const auto first = match.Next<SpectatorDefenseVotePlayerTurnResponse>().TurnDto;
        EXPECT_EQ(match.Next<SpectatorDefenseVotePlayerTurnResponse>().TurnDto.TurnStartTime, first.TurnEndTime);
        EXPECT_EQ(first.TurnEndTime - first.TurnStartTime, std::chrono::seconds(isPerson ? 5 : 3));
    }
}

TEST(PracticeReferee, TheLastThreeShakeHands) {
    struct Case {
        std::map<int, int> picks;
        WinnerSide winner;
        int rounds;
    };
    for (auto& c :
         {Case{{{GodFather, Mayor}, {Mayor, Professional}, {Professional, Mayor}}, WinnerSide::Citizen, 1},
          Case{{{GodFather, Mayor}, {Mayor, GodFather}, {Professional, Mayor}}, WinnerSide::Vavuz, 1},
          Case{{{GodFather, Mayor}, {Mayor, Professional}, {Professional, GodFather}}, WinnerSide::Vavuz, 3}}) {
        Played match;
        match.referee.SetWallets({.cups = [](int) { return 3; }});
        bool day = true;  // one leaves by day, the next by night
        for (int victim : {Lecter, Citizen, Normal, Detective, Psychiatrist, Doctor, DieHard}) {
            if (std::exchange(day, !day)) {
                match.hands = {{victim, kAll}};
                match.Next<NormalEliminationVotePlayerTurnResponse>(GodFather);
                for (int i = 0; i < kSeats; ++i)
                    match.Ask(i, NormalEliminationVoteDemandRequest());
                match.hands.clear();
            } else {
                match.Next<UseGodFatherAbilityResponse>(GodFather);
                match.Shoot(victim);
            }
        }
        for (int round = 0; round < c.rounds; ++round) {
            for (int seat : {GodFather, Mayor, Professional}) {
                match.Next<ChaosHandshakingResponse>(seat);
                EXPECT_TRUE(match.Ask(seat, ChaosHandshakingSelectionRequest{.selectedPlayer = c.picks.at(seat)}));
            }
            EXPECT_EQ(match.Next<ChaosHandshakingResultResponse>().IsOver, c.rounds == 1);
        }
        EXPECT_EQ(match.Next<SpectatorFinishGameResponse>().side, c.winner);
        const bool isVavuz = c.winner == WinnerSide::Vavuz;
        EXPECT_GT(match.referee.RewardOf(isVavuz ? GodFather : Mayor).cups, 0);
        EXPECT_EQ(match.referee.RewardOf(isVavuz ? Mayor : GodFather).cups, -3) << "nobody loses more than they have";
    }
}

TEST(PracticeReferee, OnlyTheGameMasterActsAndOnlyOnTheLivingDuringASpeech) {
    Played match({}, 1, true);
    EXPECT_EQ(match.Next<GameMasterPlayerRoleBinding>(kMaster).PlayerRoles.at(Mayor), RoleType::MayorRoleType);
    EXPECT_FALSE(match.Ask(kMaster, GameMasterPrivateWarningRequest{{.Target = Doctor}}));
    EXPECT_EQ(match.Next<GameMasterActionPermissionGrantedResponse>(kMaster).DefaultSelectedTarget, 0);
    EXPECT_FALSE(match.Ask(Doctor, GameMasterInstantEliminationRequest{{.Target = GodFather}}));
    for (int nobody : {-1, kMaster, 99})
        EXPECT_FALSE(match.Ask(kMaster, GameMasterInstantEliminationRequest{{.Target = nobody}}));
    EXPECT_EQ(match.Count<GameMasterActionRejectedResponse>(kMaster), 4);

    EXPECT_TRUE(match.Ask(kMaster, GameMasterPrivateWarningRequest{{.Target = Doctor}}));
    EXPECT_TRUE(match.Ask(kMaster, GameMasterSkipTurnRequest()));
    match.Next<GameMasterPrivateSkippedTurnResponse>(0);
    for (int seat = Referee::kWatchers; seat < kSeats; ++seat) {
        EXPECT_EQ(match.Count<GameMasterPrivateWarningResponse>(seat), seat == Doctor);
        EXPECT_EQ(match.Count<GameMasterPlayerRoleBinding>(seat), 0);
    }
}

TEST(PracticeReferee, TheGameMasterPutsOutTwoAndAnInterruptedSpeakerGoesOn) {
    Played match({}, 1, true);
    match.Next<GameMasterActionPermissionGrantedResponse>(kMaster);
    EXPECT_TRUE(match.Ask(kMaster, GameMasterNightEliminationRequest{{.Target = Mayor}}));
    EXPECT_TRUE(match.Ask(kMaster, GameMasterInstantEliminationRequest{{.Target = Lecter}}));
    EXPECT_EQ(match.Next<GameMasterInstantEliminationResponse>().Target, Lecter);
    EXPECT_EQ(match.Next<DayPlayerSpeakingResponse>().PlayerTurnDto.CurrentTurn, GodFather);
    match.Ask(kMaster, GameMasterInstantEliminationRequest{{.Target = Normal}});
    EXPECT_EQ(match.Next<GameMasterUsedUpEliminationAbilityResponse>(kMaster).MaximumUsage, 2);
    EXPECT_EQ(match.Next<DayPlayerSpeakingResponse>().PlayerTurnDto.CurrentTurn, Normal);

    match.Next<NightAnnouncementResponse>();
    EXPECT_TRUE(match.referee.AllSeats()[Mayor].lives);
    const auto morning = match.Next<GameMasterNightEliminationResponse>();
    EXPECT_EQ(morning.Targets, std::vector{Mayor});
    EXPECT_EQ(morning.DeadPlayerIds, std::vector{Lecter});
    match.Next<GameMasterPrivateEliminationResponse>(Mayor);
}

TEST(PracticeReferee, AVoteIsTakenForOneDayAndAReservedSpeechFollowsTheSpeaker) {
    Played match({}, 1, true);
    match.hands[GodFather] = {Doctor};
    match.Next<GameMasterActionPermissionGrantedResponse>(kMaster);
    EXPECT_TRUE(match.Ask(kMaster, GameMasterRevokeVotePermissionRequest{{.Target = Doctor}}));
    EXPECT_FALSE(match.Ask(kMaster, GameMasterRevokeVotePermissionRequest{{.Target = Doctor}}));
    for (int i = 0; i < 5; ++i) {  // what is given back isn't used up
        match.Ask(kMaster, GameMasterReserveChallengeSpeakingRequest());
        EXPECT_TRUE(match.Ask(kMaster, GameMasterRevokeChallengeSpeakingRequest()));
    }
    match.Ask(kMaster, GameMasterReserveChallengeSpeakingRequest());
    EXPECT_EQ(match.Next<GameMasterChallengeSpeakingResponse>().PlayerTurnDto.NextTurn, Lecter);
    match.Next<NightAnnouncementResponse>();
    EXPECT_EQ(match.Count<VoteDemandResponse>(), 0);
    EXPECT_EQ(match.Next<VoteDemandResponse>().LastVoterId, Doctor);
}

TEST(PracticeReferee, NeitherTheGameMasterNorAPlayerWithoutAVoteIsHandedTheSecretBallot) {
    Played match({}, 1, true);
    match.hands[Citizen] = match.hands[Doctor] = {GodFather, Lecter, Normal, Detective, Professional};
    match.Next<GameMasterActionPermissionGrantedResponse>(kMaster);
    match.Ask(kMaster, GameMasterRevokeVotePermissionRequest{{.Target = Mayor}});
    match.Next<MidDayEliminationVoteResultResponse>();
    for (int seat = Referee::kWatchers; seat <= kMaster; ++seat)
        EXPECT_EQ(match.Count<MidDayEliminationVotingResponse>(seat), seat != kMaster && seat != Mayor) << seat;
}

TEST(PracticeReferee, EachPlayersLastRatingOfTheGameMasterCounts) {
    using enum GameMasterScoreType;
    Played match({}, 1, true);
    match.Next<GameMasterScoreAvailabilityResponse>(Doctor);
    const int unrated = match.referee.MasterReward().coin;
    EXPECT_FALSE(match.Ask(kMaster, GameMasterScoreRequest{.Score = Satisfied}));
    EXPECT_FALSE(match.Ask(Doctor, GameMasterScoreRequest{.Score = GameMasterScoreType(50)}));
    for (auto [seat, score] : {std::pair(Doctor, Satisfied), {Doctor, Disqualified}, {Mayor, Indifferent}})
        EXPECT_TRUE(match.Ask(seat, GameMasterScoreRequest{.Score = score}));
    EXPECT_EQ(match.referee.MasterScore(), -1);
    EXPECT_LT(match.referee.MasterReward().coin, unrated);
}
