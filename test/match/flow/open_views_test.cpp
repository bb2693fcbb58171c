// What stays open while the match goes on.
#include "match/core/views/message_dialog_view.h"
#include "match/flow/dealing/role_description.h"
#include "match/live/vip/reduv_od_vip_ports.h"
#include "match/live/vip/reduv_od_vip_presenter.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "match/roles/votes/inquiry.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/menu/bubble_option_views.h"
#include "match/seats/notebook/notebook_view.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "match/seats/report/in_game_report_view.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"
#include "test/match/flow/flow_test.h"
#include "test/support/fake_http.h"
#include "test/support/reactions.h"

namespace match {
namespace {

struct OpenViews : test::MatchTest {
    // The server, the report services and the answers for both lists of reasons have to stand
    // before a match is entered. Empty lists are enough, as the tests only ask whether the report
    // is open.
    OpenViews() {
        using foundation::ServiceLocator;
        test::AddMainServer();
        ServiceLocator::Register(engine::Make<InGameReportOptionsGetterRequesterImplementation>());
        ServiceLocator::Register(engine::Make<InGameReportSubmitRequestImplementation>());
        for (auto list : {"player", "god"})
            http.On("GET", std::string("/api/reason/?t=") + list, engine::Json::Array());
        test::SwitchReactionsOn();
    }
    // Enters a match anew and brings it to the first day. The tests with rows call it for each
    // row, so that no row inherits what the last one left open.
    void SitDown() {
        EnterMatch();
        TellAgain(StartMessage());
        TellAgain(DayAnnouncementResponse{.Day = 1});
        Settle(3);
    }
    template <class T> static T& The() { return *MatchObjects::TryFind<T>(); }
    // The menu is that of seat 3. The phases below let seat 4 act and put out 4 and 5, so a menu
    // that closes does so because of the phase and not because its own player is concerned.
    void OpenMenu() {
        engine::Pointer::Tap(The<PlayerInfoVornViewFactory>().GetView<PlayerContextMenuView>(3).GetNode().At("Button"));
        Settle();
    }
    // A view that can tell that it is closing counts as shut from that moment, even while it still
    // exists. The others are asked whether they are open. The choice is made at compile time,
    // since not every view has both methods.
    template <class V> bool IsOpen() {
        auto* view = world.Find<V>();
        if constexpr (requires { view->IsClosing(); })
            return view && !view->IsClosing();
        else
            return view && view->IsOpen();
    }
    // The widget can exist at the seat and be switched off, so being found isn't enough.
    template <class V> bool IsMarked(int seat) {
        auto* mark = The<PlayerInfoVornViewFactory>().TryGetView<V>(seat);
        return mark && mark->GetNode().Active();
    }
    // Does nothing without a popup, so a test can call it whether or not its tap led to a
    // question. Otherwise it taps the popup's buttons one after another, leaving out the scrim.
    void Confirm() {
        auto* dialog = world.Find<GameplayPopupView>();
        if (!dialog) return;
        for (auto* button : dialog->GetNode().FindAll<engine::Button>(false))
            if (button->GetNode().name != "Scrim") engine::Pointer::Tap(button->GetNode());
        Settle();
    }
    // Starts a phase with the least that its message needs. Windows run for 20 s from now, so that
    // they are open while a test acts in them. Seat 7, which bears the marks in the tests below,
    // is never the one who speaks or leaves.
    void Begin(Phase phase) {
        switch (phase) {
        case Phase::Speech: return Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});
        case Phase::VoteCall: return Tell(DefenseVotingAnnouncementResponse());
        case Phase::HandVote: return Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(4)}});
        case Phase::Defence: return Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(4)});
        case Phase::SecretVoteCall: return Tell(MidDayEliminationVoteAnnouncementResponse());
        case Phase::MayorDecision:
            return Tell(MidDayMayorDecisionMakingAnnouncementResponse{.StartTime = Now(), .EndTime = In(20)});
        case Phase::SecretVote:
            return Tell(MidDayEliminationVotingResponse{.StartTime = Now(), .EndTime = In(20), .Defendants = {0, 4}});
        case Phase::VoteResult: return Tell(MidDayEliminationVoteResultResponse());
        case Phase::Farewell: return Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 4});
        case Phase::LastMoveCard: return Tell(LastMoveCardAnnouncement{.PlayerToChooseCard = 4, .CardCount = 1});
        case Phase::Chaos: return Tell(ChaosStartedAnnouncementResponse{.StartTime = Now(), .EndTime = In(20)});
        case Phase::Handshake: return Tell(ChaosHandshakingResponse{.StartTime = Now(), .EndTime = In(20)});
        case Phase::Dusk: return Tell(DayToNightTransitionResponse());
        case Phase::Night:
            return Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(20), .NightNumber = 1});
        case Phase::Dawn: return Tell(NightToDayTransitionResponse());
        case Phase::NightReport: return Tell(NightActionResultResponse());
        case Phase::NightFarewell: return Tell(NightEliminationResponse{.NewEliminatedPlayers = {5}});
        case Phase::Day: return Tell(DayAnnouncementResponse{.Day = 2});
        case Phase::End: return Tell(FinishGameResponse());
        // A phase without a message stops the test here instead of passing as one that closes
        // nothing. FAIL returns from the function, which works only because Begin returns nothing.
        default: FAIL() << "no message for " << engine::EnumName(phase);
        }
    }
    test::FakeHttp http;
};

TEST_F(OpenViews, EndOnlyWithThePhasesThatCloseThem) {
    using enum Phase;
    // Each row is taken through these 19 phases in this order within one match, so a phase meets
    // the table as its predecessors left it.
    const std::vector<Phase> course{Speech,        VoteCall,   HandVote,   Defence,     SecretVoteCall,
                                    MayorDecision, SecretVote, VoteResult, Farewell,    LastMoveCard,
                                    Dusk,          Night,      Dawn,       NightReport, NightFarewell,
                                    Day,           Chaos,      Handshake,  End};
    // The expected phases must be listed in the order of the course, because the two lists are
    // compared element by element.
    struct {
        const char* what;
        std::function<void()> open;
        std::function<bool()> isOpen;
        std::vector<Phase> closing;
    } rows[] = {
        {"the notes",
         [&] {
             Tap("HandleButton");
             Tap("notebook.segment");
         },
         [&] { return IsOpen<NotebookView>(); },
         {Night, Handshake, End}},
        {"a seat's menu", [&] { OpenMenu(); }, [&] { return IsOpen<PlayerActionCardVornView>(); }, {Handshake, End}},
        {"a report",
         [&] {
             // The button for a report is part of the seat's menu, so the menu has to be opened
             // first.
             OpenMenu();
             Tap("ReportButton");
         },
         [&] { return IsOpen<InGameReportView>(); },
         {SecretVote, Dusk, Night, Dawn, NightReport, Handshake, End}},
        {"a game master's warning",
         [&] { Tell(GameMasterPrivateWarningResponse()); },
         [&] { return IsOpen<MessageDialogView>(); },
         {Speech, VoteCall, HandVote, Defence, SecretVoteCall, SecretVote, Night, End}},
        {"a defendant's hammer",
         [&] { Tell(VoteDefendantIndicatorResponse{.LastDefendantId = 7}); },
         [&] { return IsMarked<ProsecutionHammerView>(7); },
         {VoteResult, Farewell, Night, End}},
        {"a silenced player's mark",
         [&] { TellAgain(NightActionResultResponse{.PsychiatristMutedPlayer = 7}); },
         [&] { return IsMarked<PlayerSilenceView>(7); },
         {LastMoveCard, Dusk, NightReport, Chaos, End}},
    };
    for (auto& row : rows) {
        SCOPED_TRACE(row.what);
        SitDown();
        std::vector<Phase> closing;
        for (Phase phase : course) {
            const bool isAsked = IsOpen<GameplayPopupView>();  // a handshake's question, which covers the buttons
            // Whatever the last phase closed is opened again, so each phase is tried on an open
            // view. While a question covers the buttons this is left out, and a view that is shut
            // then is listed for the coming phase too.
            if (!row.isOpen() && !isAsked) row.open();
            Begin(phase);
            // Only what closes within 0.3 s is put down to this phase. The settling after the
            // check lets the phase finish, so that its late effects don't count for the next one.
            loop.Run(0.3);
            if (!row.isOpen()) closing.push_back(phase);
            Settle(8);
        }
        EXPECT_EQ(closing, row.closing);
    }
}

TEST_F(OpenViews, MakeWayForASeatThatIsToBeChosen) {
    // Answers yes for whatever it is asked, so that the offer in the last row can be made at all.
    // It has to be registered before the first match is entered.
    struct VipMatches final : engine::Object, ReduvOdVipFeatureFlag {
        bool IsEnabled(const std::string&) override { return true; }
    };
    foundation::ServiceLocator::Register(engine::Make<VipMatches>());
    struct {
        const char* what;
        std::function<void()> open;
        std::function<bool()> isOpen;
    } rows[] = {
        {"a seat's menu", [&] { OpenMenu(); }, [&] { return IsOpen<PlayerActionCardVornView>(); }},
        {"the own role's card", [&] { Tap("BackgroundButton"); }, [&] { return IsOpen<DescriptionRolePopupView>(); }},
        {"what an inquiry has brought", [&] { The<InquiryViewManager>().ShowInquiryPopup({}); },
         [&] { return IsOpen<InquiryResultPopupView>(); }},
        {"the offer to make the match special",
         [&] {
             // The offer's button can be tapped only once the presenter has been told that the
             // offer is available and the table has settled.
             The<ReduvOdVipPresenter>().SetAvailable(true);
             Settle(2);
             Tap("CtaRoot");
         },
         [&] { return IsOpen<ReduvOdVipPopupView>(); }},
    };
    for (auto& row : rows) {
        SCOPED_TRACE(row.what);
        // The server's record runs on from row to row. Without clearing it, the second row would
        // count the first row's request and find 2 instead of 1.
        server->sent.clear();
        SitDown();
        TellAgain(RoleDistributionResponse{.Role = RoleType::DoctorRoleType});
        Begin(Phase::Night);
        Settle(5);
        // Opened in the night and before the ability is offered, so it is the offer and not the
        // nightfall that has to close it.
        row.open();
        ASSERT_TRUE(row.isOpen());
        Tell(UseHealAbilityResponse{{.AvailablePlayers = {2, 5}}});
        Settle();
        EXPECT_FALSE(row.isOpen());
        // A real tap at the seat, which would land on anything that still covered it. The single
        // request at the end thus shows that the way was free, not just that the view calls itself
        // closed.
        engine::Pointer::Tap(The<PlayerInfoVornViewFactory>().SeatOf(5));
        Confirm();
        EXPECT_EQ(Sent<DoctorHealAbilityRequest>().size(), 1u);
    }
}

TEST_F(OpenViews, TheBackKeyClosesTheNotesBeforeItSpeaksOfLeaving) {
    SitDown();
    Tap("HandleButton");
    Tap("notebook.segment");
    ASSERT_TRUE(IsOpen<NotebookView>());
    // Raised directly, and the notes are checked without running the loop, so they must begin to
    // close within the key's own handler.
    engine::Keyboard::backPressed.Raise();
    EXPECT_FALSE(IsOpen<NotebookView>());
}

// The server may tell an ability's offer and its phase in either order. The four rows are tried
// both ways, eight matches in all, and the player must be able to answer in each.
TEST_F(OpenViews, AnOfferIsGoodBeforeAndAfterItsPhaseIsTold) {
    const std::vector<int> seats{2, 5};
    struct {
        Phase phase;
        std::function<void()> offer;
        std::function<std::size_t()> answers;
    } rows[] = {
        {Phase::Night, [&] { Tell(UseHealAbilityResponse{{.AvailablePlayers = seats}}); },
         [&] { return Sent<DoctorHealAbilityRequest>().size(); }},
        {Phase::Night, [&] { Tell(UseNormalVavuzPendingShotResponse{{.AvailableTargets = seats}}); },
         [&] { return Sent<NormalVavuzShotAbilityRequest>().size(); }},
        {Phase::Night, [&] { Tell(UseDoctorLecterVavuzPendingHealResponse{{.AvailableTargets = seats}}); },
         [&] { return Sent<DoctorLecterHealAbilityRequest>().size(); }},
        {Phase::MayorDecision,
         [&] {
             // The mayor has to choose to throw somebody out before a seat can be picked. That tap
             // belongs to the offer, so when the offer comes first it is made before the phase is
             // told, and the choice must survive the phase's start.
             Tell(MidDayMayorDecisionMakingPendingResponse{
                 .StartTime = Now(), .EndTime = In(20), .AvailableTargets = seats});
             Settle();
             Tap("بیرون کردن");
         },
         [&] { return Sent<MayorDirectEliminationRequest>().size(); }},
    };
    for (auto& row : rows)
        for (bool offerFirst : {false, true}) {
            SCOPED_TRACE(engine::EnumName(row.phase) + (offerFirst ? " after its offer" : " before its offer"));
            server->sent.clear();
            SitDown();
            // A speech and a dusk come first, so the offer or the phase arrives at a table that is
            // already busy with something else.
            Begin(Phase::Speech);
            Begin(Phase::Dusk);
            if (offerFirst) row.offer();
            Begin(row.phase);
            if (!offerFirst) row.offer();
            Settle(5);
            engine::Pointer::Tap(The<PlayerInfoVornViewFactory>().SeatOf(5));
            Settle();
            Confirm();
            // Exactly one: 0 would mean that the second message wiped out the offer, 2 that the
            // offer was taken up twice.
            EXPECT_EQ(row.answers(), 1u);
        }
}

}  // namespace
}  // namespace match
