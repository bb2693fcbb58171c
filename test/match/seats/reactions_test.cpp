#include <gmock/gmock.h>

#include "inventory/assets/inventory_data_sorter_service.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/player_names.h"
#include "match/core/views/seat_forms.h"
#include "match/flow/speaking/player_speak_presenter.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/menu/bubble_option_views.h"
#include "match/seats/panel/bottom_action_panel_initializer.h"
#include "match/seats/reactions/challenges.h"
#include "match/seats/reactions/likes.h"
#include "match/seats/reactions/sticker_reaction.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/votes.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"
#include "test/support/reactions.h"

using foundation::ServiceLocator;
using testing::ElementsAre;
using testing::HasSubstr;

namespace match {
namespace {

struct Reactions : test::MatchTest {
    Reactions() {
        test::SwitchReactionsOn();
        SitDown();
    }
    void SitDown() {
        EnterMatch();
        TellAgain(StartMessage());
        TellAgain(RoleDistributionResponse{.Role = RoleType::DetectiveRoleType});
        TellAgain(DayAnnouncementResponse{.Day = 2});
        loop.Run(3);
    }
    template <class T> static T& The() { return *MatchObjects::TryFind<T>(); }
    /// The view at a seat, if it can be seen.
    template <class V> V* At(int seat) {
        V* view = The<PlayerInfoVornViewFactory>().TryGetView<V>(seat);
        return view && view->GetNode().Active() ? view : nullptr;
    }
    void Own(const std::vector<std::string>& stickers) {
        ServiceLocator::Find<foundation::DataManager>().GetFieldOfType<foundation::StickerInventory>().ReplaceValue(
            stickers);
    }
    void Speak(int seat) {
        TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(seat, 300)});
        Settle();
    }
    void TapOn(engine::Node& node) {
        Settle();
        engine::Pointer::Tap(node);
        loop.Frame();
    }
    /// Closes the seat's menu if the tap has opened it.
    void TapSeat(int seat) {
        TapOn(The<PlayerInfoVornViewFactory>().SeatOf(seat));
        if (auto* menu = world.Find<PlayerActionCardVornView>()) menu->GetNode().Destroy();
    }
    void TapChallengeOf(int seat) { TapOn(At<PlayerChallengeView>(seat)->GetNode()); }
    void Ping(int from, int to, PingType type = PingType::Accuse) {
        Tell(PlayerPingResponse{.PlayerId = from, .ReceiverId = to, .PingType = type});
    }
    std::size_t Badges() {
        auto* indicator = world.Find<PingingIndicatorView>();
        return indicator ? indicator->GetNode().Children().size() : 0;
    }
    bool FooterIsUp() { return The<MatchScreen>().footer->rect.position.y > 100; }
};

TEST_F(Reactions, AThumbStaysTwoSecondsAfterItsLastRaising) {
    Tell(PlayerLikeResponse{.PlayerId = 3});
    Tell(PlayerDislikeResponse{.PlayerId = 3});
    loop.Run(2.2);  // on its way out
    Tell(PlayerLikeResponse{.PlayerId = 3});
    loop.Run(1.8);
    ASSERT_TRUE(At<OtherLikeView>(3));
    EXPECT_NEAR(At<OtherLikeView>(3)->GetNode().Child(0).rect.scale.x, 1, 0.01);
    EXPECT_FALSE(At<OtherDislikeView>(3));
    loop.Run(0.8);
    EXPECT_FALSE(At<OtherLikeView>(3));
}

TEST_F(Reactions, WhatPlayersSayLiesOverAllSeatsAndPings) {
    const auto placeInDrawing = [](const engine::Node& node) {
        std::vector<std::size_t> place;
        for (const engine::Node* at = &node; at->Parent(); at = at->Parent())
            place.insert(place.begin(), at->Index());
        return place;
    };
    for (int height : {960, 1200}) {
        engine::Screen::Resize(540, height);
        SitDown();
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
        loop.Run(1.5);
        for (int seat : {5, 8})
            Tell(ChallengeDemandResponse{.playerId = seat});
        for (int seat : {1, 9})
            Ping(3, seat);
        for (int seat = 0; seat < 10; ++seat)
            if (seat != 5 && seat != 8) Tell(PlayerStickerResponse{.PlayerId = seat, .StickerId = "liar"});
        loop.Run(1);
        Picture("speech_" + std::to_string(height));
        for (engine::Node* said : {&At<PlayerStickerReactionView>(6)->GetNode(), &At<PlayerChallengeView>(8)->GetNode(),
                                   &At<NextPlayerView>(4)->GetNode()}) {
            for (int seat = 0; seat < 10; ++seat)
                EXPECT_GT(placeInDrawing(*said), placeInDrawing(The<PlayerInfoVornViewFactory>().SeatOf(seat)));
            EXPECT_GT(placeInDrawing(*said), placeInDrawing(world.Find<PingingIndicatorView>()->GetNode()));
        }
    }
}

TEST_F(Reactions, APingCanBeReadBesideAllOtherSignsOfItsSeat) {
    for (int seat = 0; seat < 10; ++seat) {
        Ping((seat + 1) % 10, seat);
        Tell(PlayerLikeResponse{.PlayerId = seat});
        auto& seats = The<PlayerInfoVornViewFactory>();
        seats.GetOrCreateView<ProsecutionHammerView>(seat).Show();
        auto& next = seats.GetOrCreateView<NextPlayerView>(seat);
        next.Show();
        engine::Node& microphone = seats.GetOrCreateView<PlayerSpeakView>(seat).GetNode().At("PlayerSpeaker");
        loop.Run(0.5);
        auto& pings = world.Find<PingingIndicatorView>()->GetNode();
        const auto ping = pings.Children().back()->At("Badge/Background").rect.WorldBounds();
        for (engine::Node* sign : {&next.GetNode(), &At<ProsecutionHammerView>(seat)->GetNode(), &microphone,
                                   &At<OtherLikeView>(seat)->GetNode(), &At<PlayerNameView>(seat)->GetNode()})
            EXPECT_FALSE(ping.Overlaps(sign->rect.WorldBounds())) << sign->Path();
    }
}

TEST_F(Reactions, TheSecondFormsOfTheSeatsViewsHaveFiguresOfTheirOwn) {
    SeatForms::Get().useSecondForms = true;
    SitDown();
    The<GameModel>().Players[5].DecorativeItems[CosmeticItemsType::HandItem] = {{{Direction::None, "handItem_Dark"}}};
    Speak(3);
    At<PlayerSpeakView>(3)->SetMuteState(true);
    Tell(ChallengeDemandResponse{.playerId = 6});
    The<PlayerInfoVornViewFactory>().GetOrCreateView<OtherVoteView>(1).ShowVote(0.5);
    loop.Run(1);
    Tell(PlayerDislikeResponse{.PlayerId = 2});
    Tell(PlayerLikeResponse{.PlayerId = 5});
    auto playing = [](auto* view) { return view->GetNode().template FindBelow<engine::SkeletonGraphic>()->Playing(); };
    EXPECT_EQ(playing(At<PlayerSpeakView>(3)), "Speaker_1");
    EXPECT_EQ(playing(At<PlayerChallengeView>(6)), "challenge");
    EXPECT_EQ(playing(At<OtherVoteView>(1)), "vote");
    ASSERT_EQ(playing(At<OtherLikeView>(5)), "like");
    EXPECT_EQ(At<OtherLikeView>(5)->GetNode().Child(0).rect.scale.x, 1);

    auto number = [&](int seat) { return At<PlayerNumberView>(seat)->GetNode().FindBelow<engine::Label>()->color; };
    const auto grey = number(8);
    The<PlayerEliminationViewManager>().Eliminate(7);
    EXPECT_NE(number(7), grey);
    loop.Run(0.4);
    Picture("second_forms");
    loop.Run(1.7);
    EXPECT_FALSE(At<OtherLikeView>(5));
}

TEST_F(Reactions, TheFirstOfTwoStickersTakesTheSecondWithIt) {
    Tell(PlayerStickerResponse{.PlayerId = 2, .StickerId = "ghost"});
    loop.Run(2);
    Tell(PlayerStickerResponse{.PlayerId = 2, .StickerId = "laugh"});
    loop.Run(0.8);
    auto* bubble = At<PlayerStickerReactionView>(2);
    ASSERT_TRUE(bubble);
    EXPECT_EQ(bubble->GetNode().FindBelow<engine::CanvasGroup>()->alpha, 1);
    EXPECT_FALSE(bubble->GetNode().FindBelow<engine::SkeletonGraphic>()->GetNode().Active());
    loop.Run(1);  // three seconds after the first
    EXPECT_FALSE(At<PlayerStickerReactionView>(2));
}

TEST_F(Reactions, WhatIsToldAgainOrMakesNoSenseShowsNothing) {
    Speak(1);
    TellAgain(PlayerLikeResponse{.PlayerId = 3});
    TellAgain(PlayerStickerResponse{.PlayerId = 3, .StickerId = "laugh"});
    TellAgain(PlayerPingResponse{.PlayerId = 1, .ReceiverId = 3});
    Tell(PlayerStickerResponse{.PlayerId = 3, .StickerId = "none of ours"});
    Ping(1, 3, PingType(7));
    for (int stranger : {-1, 42}) {
        Tell(PlayerLikeResponse{.PlayerId = stranger});
        Tell(PlayerStickerResponse{.PlayerId = stranger, .StickerId = "laugh"});
        Tell(ChallengeDemandResponse{.playerId = stranger});
        Tell(ChallengeAcceptResponse{.playerId = stranger});
        Ping(stranger, 3);
        Ping(3, stranger);
    }
    EXPECT_FALSE(At<OtherLikeView>(3) || At<PlayerStickerReactionView>(3));
    EXPECT_EQ(Badges(), 0u);
    EXPECT_EQ(The<GameModel>().Players.size(), 10u);
}

TEST_F(Reactions, ThePanelOffersOwnedStickersAndSendsOne) {
    Own({"rose", "of a later version", "ghost", "rose"});
    foundation::SetData<foundation::LoanInventoryItems<foundation::Loaned::Sticker>>(
        engine::Json::Parse(R"([{"Slug": "ghost"}])"));
    SitDown();
    Speak(0);
    EXPECT_FALSE(Has("واکنش"));
    Speak(3);
    Tap("واکنش");
    std::vector<std::string> slots;
    for (auto* slot : world.FindAll<StickerSlotView>())
        slots.push_back(slot->GetNode().name + (slot->GetNode().At("LoanIcon").Active() ? " lent" : ""));
    EXPECT_THAT(slots, ElementsAre("Sticker_rose", "Sticker_ghost lent"));
    Picture("stickers_few");

    Tap("Sticker_ghost");
    ASSERT_EQ(Sent<PlayerStickerRequest>().size(), 1u);
    EXPECT_EQ(Sent<PlayerStickerRequest>()[0].StickerId, "ghost");
    EXPECT_FALSE(Has("Sticker_ghost"));
    Settle(3);  // the button rests as long as the server does
    Tap("واکنش");
    Speak(4);
    EXPECT_FALSE(Has("Sticker_ghost"));  // it closes with the turn
}

TEST_F(Reactions, StickersStandInTheSavedOrderAndTheOthersLast) {
    using namespace inventory;
    struct SavedOrder final : StickerSortingRepository {
        engine::Task<std::optional<PriorityMap>> GetStickerPrioritiesAsync() override {
            co_return PriorityMap{{"ghost", 2}, {"wink", 1}};
        }
        engine::Task<bool> SaveStickerPrioritiesAsync(PriorityMap) override { co_return false; }
        engine::Task<bool> SaveStickerPrioritiesAsync(PriorityByWalletItemId) override { co_return false; }
    };
    auto& sorter = ServiceLocator::Register(engine::Make<InventoryDataSorterService>(
        engine::Make<MockedCouponSortingRepository>(), engine::Make<SavedOrder>()));
    Result(sorter.InitializeAsync());
    Own({"rose", "ghost", "laugh", "wink"});
    SitDown();
    Speak(3);
    Tap("واکنش");
    std::vector<std::string> slots;
    for (auto* slot : world.FindAll<StickerSlotView>())
        slots.push_back(slot->GetNode().name);
    EXPECT_THAT(slots, ElementsAre("Sticker_wink", "Sticker_ghost", "Sticker_rose", "Sticker_laugh"));
}

TEST_F(Reactions, TheStickersStayOpenFromOneIntroductionToTheNextButNotIntoTheOwnOne) {
    Own({"rose"});
    SitDown();
    const auto introduce = [&](int seat) {
        TellAgain(BlindDayPlayerSpeakingResponse{.PlayerTurnDto = Turn(seat, 300)});
        test::RunFor(6);  // with its cue and banner
        return The<MatchScreen>().GetOrCreate<StickerPanelView>().GetNode().ActiveSelf();
    };
    introduce(3);
    Tap("واکنش");
    EXPECT_TRUE(introduce(4));
    EXPECT_FALSE(introduce(0));
    introduce(5);
    Tap("واکنش");
    Speak(3);
    EXPECT_FALSE(The<MatchScreen>().GetOrCreate<StickerPanelView>().GetNode().ActiveSelf());
}

TEST_F(Reactions, AStickerThatIsNotOwnedOnlySaysSo) {
    Own({"rose"});
    SitDown();
    auto& panel = The<MatchScreen>().GetOrCreate<StickerPanelView>();
    panel.AddNonInventorySticker("cry");
    panel.Show();
    Settle();
    const auto& bubble = panel.GetNode().Named("Sticker_cry")->At("BubbleNonInventoryStickerMessage").rect;
    for (double scale : {1, 0, 1}) {
        Tap("Sticker_cry");
        EXPECT_EQ(bubble.scale.x, scale);
    }
    Picture("sticker_not_owned");
    test::RunFor(2.5);
    EXPECT_EQ(bubble.scale.x, 0);
    EXPECT_TRUE(Sent<PlayerStickerRequest>().empty());
}

TEST_F(Reactions, AStickerThatCannotBeLoadedIsReportedOnceAndNeitherSentNorShown) {
    test::FakeHttp http;
    http.others = {.status = 404};
    const std::string lost = Guid::New().Text();  // the reports outlive a test
    ServiceLocator::Find<assets::StickerAssetService>().SetRemoteEntries(engine::Json::Parse(
        R"({"stickers": [{"id": ")" + lost + R"(", "content": {"url": "http://a.example/lost.png"}}]})"));
    Own({lost, "rose"});
    SitDown();
    Speak(3);
    Tap("واکنش");
    ASSERT_TRUE(RunUntil([&] { return !errors.empty(); }, 120));
    Tap("Sticker_" + lost);
    test::RunFor(10);  // the tap is a retry, which fails too
    EXPECT_TRUE(Sent<PlayerStickerRequest>().empty());
    Picture("sticker_broken");

    Tell(PlayerStickerResponse{.PlayerId = 2, .StickerId = lost});
    loop.Run(2);
    EXPECT_FALSE(At<PlayerStickerReactionView>(2));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("the online sticker could not be loaded")));
}

TEST_F(Reactions, ARestrictedBuildHasThumbsOnly) {
    struct Restriction final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    ServiceLocator::Register(engine::Make<Restriction>());
    SitDown();
    Speak(3);
    Tell(PlayerStickerResponse{.PlayerId = 2, .StickerId = "rose"});
    Ping(3, 2);
    EXPECT_TRUE(Has("موافقم"));
    EXPECT_FALSE(Has("واکنش") || Has("HandleButton") || At<PlayerStickerReactionView>(2) || Badges());
}

TEST_F(Reactions, TheSpeakerAloneCanGrantAChallenge) {
    Speak(3);
    Tell(ChallengeDemandResponse{.playerId = 7});
    TapChallengeOf(7);
    EXPECT_TRUE(Sent<ChallengeAcceptRequest>().empty());

    Speak(0);
    EXPECT_FALSE(At<PlayerChallengeView>(7));
    Tell(ChallengeDemandResponse{.playerId = 7});
    TellAgain(ChallengeDemandResponse{.playerId = 1});
    Picture("challenges_asked");
    TapChallengeOf(1);
    ASSERT_EQ(Sent<ChallengeAcceptRequest>().size(), 1u);
    EXPECT_EQ(Sent<ChallengeAcceptRequest>()[0].challengeDemandant, 1);
    EXPECT_EQ(Sent<ChallengeAcceptRequest>()[0].requesterId, 0);

    Tell(ChallengeAcceptResponse{.playerId = 1});
    Picture("challenge_granted");
    EXPECT_FALSE(At<PlayerChallengeView>(1) || At<PlayerChallengeView>(7) || At<PlayerChallengeAcceptedView>(7));
    EXPECT_TRUE(At<PlayerChallengeAcceptedView>(1));
    EXPECT_TRUE(At<NextPlayerView>(1));
    EXPECT_TRUE(Shows(engine::Texts::Get("match_flow.next.other", {ShownName(The<GameModel>(), 1)})));
    Speak(1);
    EXPECT_FALSE(At<PlayerChallengeAcceptedView>(1));
}

TEST_F(Reactions, ASpectatorAtTheSpeakersPlaceGrantsNothing) {
    The<GameModel>().IsSpectator = true;
    Speak(0);
    Tell(ChallengeDemandResponse{.playerId = 7});
    TapChallengeOf(7);
    EXPECT_TRUE(Sent<ChallengeAcceptRequest>().empty());
}

TEST_F(Reactions, AChallengeCanBeGrantedFromTheFirstMomentOfTheTurn) {
    Speak(3);
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    Tell(ChallengeDemandResponse{.playerId = 7});  // before the cue is over
    TapChallengeOf(7);
    EXPECT_EQ(Sent<ChallengeAcceptRequest>().size(), 1u);
    Tell(ChallengeAcceptResponse{.playerId = 7});
    loop.Run(6);
    EXPECT_TRUE(At<NextPlayerView>(7));
    EXPECT_TRUE(Shows(engine::Texts::Get("match_flow.next.other", {ShownName(The<GameModel>(), 7)})));

    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(7)});
    loop.Run(6);
    EXPECT_TRUE(Shows("چالش دارد"));
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(7, 10)});  // what the game master has left of it
    loop.Run(6);
    EXPECT_TRUE(Shows("چالش دارد"));
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(7)});  // the own turn after it
    loop.Run(6);
    EXPECT_TRUE(Shows("صحبت می‌کند"));

    Tell(ChallengeAcceptResponse{.playerId = 4});
    The<GameModel>().GameMasterId = 9;
    Tell(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = Turn(9)});  // comes first
    loop.Run(6);
    EXPECT_FALSE(Shows("چالش دارد"));
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(7)});  // finishes the turn that was interrupted
    loop.Run(6);
    EXPECT_FALSE(Shows("چالش دارد"));
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4)});
    loop.Run(6);
    EXPECT_TRUE(Shows("چالش دارد"));
    Tell(SpecialChallengeSpeakingResponse{.PlayerTurnDto = Turn(5)});
    loop.Run(6);
    EXPECT_TRUE(Shows(ShownName(The<GameModel>(), 5) + " چالش دارد"));
}

TEST_F(Reactions, ThePanelRisesForEachTurnOfThePlayerAndForNothingElse) {
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    loop.Run(0.5);
    EXPECT_TRUE(FooterIsUp());
    Tell(SpecialChallengeSpeakingResponse{.PlayerTurnDto = Turn(3)});
    loop.Run(0.5);
    EXPECT_FALSE(FooterIsUp());
    Tell(SpecialChallengeSpeakingResponse{.PlayerTurnDto = Turn(0)});
    loop.Run(0.5);
    EXPECT_TRUE(FooterIsUp());
    Tell(MidDayMayorDecisionMakingAnnouncementResponse());
    loop.Run(0.5);
    EXPECT_FALSE(FooterIsUp());
}

TEST_F(Reactions, ASeatShowsOnePingAtATime) {
    Speak(3);
    Ping(3, 7);
    Ping(3, 2, PingType::Vindicate);
    Ping(8, 7);
    Ping(8, 7);
    EXPECT_EQ(Badges(), 2u);
    Picture("pings");
    loop.Run(3);
    EXPECT_EQ(Badges(), 0u);
    Ping(3, 7);
    EXPECT_EQ(Badges(), 1u);
    The<UIStateCleaner>().CleanState<DayActionsState>();
    loop.Frame();
    EXPECT_EQ(Badges(), 0u);
}

TEST_F(Reactions, AnArmedButtonPingsEachLivingOtherWhoIsTapped) {
    The<GameModel>().EliminatedPlayers = {5};
    Speak(0);
    EXPECT_TRUE(FooterIsUp());
    Tap("اتهام");
    Picture("ping_armed");
    for (int seat : {2, 0, 5, 7})
        TapSeat(seat);
    EXPECT_TRUE(Shows("یک نفر دیگر را انتخاب کن"));
    Tap("ping.vindicate");
    TapSeat(3);
    Tap("ping.vindicate");  // disarms it
    TapSeat(4);
    Tap("ping.accuse");
    Speak(1);
    EXPECT_FALSE(FooterIsUp());
    TapSeat(4);
    Speak(0);  // nothing is armed any more
    TapSeat(4);

    std::vector<std::pair<int, PingType>> sent;
    for (auto& ping : Sent<PlayerPingRequest>())
        sent.emplace_back(ping.ReceiverId, ping.PingType);
    EXPECT_THAT(sent, ElementsAre(std::pair(2, PingType::Accuse), std::pair(7, PingType::Accuse),
                                  std::pair(3, PingType::Vindicate)));
}

TEST_F(Reactions, TheTipComesOnceAndTheHandleWorksAtAnyTime) {
    const std::string tip = "میتوانید به بازیکنان اتهام بزنید";
    Speak(3);
    EXPECT_FALSE(Shows(tip));
    Tap("HandleButton");
    EXPECT_TRUE(FooterIsUp());
    Picture("panel_out_of_turn");
    Tap("اتهام یا دفاع");
    EXPECT_FALSE(Has("ping.accuse"));

    Speak(0);
    EXPECT_TRUE(Shows(tip));
    loop.Run(5);
    Speak(1);
    Speak(0);
    EXPECT_FALSE(Shows(tip));
    Tap("HandleButton");
    EXPECT_FALSE(FooterIsUp() || Has("ping.accuse"));
    Tap("HandleButton");
    Tap("اتهام یا دفاع");
    EXPECT_TRUE(Has("ping.accuse"));
}

TEST_F(Reactions, WhateverFollowsTheOwnTurnLowersThePanel) {
    struct {
        const char* what;
        std::function<void()> happen;
    } rows[] = {{"the first vote", [&] { TellAgain(DefenseVotingAnnouncementResponse()); }},
                {"the last vote", [&] { TellAgain(NormalEliminationVotePlayerTurnResponse{{.TurnDto = Turn(3)}}); }},
                {"the cleaner", [&] { The<UIStateCleaner>().CleanState<DayActionsState>(); }},
                {"the night", [&] {
                     TellAgain(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(30), .NightNumber = 2});
                 }}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.what);
        TellAgain(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});
        Tap("ping.accuse");
        EXPECT_TRUE(FooterIsUp());
        row.happen();
        Settle();
        EXPECT_FALSE(FooterIsUp());
        EXPECT_FALSE(The<BottomActionPanelInitializer>().GetPresenter()->TryHandleTarget(3));
    }
}

TEST_F(Reactions, WhoTakesNoPartLosesThePanel) {
    struct {
        const char* who;
        std::function<void()> become;
    } rows[] = {{"voted out", [&] { Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 0}); }},
                {"out for long",
                 [&] { TellAgain(NightEliminationResponse{.AlreadyDeadPlayers = {0}, .NewEliminatedPlayers = {4}}); }},
                {"game master",
                 [&] {
                     The<GameModel>().GameMasterId = 0;
                     Speak(0);
                 }},
                {"spectator", [&] {
                     The<GameModel>().IsSpectator = true;
                     Speak(0);
                 }}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        SitDown();
        Speak(0);
        Tap("ping.accuse");
        row.become();
        EXPECT_FALSE(Has("HandleButton"));
        EXPECT_FALSE(The<BottomActionPanelInitializer>().GetPresenter()->TryHandleTarget(3));
        Speak(0);
        EXPECT_FALSE(Has("HandleButton") || FooterIsUp());
    }
}

TEST_F(Reactions, OtherFeaturesCanAddSegments) {
    engine::Screen::Resize(1920, 1080);  // a phone has room for three
    auto& panel = *The<BottomActionPanelInitializer>().GetPresenter();
    int runs = 0;
    const BottomActionButtonDefinition button{.Id = "a.run",
                                              .Label = "run",
                                              .Availability = ActionButtonAvailability::AlwaysActive,
                                              .Callback = {&panel, [&] { ++runs; }}};
    for (auto* id : {"a", "a", " "})
        panel.RegisterSegment({.Id = id, .Label = "direct", .IsExpandable = false});
    for (auto* segment : {"unknown", "a", "a"})
        panel.RegisterButton(segment, button);
    panel.RegisterSegment({.Id = "b", .Label = "more"});
    panel.RegisterButton("b", {.Id = "b.one", .Availability = ActionButtonAvailability::AlwaysActive});
    EXPECT_EQ(world.FindAll<ActionSegment>().size(), 4u);
    world.Find<BottomActionPanelView>()->RegisterButton(
        {.Id = "alone", .Availability = ActionButtonAvailability::AlwaysActive}, {&panel, [&] { runs += 10; }});

    Tap("HandleButton");
    Tap("direct");
    EXPECT_EQ(runs, 1);
    Tap("more");
    EXPECT_TRUE(Has("b.one"));
    Tap("alone.segment");
    Tap("alone");
    EXPECT_EQ(runs, 11);
    Tap("more");
    Speak(0);  // the pings open, and close the other
    EXPECT_TRUE(Has("ping.accuse"));
    EXPECT_FALSE(Has("b.one"));
}

TEST_F(Reactions, TheServerCanSwitchPingsAndThePanelOff) {
    Speak(0);
    Tap("ping.accuse");
    ServiceLocator::Find<foundation::PingingActivationService>().SetFeatureActivationState(false);
    TapSeat(3);
    Ping(3, 4);
    EXPECT_TRUE(Sent<PlayerPingRequest>().empty());
    EXPECT_EQ(Badges(), 0u);

    ServiceLocator::Find<foundation::BottomActionPanelActivationService>().SetFeatureActivationState(false);
    SitDown();
    Speak(0);
    EXPECT_FALSE(Has("HandleButton") || FooterIsUp());
}

TEST_F(Reactions, TheFooterSaysWhyItHasNoButtons) {
    auto hint = [&] {
        loop.Run(3);
        auto& node = The<MatchScreen>().footer->At("Rest");
        return node.Find<engine::CanvasGroup>()->alpha > 0 ? node.FindBelow<engine::Label>()->Text() : "";
    };
    EXPECT_EQ(hint(), "چشمت به میز باشد");
    auto& model = The<GameModel>();
    Tell(IntroNightAnnouncementResponse());
    EXPECT_THAT(hint(), HasSubstr("فردا در نوبتت"));
    model.GameMasterId = model.MyLogicalId;
    EXPECT_EQ(hint(), "شهر در خواب است") << "the game master accuses nobody";
    model.GameMasterId = GameModel::kNobody;
    Tell(NightToDayTransitionResponse());
    EXPECT_EQ(hint(), "چشمت به میز باشد") << "the city is awake while it reads the night's report";
    Speak(3);
    EXPECT_EQ(hint(), "");
    The<GameModel>().EliminatedPlayers = {0};
    Speak(4);
    EXPECT_THAT(hint(), HasSubstr("بیرون رفته‌ای"));
    Tell(LastMoveCardAnnouncement());
    EXPECT_EQ(hint(), "چشمت به میز باشد") << "where the card to turn over lies";
}

}  // namespace
}  // namespace match
