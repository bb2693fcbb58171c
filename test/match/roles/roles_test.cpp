#include "match/core/link/server_clock.h"
#include "match/roles/abilities/mayor.h"
#include "match/roles/abilities/night_abilities.h"
#include "match/roles/popups/toast.h"
#include "match/roles/votes/inquiry.h"
#include "match/roles/votes/vote_results.h"
#include "match/roles/votes/voting_turn.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/seats/widgets/state_views.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct RolesTest : test::FlowTest {
    /// All that the one view of this class says; nothing if there is none.
    template <class V> std::string TextOf() {
        std::string text;
        if (V* view = world.Find<V>())
            for (auto* label : view->GetNode().template FindAll<engine::Label>(false))
                text += label->Text() + "|";
        return text;
    }
    void NightLasts(double seconds) {
        model.NightStart = Now();
        model.NightEnd = In(seconds);
    }
    bool Sounds() { return The<SFXViewManager>().Player().IsPlayingSound(SFXSoundLayers::SFXLayer); }
    /// Whom the requests of a class have named.
    template <class Request> std::function<std::vector<int>()> Targets() {
        return [this] {
            std::vector<int> targets;
            for (auto& request : Sent<Request>())
                targets.push_back(request.TargetId);
            return targets;
        };
    }
};
struct Votes : RolesTest {};
struct Abilities : RolesTest {};
struct Dialogs : RolesTest {};

bool Holds(const std::string& text, const std::string& part) { return text.find(part) != std::string::npos; }

TEST_F(Votes, AreOfferedOncePerTurnToWhoMayVote) {
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(2), .IsVoteAvailable = true}});
    Picture("vote_begins");
    Tell(VoteDefendantIndicatorResponse{.PreviousDefendants = {}, .LastDefendantId = 1});
    for (int voter : {4, 1, 7})
        Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = voter});
    loop.Run(1);
    EXPECT_TRUE(Holds(TextOf<TableNoticeView>(), "کاوه"));
    const auto sponsor = world.Find<MatchScreen>()->sponsor->rect.WorldBounds();
    EXPECT_FALSE(world.Find<TableNoticeView>()->GetNode().rect.WorldBounds().Overlaps(sponsor));
    Picture("vote");
    Tap("رأی");
    ASSERT_EQ(Sent<DefenseVoteDemandRequest>().size(), 1u);
    EXPECT_EQ(Sent<DefenseVoteDemandRequest>()[0].Candidate, 2);
    EXPECT_FALSE(Has("رأی"));
}

TEST_F(Votes, AreForNobodyWhoMayNot) {
    struct {
        const char* who;
        std::function<void()> become;
        bool available;
        int candidate;
    } rows[] = {{"not allowed", [] {}, false, 2},
                {"the candidate", [] {}, true, 0},
                {"eliminated", [&] { model.EliminatedPlayers = {0}; }, true, 2},
                {"game master",
                 [&] {
                     model.EliminatedPlayers = {};
                     model.GameMasterId = 0;
                 },
                 true, 2},
                {"spectator",
                 [&] {
                     model.GameMasterId = GameModel::kNobody;
                     model.IsSpectator = true;
                 },
                 true, 2}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        row.become();
        Tell(NormalEliminationVotePlayerTurnResponse{
            {.TurnDto = Turn(row.candidate), .IsVoteAvailable = row.available}});
        Settle();
        EXPECT_FALSE(Has("رأی"));
        EXPECT_EQ(Shows("قانعت نکرد؟"), model.TakesPart() && row.candidate != 0) << "who only watches isn't asked";
    }
}

TEST_F(Votes, OfATurnEndWithIt) {
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(2, 6), .IsVoteAvailable = true}});
    Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = 4});
    loop.Run(3);
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(3, 8), .IsVoteAvailable = true}});
    loop.Run(4);  // the time of the first would be over
    EXPECT_TRUE(Has("رأی"));
    EXPECT_FALSE(At<PlayerTimerView>(2));
    EXPECT_TRUE(At<PlayerTimerView>(3));
    Tell(VoteDemandResponse{.PreviousVoters = {0}, .LastVoterId = 5});  // this player's is counted
    EXPECT_FALSE(Has("رأی"));
    TellAgain(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(6, -1), .IsVoteAvailable = true}});
    EXPECT_TRUE(At<PlayerTimerView>(3));
    loop.Run(5);
    EXPECT_FALSE(At<PlayerTimerView>(3));
}

TEST_F(Abilities, AreOverWithTheNight) {
    NightLasts(10);
    Tell(UseInspectionAbilityResponse{{.AvailablePlayers = {1, 2}}});
    loop.Run(11);
    EXPECT_FALSE(Has("استعلام بگیر"));
    EXPECT_TRUE(Sent<DetectiveInspectionAbilityRequest>().empty());    // nobody was chosen
    Tell(UseInspectionAbilityResponse{{.AvailablePlayers = {1, 2}}});  // of the next night, whose time isn't told yet
    Settle();
    EXPECT_TRUE(Has("استعلام بگیر"));

    model.NightEnd = In(60);
    Tell(UseDoctorLecterVavuzPendingHealResponse{{.AvailableTargets = {1, 2}}});
    TapSeat(2);
    Tell(UseDoctorLecterPendingShotResponse{{.AvailableTargets = {4, 5}}});  // takes its place, and whom it has
    Settle();
    EXPECT_FALSE(Has("نجاتش بده"));
    EXPECT_FALSE(At<PlayerSelectionView>(2)->IsSelected());
    TapSeat(2);  // not offered any more
    TapSeat(4);
    TellAgain(NightToDayTransitionResponse());  // closes it unanswered
    Tell(NightToDayTransitionResponse());
    loop.Run(10);
    EXPECT_FALSE(Has("شلیک کن"));
    EXPECT_EQ(Targets<DoctorLecterHealAbilityRequest>()(), std::vector{2});
    EXPECT_TRUE(Sent<DoctorLecterShotAbilityRequest>().empty());
}

TEST_F(Abilities, ThatAreStillOpenAreOfferedAgainAfterARejoin) {
    NightLasts(60);
    TellAgain(UseHealAbilityResponse{{.AvailablePlayers = {1, 2}}});
    TapSeat(2);
    Tap("نجاتش بده");
    EXPECT_EQ(Targets<DoctorHealAbilityRequest>()(), std::vector{2});

    using Ballot = MidDayEliminationVotingResponse;
    for (const bool hasVoted : {false, true}) {
        TellAgain(Ballot{.StartTime = Now(), .EndTime = In(20), .Defendants = {2, 6}, .IsVoteAvailable = !hasVoted});
        Settle();
        EXPECT_EQ(Has("رأی می‌دهم"), !hasVoted);
    }
    for (const double seconds : {-1, 20}) {
        TellAgain(MidDayMayorDecisionMakingPendingResponse{
            .StartTime = Now(), .EndTime = In(seconds), .AvailableTargets = {2}});
        Settle();
        EXPECT_EQ(The<SeatQuestions>().IsAsking() || world.Find<GameplayPopupView>(), seconds > 0);
    }
}

TEST_F(Abilities, OfThePsychiatristLeaveASignUntilTheNextNight) {
    NightLasts(20);
    Tell(UsePsychiatristMuteAbilityResponse{{.AvailablePlayers = {1, 2}}});
    TapSeat(1);
    loop.Run(21);  // chosen, but not confirmed
    ASSERT_EQ(Sent<PsychiatristMuteRequest>().size(), 1u);
    EXPECT_EQ(Sent<PsychiatristMuteRequest>()[0].TargetId, 1);
    EXPECT_TRUE(At<PlayerSilenceView>(1));
    Tell(DayToNightTransitionResponse());
    EXPECT_FALSE(At<PlayerSilenceView>(1));
}

TEST_F(Abilities, TheDoctorHealsWhoeverIsChosen) {
    NightLasts(30);
    Tell(UseHealAbilityResponse{{.AvailablePlayers = {0, 1, 2, 3}}});
    Picture("doctor_asked");
    Tap("نجاتش بده");
    EXPECT_TRUE(Sent<DoctorHealAbilityRequest>().empty());  // nobody is chosen yet
    TapSeat(3);
    Picture("doctor_chose");
    Tap("نجاتش بده");
    ASSERT_EQ(Sent<DoctorHealAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<DoctorHealAbilityRequest>()[0].TargetId, 3);
    EXPECT_FALSE(At<PlayerSelectionView>(3)->IsSelected());
}

TEST_F(Abilities, WhoAnswersTheNarratorEarlyIsNotAskedAfterwards) {
    const auto asks = [] {
        return The<SFXViewManager>().Player().ClipOn(SFXSoundLayers::SFXLayer).ends_with("/AskDoctor");
    };
    for (const bool answers : {false, true}) {
        NightLasts(30);
        Tell(UseHealAbilityResponse{{.AvailablePlayers = {1, 3}}});
        if (answers) {
            TapSeat(3);
            Tap("نجاتش بده");
        }
        EXPECT_EQ(RunUntil(asks, 6), !answers);
    }
}

TEST_F(Abilities, TheGodfatherShootsOrGuesses) {
    NightLasts(60);
    Tell(UseGodFatherAbilityResponse{{.AvailablePlayers = {1, 2, 3}}});
    Picture("godfather");
    Tap("حس ششم");
    TapSeat(2);
    Tap("ادامه");
    Picture("guess_role");
    Tap("کارآگاه");
    ASSERT_EQ(Sent<SixthSenseAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<SixthSenseAbilityRequest>()[0].TargetId, 2);
    EXPECT_EQ(Sent<SixthSenseAbilityRequest>()[0].PlayerRole, RoleType::DetectiveRoleType);

    Tell(UseGodFatherAbilityResponse{{.AvailablePlayers = {1, 2, 3}}});
    Tap("شلیک");
    TapSeat(3);
    Tap("شلیک کن");
    ASSERT_EQ(Sent<GodFatherShotAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<GodFatherShotAbilityRequest>()[0].TargetId, 3);
}

TEST_F(Abilities, TheMayorCancelsTheVoteOrThrowsSomebodyOut) {
    MidDayMayorDecisionMakingPendingResponse decision{
        .StartTime = Now(), .EndTime = In(30), .AvailableTargets = {4, 5}};
    Tell(decision);
    Picture("mayor");
    Tap("لغو رأی‌گیری");
    EXPECT_EQ(Sent<MayorCancelVotingRequest>().size(), 1u);

    Tell(decision);
    Tap("بیرون کردن");
    TapSeat(5);
    loop.Run(31);  // whoever is chosen when the time is over is out, too
    ASSERT_EQ(Sent<MayorDirectEliminationRequest>().size(), 1u);
    EXPECT_EQ(Sent<MayorDirectEliminationRequest>()[0].TargetId, 5);
    EXPECT_FALSE(Has("بیرونش کن"));
}

TEST_F(Votes, AreWatchedBySpectatorsAlone) {
    const SpectatorNormalEliminationVotePlayerTurnResponse turn{{.TurnDto = Turn(3, 10), .IsVoteAvailable = true}};
    Tell(turn);
    EXPECT_FALSE(At<PlayerTimerView>(3));
    model.IsSpectator = true;
    Tell(turn);
    EXPECT_TRUE(At<PlayerTimerView>(3));
    TellAgain(VoteDemandResponse{.PreviousVoters = {1, 4}, .LastVoterId = 5});
    for (int voter : {1, 4, 5})
        EXPECT_TRUE(At<OtherVoteView>(voter)) << voter;
    Settle();
    EXPECT_FALSE(Has("رأی"));
}

TEST_F(Votes, WaitForTheMayorWhoEndsTheDefence) {
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});
    loop.Run(8);
    ASSERT_TRUE(Has("پایان صحبت"));
    Tell(MidDayMayorDecisionMakingAnnouncementResponse{.StartTime = Now(), .EndTime = In(10)});
    loop.Run(2);
    EXPECT_FALSE(Has("پایان صحبت"));
    EXPECT_TRUE(Shows("در انتظار شهردار"));
    Picture("mayor_waiting");
    Tell(MayorDirectlyEliminatedResponse{.Target = 4});
    loop.Run(2);
    Picture("mayor_used");
    EXPECT_FALSE(Shows("در انتظار شهردار"));
    EXPECT_TRUE(RunUntil([&] { return Shows("۵") && Shows("بیرون"); }));
    Picture("mayor_kicked");
    loop.Run(3);
    Picture("mayor_ruled");
    EXPECT_TRUE(Shows("شهردار حکم داد"));  // until the farewell
}

TEST_F(Votes, NobodyAsksTheMayorAfterTheDecision) {
    const auto line = [&] { return The<SFXViewManager>().Player().ClipOn(SFXSoundLayers::SFXLayer); };
    const MidDayMayorDecisionMakingAnnouncementResponse decision{.StartTime = Now(), .EndTime = In(10)};
    Tell(decision);
    EXPECT_EQ(line(), "narrator/fa/MayorWakeup");
    EXPECT_TRUE(RunUntil([&] { return line() == "narrator/fa/AskMayor"; }, 5));
    Tell(decision);
    loop.Run(1);
    Tell(MayorRefusedMakingDecisionResponse());
    EXPECT_FALSE(RunUntil([&] { return line() == "narrator/fa/AskMayor"; }, 5));
}

TEST_F(Votes, InTheMiddleOfTheDayAreOnAllDefendantsTogether) {
    Tell(VoteDefendantIndicatorResponse{.PreviousDefendants = {}, .LastDefendantId = 2});
    TellAgain(VoteDefendantIndicatorResponse{.PreviousDefendants = {2}, .LastDefendantId = 6});
    Tell(MidDayEliminationVotingResponse{.StartTime = Now(), .EndTime = In(20), .Defendants = {2, 6}});
    loop.Run(2);
    Picture("midday_vote");
    EXPECT_TRUE(Shows("رأی برای خروج"));
    TapSeat(6);
    Tap("رأی می‌دهم");
    ASSERT_EQ(Sent<MidDayEliminationVoteDemandRequest>().size(), 1u);
    EXPECT_EQ(Sent<MidDayEliminationVoteDemandRequest>()[0].Candidate, 6);

    Tell(MidDayEliminationVoteResultResponse{
        .PlayerVoteDtoCollection = {{.PlayerId = 2, .VoteCount = 3}, {.PlayerId = 6, .VoteCount = 5}}});
    ASSERT_TRUE(RunUntil([&] { return At<PlayerVotesCountView>(2); }));
    EXPECT_FALSE(At<ProsecutionHammerView>(2));
    loop.Run(2.7);
    EXPECT_FALSE(At<PlayerVotesCountView>(6));
    loop.Run(1);
    EXPECT_TRUE(Holds(TextOf<TableNoticeView>(), "بردیا|۷|۵|"));
    Picture("midday_result");
    EXPECT_TRUE(RunUntil([&] { return TextOf<HeaderTitleView>() == "۵ رأی برای بازیکن ۷|"; }, 3));
    loop.Run(3);
    EXPECT_EQ(TextOf<TableNoticeView>(), "");
    EXPECT_TRUE(At<PlayerVotesCountView>(6));

    // The header names the last one counted no longer than the count lasts.
    Tell(RandomExitAnnouncementResponse{.Participants = {2, 6}, .Victim = 2, .StartTime = Now(), .EndTime = In(20)});
    EXPECT_TRUE(RunUntil([&] { return TextOf<HeaderTitleView>() == "قرعهٔ مرگ|"; }, 3));
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 2});
    EXPECT_TRUE(RunUntil([&] { return TextOf<HeaderTitleView>() == "بازیکن ۳ بیرون می‌رود|"; }, 3));
}

TEST_F(Votes, InTheMiddleOfTheDayLeaveSomeWaiting) {
    struct {
        const char* who;
        std::function<void()> become;
        std::vector<int> defendants;
    } rows[] = {{"a defendant", [] {}, {0, 3, 4, 8}},
                {"eliminated", [&] { model.EliminatedPlayers = {0}; }, {3, 4}},
                {"spectator",
                 [&] {
                     model.EliminatedPlayers = {};
                     model.IsSpectator = true;
                 },
                 {3, 4}}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        row.become();
        Tell(MidDayEliminationVotingResponse{.StartTime = Now(), .EndTime = In(20), .Defendants = row.defendants});
        Picture("midday_waiting_" + std::to_string(row.defendants.size()));
        EXPECT_FALSE(Has("رأی می‌دهم"));
        EXPECT_TRUE(Holds(TextOf<TableNoticeView>(), "مریم"));
        The<UIStateCleaner>().CleanState<VotingTurnState>();
        Settle();
        EXPECT_EQ(TextOf<TableNoticeView>(), "");
    }
}

TEST_F(Votes, AreNotCountedIntoTheNight) {
    const MidDayEliminationVoteResultResponse result{
        .PlayerVoteDtoCollection = {{.PlayerId = 2, .VoteCount = 3}, {.PlayerId = 6, .VoteCount = 5}}};
    Tell(result);
    ASSERT_TRUE(RunUntil([&] { return At<PlayerVotesCountView>(2); }));
    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(30), .NightNumber = 1});
    loop.Run(10);
    EXPECT_FALSE(At<PlayerVotesCountView>(2));
    EXPECT_FALSE(At<PlayerVotesCountView>(6));

    TellAgain(result);  // all at once
    EXPECT_TRUE(At<PlayerVotesCountView>(2));
    EXPECT_TRUE(At<PlayerVotesCountView>(6));
}

TEST_F(Votes, OnSeatsThatDoNotExistShowNothing) {
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(42), .IsVoteAvailable = true}});
    Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = -1});
    Tell(VoteDefendantIndicatorResponse{.PreviousDefendants = {}, .LastDefendantId = 42});
    Tell(MidDayEliminationVoteResultResponse{.PlayerVoteDtoCollection = {{.PlayerId = 42, .VoteCount = 3}}});
    loop.Run(10);
    EXPECT_FALSE(Has("رأی"));
    EXPECT_EQ(model.Players.size(), kNames.size());
}

TEST_F(Votes, ToSendOutAreSentOnce) {
    Tell(NormalEliminationVotePlayerTurnResponse{{.TurnDto = Turn(8), .IsVoteAvailable = true}});
    Tap("رأی");
    EXPECT_TRUE(Sent<NormalEliminationVoteDemandRequest>().empty()) << "it was meant for the candidate before";
    loop.Run(1);
    Tap("رأی");
    EXPECT_FALSE(Has("رأی"));
    EXPECT_EQ(Sent<NormalEliminationVoteDemandRequest>().size(), 1u);
    TellAgain(VoteDemandResponse{.PreviousVoters = {0, 1, 2, 3, 4, 5, 6, 7}, .LastVoterId = 9});
    Picture("vote_all");
}

TEST_F(Abilities, SendWhoIsChosenByTheButtonOrAtTheEndOfTheNight) {
    const std::vector<int> offered{2, 3};
    struct {
        std::string name, button;
        std::function<void()> offer;
        std::function<std::vector<int>()> targets;
        bool sound, soundAtTheEnd;
    } rows[] = {
        {"doctor", "نجاتش بده", [&] { Tell(UseHealAbilityResponse{{.AvailablePlayers = offered}}); },
         Targets<DoctorHealAbilityRequest>(), true, true},
        {"psychiatrist", "ساکتش کن", [&] { Tell(UsePsychiatristMuteAbilityResponse{{.AvailablePlayers = offered}}); },
         Targets<PsychiatristMuteRequest>(), true, false},
        {"professional", "شلیک کن", [&] { Tell(UseProfessionalAbilityResponse{{.AvailablePlayers = offered}}); },
         Targets<ProfessionalShotAbilityRequest>(), true, false},
        {"detective", "استعلام بگیر", [&] { Tell(UseInspectionAbilityResponse{{.AvailablePlayers = offered}}); },
         Targets<DetectiveInspectionAbilityRequest>(), true, false},
        {"vavuz", "شلیک کن", [&] { Tell(UseNormalVavuzPendingShotResponse{{.AvailableTargets = offered}}); },
         Targets<NormalVavuzShotAbilityRequest>(), false, false},
        {"lecter_heal", "نجاتش بده",
         [&] { Tell(UseDoctorLecterVavuzPendingHealResponse{{.AvailableTargets = offered}}); },
         Targets<DoctorLecterHealAbilityRequest>(), true, true},
        {"lecter_shot", "شلیک کن", [&] { Tell(UseDoctorLecterPendingShotResponse{{.AvailableTargets = offered}}); },
         Targets<DoctorLecterShotAbilityRequest>(), false, false}};
    for (auto& row : rows)
        for (bool byButton : {true, false}) {
            SCOPED_TRACE(row.name + (byButton ? " by the button" : " at the end"));
            server->sent.clear();
            NightLasts(12);
            row.offer();
            TapSeat(byButton ? 2 : 3);
            loop.Run(7);  // the narrator has asked
            Picture(row.name);
            ASSERT_FALSE(Sounds());
            if (byButton)
                engine::Pointer::Tap(*world.Find<GameplayPopupView>()->GetNode().Look("Panel/Buttons/" + row.button));
            ASSERT_TRUE(RunUntil([&] { return !row.targets().empty(); }));
            EXPECT_EQ(Sounds(), byButton ? row.sound : row.soundAtTheEnd);
            loop.Run(4);
            EXPECT_EQ(row.targets(), std::vector{byButton ? 2 : 3});
            EXPECT_TRUE(Holds(TextOf<TableNoticeView>(), byButton ? "کاوه" : "مریم"));
        }
    Picture("ability_used");
}

TEST_F(Abilities, SendNothingWhenTheChoiceIsTakenBackOrDeclined) {
    NightLasts(30);
    Tell(UseProfessionalAbilityResponse{{.AvailablePlayers = {2, 3}}});
    TapSeat(2);
    EXPECT_TRUE(Holds(TextOf<GameplayPopupView>(), "کاوه"));
    TapSeat(2);
    EXPECT_FALSE(Holds(TextOf<GameplayPopupView>(), "کاوه"));
    Tap("شلیک کن");
    TapSeat(3);
    Tap("شلیک نمی‌کنم");
    loop.Run(30);
    EXPECT_TRUE(Sent<ProfessionalShotAbilityRequest>().empty());
    EXPECT_FALSE(At<PlayerSelectionView>(3)->IsSelected());
}

TEST_F(Abilities, TheDetectiveReadsTheAnswerToAQuestionOfTheLastMoment) {
    NightLasts(3);
    Tell(UseInspectionAbilityResponse{{.AvailablePlayers = {2, 3}}});
    TapSeat(3);
    loop.Run(3);
    Tell(InspectionResultResponse{.IsPositive = true});
    loop.Run(2);
    Picture("detective_yes");
    EXPECT_TRUE(Holds(TextOf<GameplayPopupView>(), "مریم"));
    EXPECT_TRUE(Shows("مثبت"));

    EnterMatch();  // after a cut connection
    TellAgain(StartMessage());
    TellAgain(InspectionResultResponse{.IsPositive = true});
    loop.Run(2);
    EXPECT_TRUE(Holds(TextOf<GameplayPopupView>(), "مریم"));
    Tap("فهمیدم");

    Tell(InspectionResultResponse{.IsPositive = false});
    EXPECT_TRUE(Shows("منفی"));
    Tell(NightToDayTransitionResponse());
    loop.Run(10);
    EXPECT_FALSE(Shows("منفی"));
}

TEST_F(Abilities, TheDiehardAsksOnlyByAYes) {
    for (std::string answer : {"امشب نه", "", "بله، اعلام شود"}) {
        EXPECT_TRUE(Sent<DieHardInquiryExecutionRequest>().empty());
        NightLasts(4);
        Tell(UseDieHardInquiryResponse());
        Picture("diehard");
        if (!answer.empty()) Tap(answer);
        loop.Run(5);
        EXPECT_EQ(TextOf<GameplayPopupView>(), "") << answer;
    }
    EXPECT_EQ(Sent<DieHardInquiryExecutionRequest>().size(), 1u);
}

TEST_F(Abilities, TheSixthSenseGuessesNothingWhenTheNightEnds) {
    for (bool atTheRoles : {false, true}) {
        NightLasts(8);
        Tell(UseGodFatherAbilityResponse{{.AvailablePlayers = {1, 2}}});
        Tap("حس ششم");
        TapSeat(2);
        if (atTheRoles) Tap("ادامه");
        EXPECT_EQ(Has("کارآگاه"), atTheRoles);
        loop.Run(8);
        EXPECT_FALSE(Has("ادامه") || Has("کارآگاه"));
    }
    EXPECT_TRUE(Sent<SixthSenseAbilityRequest>().empty());
}

TEST_F(Dialogs, CountDownAndTimeOutOnce) {
    int timeouts = 0;
    auto open = [&](DateTime start, DateTime end) -> GameplayPopupView& {
        return GameplayPopupBuilder{.Popup = GameplayPopupIdentifier::DiehardAbilityPopup,
                                    .StartTime = start,
                                    .EndTime = end,
                                    .TimeoutAction = {&model, [&] { ++timeouts; }}}
            .Open();
    };
    auto& early = open(Now(), In(75.4));
    EXPECT_TRUE(Shows("۱:۱۵"));
    loop.Run(10);
    EXPECT_TRUE(Shows("۱:۰۵"));
    early.ClosePopup();
    open({}, {});  // no time is set
    loop.Run(70);
    EXPECT_EQ(timeouts, 0);
    Tap("امشب نه");

    auto& late = open(In(-9), In(-1));  // over already
    loop.Run(4);
    EXPECT_EQ(timeouts, 0);
    late.ClosePopup();
    open(Now(), In(2));
    loop.Run(4);
    EXPECT_EQ(timeouts, 1);
    EXPECT_EQ(TextOf<GameplayPopupView>(), "");
}

TEST_F(Dialogs, ToastsComeFiveAtATime) {
    for (int i = 1; i <= 6; ++i)
        The<ToastViewManager>().Show("پیام " + std::to_string(i), 2);
    loop.Run(1);
    Picture("toasts");
    EXPECT_TRUE(Shows("پیام 5"));
    EXPECT_FALSE(Shows("پیام 6"));
    loop.Run(1.5);
    EXPECT_FALSE(Shows("پیام 5"));
    EXPECT_TRUE(Shows("پیام 6"));
    loop.Run(3);
    EXPECT_FALSE(Shows("پیام 6"));
}

TEST_F(Dialogs, ALongToastStaysOnTheScreen) {
    The<ToastViewManager>().Show(
        "گزارش تو به دست ما رسید و به‌زودی بررسی می‌شود؛ از این‌که به بهتر شدن بازی کمک می‌کنی سپاسگزاریم.",
        5);
    Picture("long_toast");
    EXPECT_LT(world.Find<ToastView>()->GetNode().rect.Size().x, 1080);
}

TEST_F(Dialogs, AnInquiryRevealsWhichRolesAreOutCitizensFirst) {
    using enum RoleType;
    LastInquiryData data{.RevealedRoles = {DoctorRoleType, NormalVavuzRoleType, None, CitizenRoleType},
                         .LastInquiryDayNumber = 3};
    auto& inquiry = The<InquiryViewManager>();
    inquiry.PresentInquiry(data);
    inquiry.PresentInquiryButton(data);
    inquiry.ShowInquiryPopup(data);
    loop.Run(1.65);
    EXPECT_TRUE(Shows("استعلام روز ۳") && Shows("دکتر") && Shows("شهروند ساده"));
    EXPECT_FALSE(Shows("واووز ساده"));
    Picture("inquiry");
    EXPECT_TRUE(Shows("واووز ساده"));
    Tap("Close");
    EXPECT_FALSE(Shows("دکتر"));
    Picture("inquiry_button");

    data = {.RevealedRoles = {MayorRoleType, DetectiveRoleType, PsychiatristRoleType, ProfessionalRoleType,
                              CitizenRoleType},
            .LastInquiryDayNumber = 5};
    inquiry.PresentInquiry(data);
    inquiry.PresentInquiryButton(data);
    engine::Pointer::Tap(world.Find<InquiryResultButtonView>()->GetNode());
    loop.Run(4);
    Picture("inquiry_second");
    EXPECT_TRUE(Shows("استعلام روز ۵") && Shows("شهردار") && Shows("هیچ‌کس"));
    EXPECT_FALSE(Shows("واووز ساده"));
}

}  // namespace
}  // namespace match
