/*
 * Plays a table led by a game master from both sides: as the one who leads and acts on seats, and
 * as a player who is told what the master did. A test seats everyone with Start, or with Lead when
 * the master's controls must already be usable, then feeds messages through Tell as news or
 * through TellAgain as a repetition of what has happened. It taps through the screen and compares
 * what is shown, the GameModel and the recorded requests. GiveFloor empties that record, so counts
 * of requests begin at the last floor given.
 */
#include "engine/app/script.h"
#include "match/core/views/game_result_view.h"
#include "match/core/views/message_dialog_view.h"
#include "match/live/master/game_master_controls.h"
#include "match/live/master/rate_god_button_presenter.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "match/seats/widgets/identity_views.h"
#include "match/transport/contract/votes.h"
#include "match/transport/link/events.h"
#include "practice/match/rules.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"

namespace match {
namespace {

using engine::Json;
using practice::kMaster;
using test::RunFor;

struct LedMatch : test::MatchTest {
    // Seats us as mySeat: kMaster makes us the leader, a seat number makes us one of the players.
    // The rest of the table is the same in both cases.
    void Start(int mySeat) {
        const auto plain = StartMessage();
        GameMasterModeStartGameSuccessResponseModel start{.playerLogicalId = mySeat,
                                                          .allPlayerLogicalIds = plain.allPlayerLogicalIds,
                                                          .gameMasterLogicalId = kMaster,
                                                          .profiles = plain.profiles};
        // The plain start message knows only the players, so the master has to be added to both
        // lists, as an id and as a profile.
        start.allPlayerLogicalIds.push_back(kMaster);
        // The report test expects this sId, 110, as the reported one.
        start.profiles.push_back({.playerId = kMaster, .name = "بهرام", .avatarId = "14", .sId = 110});
        TellAgain(start);
        Settle();
    }
    static GameMasterPlayerRoleBinding Roles() {
        GameMasterPlayerRoleBinding binding;
        // The key is the size of the map before the insertion, so seats run from 0 in the order of
        // kRoles. Later texts count on it: seat 0 is the godfather and seat 4 the detective.
        for (RoleType role : practice::kRoles)
            binding.PlayerRoles.emplace(int(binding.PlayerRoles.size()), role);
        return binding;
    }
    /// We lead, and may act while this player speaks.
    void Lead(int speaker) {
        // The order matters: the table must stand before it gets roles, and the roles must be
        // known before a dialog can name one. They are told again and not live, because live they
        // would turn up one by one.
        Start(kMaster);
        TellAgain(Roles());
        GiveFloor(speaker);
    }
    // Starts a turn and then grants the right to act, with the speaker as the default target. So
    // after GiveFloor(5) the controls aim at seat 5 without a tap on it.
    void GiveFloor(int speaker) {
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(speaker)});
        Tell(GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = speaker});
        Settle();
        // Whatever was sent on the way here is dropped, so that a test counts only what its own
        // taps cause.
        server->sent.clear();
    }
    // Plays a single script step at time 0 and lets the screen settle. It takes a whole step, so
    // it also serves for paths and drags.
    void Touch(const std::string& step) {
        Result(engine::PlayScript({{0, step}}));
        Settle();
    }
    // Seats count from 0 in messages but from 1 in the node names: seat 4 is tapped at Seat5.
    void TapSeat(int seat) { Touch(fmt::format("tap Seat{}/PlayerInfoParentView/AvatarIconView/Button", seat + 1)); }
    // A drag by 0 and 0 keeps the finger in place, which makes it a long press of the given
    // length.
    void Hold(double seconds) { Touch("drag SpeechAbilityView 0 0 " + std::to_string(seconds)); }
    // Tells whether the first button below the view can be pressed. The view has to be there,
    // since the result of Find is used unchecked.
    template <class View> bool IsOn() {
        return world.Find<View>()->GetNode().template FindBelow<engine::Button>()->interactable;
    }
    bool HasDialog() { return world.Find<MessageDialogView>() != nullptr; }
    // Needs a match that has been entered. The reference belongs to that match, so fetch it anew
    // after EnterMatch.
    GameModel& Model() { return *MatchObjects::TryFind<GameModel>(); }
};

TEST_F(LedMatch, RolesTurnUpOneByOneAndTheFirstOnesStay) {
    Start(kMaster);
    // Told live, the roles begin with a single card; within 15 seconds all ten lie open.
    Tell(Roles());
    EXPECT_EQ(world.FindAll<RevealedRoleView>().size(), 1u);
    RunFor(15);
    EXPECT_EQ(world.FindAll<RevealedRoleView>().size(), 10u);
    EXPECT_TRUE(Shows("پدرخوانده"));
    // This second binding gives seat 0 another role and names a seat 77 that nobody has. The model
    // must keep the first binding whole, not merge the two.
    TellAgain(GameMasterPlayerRoleBinding{.PlayerRoles = {{0, RoleType::MayorRoleType}, {77, RoleType::None}}});
    EXPECT_EQ(Model().PlayersRoles, Roles().PlayerRoles);
}

TEST_F(LedMatch, EachAbilityAsksFirstAndSendsItsRequestOnlyWhenConfirmed) {
    Lead(4);
    // The first argument only carries the request type; taps are the controls that lead to its
    // dialog.
    auto check = [&]<class R>(R, std::vector<std::string> taps) {
        SCOPED_TRACE(WireTypeOf<R>().shortName);
        // Refuses first and agrees second. The check at the head of the second round thus proves
        // that neither the menus nor the refusal sent anything, and one request remains after both
        // rounds.
        for (auto answer : {"نه", "باشه"}) {
            EXPECT_TRUE(Sent<R>().empty());
            for (auto& control : taps)
                Tap(control);
            EXPECT_TRUE(Shows("بازیکن ۵ (کارآگاه)"));
            Tap(answer);
        }
        ASSERT_EQ(Sent<R>().size(), 1u);
        EXPECT_TRUE(server->sent.back().untyped);
        EXPECT_EQ(Sent<R>()[0].requesterId, kMaster);
        // Requests without a Target skip this check at compile time. The others must aim at seat
        // 4, which came from the grant in Lead and was never tapped.
        if constexpr (requires { R::Target; }) EXPECT_EQ(Sent<R>()[0].Target, 4);
    };
    check(GameMasterPrivateWarningRequest(), {"اخطار", "پنهانی"});
    check(GameMasterPublicWarningRequest(), {"اخطار", "جلوی همه"});
    check(GameMasterSkipTurnRequest(), {"رد نوبت"});
    check(GameMasterRevokeVotePermissionRequest(), {"منع رأی"});
    check(GameMasterInstantEliminationRequest(), {"اخراج", "همین حالا"});
    check(GameMasterNightEliminationRequest(), {"اخراج", "صبح فردا"});
}

TEST_F(LedMatch, WhoActsIntoABreakingConnectionIsToldAtTheTableThatComesBack) {
    const std::string told = "ببین انجام شده یا نه";
    // Loses the connection, enters the same match again and leads it as before, with seat 4
    // speaking.
    const auto comeBackAfterALoss = [&] {
        foundation::Raise(GameServerSocketDisconnected(DisconnectedReason::ConnectionLost));
        EnterMatch();
        Lead(4);
    };
    Lead(4);
    // A loss with no action under way must not bring up the note.
    comeBackAfterALoss();
    EXPECT_FALSE(Shows(told));
    // Sends an instant elimination that gets no answer before the connection breaks, so the master
    // can't know whether it was carried out.
    for (auto step : {"اخراج", "همین حالا", "باشه"})
        Tap(step);
    comeBackAfterALoss();
    EXPECT_TRUE(Shows(told));
    Picture("master_unclear_action");
    // Once the note is confirmed it is used up: the next loss comes back without it.
    Tap("باشه");
    comeBackAfterALoss();
    EXPECT_FALSE(Shows(told));

    for (auto step : {"اخراج", "همین حالا", "باشه"})
        Tap(step);
    foundation::Raise(GameServerSocketDisconnected(DisconnectedReason::ConnectionLost));
    // Another unanswered action, but the match id changes before the return. The note belongs to
    // the match in which the action was sent and must not show up in the next one.
    foundation::SetData<foundation::RiziMatchId>(Guid::New().Text());
    EnterMatch();
    EXPECT_FALSE(Shows(told)) << "another match";
}

TEST_F(LedMatch, ThePanelFollowsTheChosenSeatAndSkipsOnlyTheSpeaker) {
    Lead(4);
    EXPECT_TRUE(IsOn<SkipAbilityView>());
    // Seat 0 becomes the target, and as seat 4 is speaking, the skip control goes off. The tap on
    // the master's own seat must change nothing, which the dialog shows below by still naming
    // player 1.
    TapSeat(0);
    TapSeat(kMaster);
    EXPECT_FALSE(IsOn<SkipAbilityView>());
    Tap("منع رأی");
    EXPECT_TRUE(Shows("بازیکن ۱ (پدرخوانده)"));
    Tap("نه");

    GiveFloor(5);
    // Opens the question about skipping seat 5 and leaves it unanswered while the floor passes to
    // seat 6.
    Tap("رد نوبت");
    ASSERT_TRUE(HasDialog());
    GiveFloor(6);
    EXPECT_FALSE(HasDialog()) << "it would skip somebody else";
}

TEST_F(LedMatch, OnlyTheChosenSeatShowsItsClan) {
    Start(kMaster);
    auto& seats = *MatchObjects::TryFind<PlayerInfoVornViewFactory>();
    // Lists those of seats 3 to 5 whose tag is active, so one comparison covers both the tag that
    // should show and those that shouldn't.
    auto clansShown = [&] {
        std::vector<int> shown;
        for (int seat : {3, 4, 5})
            if (seats.GetOrCreateView<PlayerTagView>(seat).GetNode().ActiveSelf()) shown.push_back(seat);
        return shown;
    };
    // While the roles are unknown every one of these tags is on. The roles turn them all off, and
    // from then on just the target has one: first the speaker by default, then the tapped seat.
    EXPECT_EQ(clansShown(), (std::vector{3, 4, 5}));
    TellAgain(Roles());
    EXPECT_EQ(clansShown(), std::vector<int>());
    GiveFloor(3);
    EXPECT_EQ(clansShown(), std::vector{3});
    TapSeat(4);
    EXPECT_EQ(clansShown(), std::vector{4});
}

TEST_F(LedMatch, RevokedControlsStayOffUntilTheNextGrant) {
    Lead(4);
    // Opens the submenu of the elimination control, so that the revocation has something to close.
    Tap("اخراج");
    Tell(GameMasterActionsPermissionRevokeResponse());
    // Choosing a seat must not switch the controls on again; that takes a new grant.
    TapSeat(2);
    EXPECT_FALSE(IsOn<KickAbilityView>() || IsOn<SkipAbilityView>() || IsOn<RevokeVoteAbilityView>() ||
                 IsOn<WarningAbilityView>());
    EXPECT_FALSE(Shows("همین حالا"));
    Picture("master_revoked");
    GiveFloor(5);
    EXPECT_TRUE(IsOn<KickAbilityView>() && IsOn<SkipAbilityView>() && IsOn<RevokeVoteAbilityView>() &&
                IsOn<WarningAbilityView>());
}

TEST_F(LedMatch, ASpeechIsReservedAndGivenBackByALongPress) {
    Lead(4);
    // Half a second is too short: it brings up the hint to keep holding and sends nothing.
    Hold(0.5);
    EXPECT_TRUE(Shows("نگه دار"));
    EXPECT_TRUE(Sent<GameMasterReserveChallengeSpeakingRequest>().empty());
    // Gives the hint time to vanish; otherwise the check after the long press could find the old
    // one.
    RunFor(3);
    Hold(1.3);
    EXPECT_FALSE(Shows("نگه دار"));
    EXPECT_EQ(Sent<GameMasterReserveChallengeSpeakingRequest>().size(), 1u);

    // The control changes its meaning with the server's answer, not with the press. After this
    // message the same long press gives the speech back instead of reserving it.
    Tell(GameMasterReservedChallengeSpeakingResponse());
    Hold(1.3);
    EXPECT_EQ(Sent<GameMasterRevokeChallengeSpeakingRequest>().size(), 1u);
    Tell(GameMasterRevokedChallengeSpeakingResponse());
    EXPECT_TRUE(Shows("نوبت من"));
    Tell(GameMasterReservedChallengeSpeakingResponse());
    // A new floor ends the reservation on screen: the control offers a turn again although no
    // revocation was told.
    GiveFloor(5);
    EXPECT_TRUE(Shows("نوبت من"));
}

TEST_F(LedMatch, TheOwnSpeechHasItsPanelWhichASeatDoesNotTakeAway) {
    Lead(4);
    Tell(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = Turn(kMaster)});
    RunFor(6);
    // During the master's own speech a chosen seat must not bring back the controls for acting on
    // others, so the skip control stays away.
    TapSeat(2);
    EXPECT_FALSE(Shows("رد نوبت"));
    Tap("MuteButton");
    EXPECT_TRUE(Shows("صدا بسته"));
    Tap("پایان صحبت");
    // The master ends the own speech with the request for skipping a speech, under the master's
    // id.
    ASSERT_EQ(Sent<SkippingSpeakRequestModel>().size(), 1u);
    EXPECT_EQ(Sent<SkippingSpeakRequestModel>()[0].requesterId, kMaster);

    // A second speech starts with the sound on, even though the first one ended muted.
    Tell(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = Turn(kMaster)});
    EXPECT_FALSE(Shows("صدا بسته"));
    // The next phase takes the speech panel away without a tap.
    Tell(DefenseVotingAnnouncementResponse());
    Settle();
    EXPECT_FALSE(Shows("پایان صحبت"));
}

TEST_F(LedMatch, MessagesAreShownLiveAndMostCloseWithTheNextTurn) {
    Start(0);
    // stays says whether the dialog outlives the next turn and waits for a tap.
    auto check = [&](auto message, const std::string& text, bool stays) {
        SCOPED_TRACE(text);
        // Told again, the message is old news and opens nothing; the same message told live does.
        TellAgain(message);
        EXPECT_FALSE(HasDialog());
        Tell(message);
        Settle();
        EXPECT_TRUE(Shows(text));
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
        Settle();
        EXPECT_EQ(HasDialog(), stays);
        // A dialog that stays has to be closed here, or the next check would find it where it
        // expects none.
        if (stays) Tap("باشه");
    };
    // The numbers in the texts come from the message: a MaximumUsage of 2 reads as 2, while a
    // Target counts from 0, so 0 reads as player 1 and 6 as player 7.
    check(GameMasterUsedUpEliminationAbilityResponse{{.MaximumUsage = 2}}, "فقط ۲ نفر", true);
    check(GameMasterActionRejectedResponse(), "الان نمی‌شود", true);
    check(GameMasterUsedUpChallengeAbilityResponse{{.MaximumUsage = 3}}, "۳ بار می‌توانی نوبت", false);
    check(GameMasterUsedUpRevokeVotePermissionAbilityResponse{{.MaximumUsage = 4}},
          "۴ بار می‌توانی حق رأی", false);
    check(GameMasterPrivateWarningResponse(), "به تو اخطار داد", false);
    check(GameMasterPublicWarningResponse{{.Target = 0}}, "به بازیکن ۱ اخطار داد", false);
    check(GameMasterPrivateRevokedVotePermissionResponse(), "حق رأی تو را", false);
    check(GameMasterPublicRevokedVotePermissionResponse{{.Target = 6}}, "حق رأی بازیکن ۷", false);
    check(GameMasterPrivateSkippedTurnResponse(), "نوبت صحبتت را", false);
    check(GameMasterPrivateEliminationResponse(), "اخراج شدی", false);
}

TEST_F(LedMatch, PlayersAreAskedAboutAnInstantEliminationAndAnUnfairOneIsReported) {
    using foundation::ServiceLocator;
    test::AddMainServer();
    test::FakeHttp http;
    http.On("GET", "/api/reason/?t=player", Json::Array({Json{{"index", 1}, {"name", kRoleClaimReason}}}));
    // The first request for the master's reasons fails with a 500; later ones get the list below.
    http.Once("GET", "/api/reason/?t=god", Json::Object(), 500);
    http.On("GET", "/api/reason/?t=god", Json::Array({Json{{"id", 3}, {"index", 11}, {"name", kUnfairReason}}}));
    http.On("POST", "/api/report/", Json::Object());
    ServiceLocator::Register(engine::Make<InGameReportOptionsGetterRequesterImplementation>());
    ServiceLocator::Register(engine::Make<InGameReportSubmitRequestImplementation>());
    Start(0);
    // For the first report the reasons are loaded only at the second attempt.
    for (auto [target, answer, reports] : {std::tuple(3, "باشه", 0u), {4, "نه", 1u}, {5, "نه", 2u}}) {
        // Agreeing about seat 3 reports nothing, while refusing about seats 4 and 5 each adds one
        // report. The expected count is the running total: 0, 1, 2.
        Tell(GameMasterInstantEliminationResponse{.Target = target});
        EXPECT_FALSE(Model().IsAlive(target));
        ASSERT_TRUE(RunUntil([&] { return HasDialog(); }));
        Picture("master_survey");
        Tap(answer);
        // After the answer comes the rating of the master, so each round sends a score whether or
        // not it reports.
        Tap("BadButton");
        EXPECT_TRUE(RunUntil([&] { return http.Count("POST", "/api/report/") == reports; }, 3));
    }
    EXPECT_EQ(Sent<GameMasterScoreRequest>().size(), 3u);
    // The report names the master by the sId from Start, and the reason by its index 11, not by
    // its id 3.
    EXPECT_EQ(
        http.Last("POST", "/api/report/").Body(),
        (Json{{"description", ""}, {"reported", 110}, {"match_uuid", id.Text()}, {"reason", Json::Array({Json(11)})}}));
}

TEST_F(LedMatch, TheGameMasterIsNotAskedAndNeitherIsWhoComesBack) {
    Start(kMaster);
    // Told live, so a player would be asked here; the one who leads is not.
    Tell(GameMasterInstantEliminationResponse{.Target = 3});
    RunFor(15);
    EXPECT_FALSE(HasDialog());

    EnterMatch();
    Start(0);
    // Both the earlier dead and the new targets must reach the model: 1, 5 and 7 from this
    // message, 2 and 9 from the next. The players are silently marked as out, without announcement
    // or question.
    TellAgain(GameMasterInstantEliminationResponse{.DeadPlayerIds = {1, 5}, .Target = 7});
    TellAgain(GameMasterNightEliminationResponse{.DeadPlayerIds = {2}, .Targets = {9}});
    Settle();
    EXPECT_FALSE(Shows("بیرون کرد"));
    EXPECT_FALSE(Shows("اخراج به دست گرداننده"));
    RunFor(15);
    EXPECT_FALSE(HasDialog());
    EXPECT_EQ(Model().EliminatedPlayers, (std::set{1, 2, 5, 7, 9}));
}

TEST_F(LedMatch, TheRateButtonSendsEachVerdictAndRestsAfterATap) {
    using enum GameMasterScoreType;
    Start(2);
    Tell(GameMasterScoreAvailabilityResponse{.IsAvailable = false});
    EXPECT_FALSE(world.Find<RateGodButtonView>(true));
    TellAgain(GameMasterScoreAvailabilityResponse{.IsAvailable = true});
    // Four ways out of the popup, but closing it gives no verdict, so just three scores are
    // expected at the end, in the order of the buttons.
    for (auto button : {"GoodButton", "NoVoteButton", "RateGodPopupView/Panel/Close", "BadButton"}) {
        Tap("امتیاز");
        Touch(std::string("tap ") + button);
        EXPECT_FALSE(world.Find<RateGodPopupView>());
        // The server allows rating again at once, yet the button keeps its rest: it is still off
        // after 70 seconds and can be tapped again after 80.
        Tell(GameMasterScoreAvailabilityResponse{.IsAvailable = true});
        RunFor(70, 0.1);
        EXPECT_FALSE(IsOn<RateGodButtonView>());
        RunFor(10, 0.1);
    }
    std::vector<GameMasterScoreType> scores;
    for (auto& request : Sent<GameMasterScoreRequest>()) {
        EXPECT_EQ(request.requesterId, 2);
        scores.push_back(request.Score);
    }
    EXPECT_EQ(scores, (std::vector{Satisfied, Indifferent, Disqualified}));
    // Withdrawing the permission hides the button altogether.
    Tell(GameMasterScoreAvailabilityResponse{.IsAvailable = false});
    EXPECT_FALSE(Shows("امتیاز"));
}

}  // namespace
}  // namespace match
