#include "match/core/views/game_result_view.h"
#include "match/flow/days/table_middle.h"
#include "match/roles/cards/card_announcements.h"
#include "match/roles/popups/guess_role_popup_view.h"
#include "match/transport/contract/votes.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Cards : test::FlowTest {
    using enum LastMoveCardType;

    void Deal(int chooser, LastMoveCardType card, int count = 6, double seconds = 10.2) {
        Tell(LastMoveCardAnnouncement{.PlayerToChooseCard = chooser,
                                      .CardCount = count,
                                      .LastMoveCardType = card,
                                      .StartTime = Now(),
                                      .EndTime = In(seconds)});
    }
    void Reveal(LastMoveCardType card) { Tell(LastMoveCardSelectionResultResponse{.LastMoveCardType = card}); }
    template <class T> T Timed(double seconds, T message = {}) {
        if constexpr (requires { message.Start; })
            std::tie(message.Start, message.End) = std::pair(Now(), In(seconds));
        else
            std::tie(message.StartTime, message.EndTime) = std::pair(Now(), In(seconds));
        return message;
    }
    template <class T> void Offer() {
        T offer = Timed<T>(12);
        if constexpr (requires { offer.AvailableTargets; })
            offer.AvailableTargets = {2, 5, 7};
        else
            offer.AvailablePlayers = {2, 5, 7};
        TellAgain(offer);
        EXPECT_FALSE(world.Find<GameplayPopupView>());
        Tell(offer);
    }
    /// Confirmed, timed out with a player chosen, timed out without one, and overtaken by the dusk.
    template <class T, class Request>
    void ExpectOneRequestPerChoice(const std::string& name, const std::string& button) {
        SCOPED_TRACE(name);
        Offer<T>();
        TapSeat(5);
        TapSeat(3);  // not on offer
        Picture("card_offer_" + name);
        Tap(button);
        loop.Run(14, 0.1);
        Offer<T>();
        TapSeat(2);
        loop.Run(14, 0.1);
        Offer<T>();
        loop.Run(14, 0.1);
        Offer<T>();
        TapSeat(7);
        Tell(DayToNightTransitionResponse());
        loop.Run(14, 0.1);
        std::vector<int> targets;
        for (auto& request : Sent<Request>())
            targets.push_back(request.TargetId);
        EXPECT_EQ(targets, (std::vector{5, 2}));
    }
    bool HasIcon(int seat) {
        auto* icon = At<PlayerLastMoveCardIconView>(seat);
        return icon && icon->GetNode().Named("Content")->rect.scale.x > 0.5;
    }
    bool IsDizzy() { return Shows(CardText(VertigoType, "effect")); }
    std::size_t Dealt() { return world.FindAll<LastMoveDistributeCardView>().size(); }
};

TEST_F(Cards, AreDealtToTheSeatAndEachIsShownToAll) {
    for (auto card : {GreenPathType, RedCarpetType, InsomniaType, VertigoType, BeautifulMindType, FinalShotType}) {
        SCOPED_TRACE(engine::EnumName(card));
        Deal(3, card);
        loop.Run(4, 0.1);
        ASSERT_EQ(Dealt(), 6u);
        const auto pile = At<LastMoveCardFrontPlacementView>(3)->GetCardsViewPlacement().rect.WorldPosition();
        for (auto* dealt : world.FindAll<LastMoveDistributeCardView>())
            EXPECT_NEAR(dealt->GetNode().rect.WorldPosition().x, pile.x, 1);
        EXPECT_FALSE(world.Find<LastMoveCardPickerView>());
        Picture("cards_dealt");
        Reveal(card);
        loop.Run(2.5, 0.1);
        EXPECT_FALSE(Shows(CardText(card, "rule"))) << "nothing gives the card away";
        loop.Run(2, 0.1);
        EXPECT_TRUE(Shows(CardText(card, "rule")));
        Picture("card_" + std::string(engine::EnumName(card)));
        loop.Run(6, 0.1);
        EXPECT_EQ(Dealt(), 0u);
    }
}

TEST_F(Cards, FlyAroundWhatTheTableSays) {
    constexpr double kHalfACard = 27;
    const auto covers = [](const LastMoveDistributeCardView& card, const engine::Label& text) {
        engine::Area words = text.GetNode().rect.WorldBounds();
        words.x += (words.w - text.PreferredWidth()) / 2;
        words.w = text.PreferredWidth();
        words.y = words.Top() - text.PreferredHeight(words.w + 1);  // they begin at the top
        words.h = text.PreferredHeight(words.w + 1);
        return words.Grown(kHalfACard).Contains(card.GetNode().rect.WorldBounds().Center());
    };
    for (int chooser : {0, 1, 9}) {
        SCOPED_TRACE(chooser);
        Deal(chooser, GreenPathType);
        for (int frame = 0; frame < 240; ++frame) {
            loop.Frame();
            for (auto* text : world.Find<TableMiddleView>()->GetNode().FindAll<engine::Label>(false))
                for (auto* card : world.FindAll<LastMoveDistributeCardView>())
                    ASSERT_FALSE(covers(*card, *text)) << text->Text();
            if (frame == 100) Picture("cards_flying_" + std::to_string(chooser));
        }
    }
}

TEST_F(Cards, TheChooserTurnsOverOneAndNothingIsSent) {
    const auto sent = server->sent.size();
    Deal(0, GreenPathType);
    EXPECT_TRUE(Shows("حرکت آخر توست"));
    ASSERT_TRUE(RunUntil([&] { return world.Find<LastMoveCardPickerView>(); }, 4));
    Picture("card_picker");
    const auto cards = world.FindAll<SelectLastMoveCardIntentView>();
    ASSERT_EQ(cards.size(), 6u);
    engine::Pointer::Tap(cards[1]->GetNode());
    loop.Run(0.2);
    engine::Pointer::Tap(cards[4]->GetNode());
    Picture("card_picked");
    EXPECT_EQ(cards[1]->GetNode().FindAll<engine::SkeletonGraphic>(false).at(0)->Playing(), "reveal");
    EXPECT_EQ(cards[4]->GetNode().FindAll<engine::SkeletonGraphic>(false).at(0)->Playing(), "");
    loop.Run(1.5);
    EXPECT_FALSE(world.Find<LastMoveCardPickerView>());
    EXPECT_EQ(server->sent.size(), sent);
}

TEST_F(Cards, NoPickerOpensOnceTheServerHasGoneOn) {
    const std::function<void()> interruptions[] = {
        [&] { Reveal(VertigoType); }, [&] { Tell(NotUsedLastCardMoveResponse()); },
        [&] { Tell(DayToNightTransitionResponse()); }, [&] { model.IsSpectator = true; }};
    for (auto& interrupt : interruptions) {
        EXPECT_EQ(Dealt(), 0u);
        Deal(0, VertigoType);
        loop.Run(1);
        interrupt();
        EXPECT_FALSE(RunUntil([&] { return world.Find<LastMoveCardPickerView>(); }, 12));
    }
}

TEST_F(Cards, AreNamedByTheNarratorOnlyWhileTheirMomentLasts) {
    for (auto [card, line] : {std::pair(VertigoType, "/Vertigo"), {FinalShotType, "/FinalShot"}})
        for (const bool isOver : {false, true}) {
            Tell(LastMoveCardSelectionResultResponse{.PlayerId = 3, .LastMoveCardType = card});
            loop.Run(1);
            if (isOver) Tell(DayToNightTransitionResponse());
            const auto named = [&] {
                return The<SFXViewManager>().Player().ClipOn(SFXSoundLayers::SFXLayer).ends_with(line);
            };
            EXPECT_EQ(RunUntil(named, 12), !isOver) << line;
            Tell(DayToNightTransitionResponse());
            loop.Run(1);
        }
}

TEST_F(Cards, WhoRejoinsAfterTheDealingStillSeesTheCard) {
    TellAgain(Timed(5, LastMoveCardAnnouncement{.CardCount = 6, .LastMoveCardType = InsomniaType}));
    EXPECT_EQ(Dealt(), 0u);
    Reveal(InsomniaType);
    EXPECT_TRUE(RunUntil([&] { return Shows(CardText(InsomniaType, "rule")); }, 5));
}

TEST_F(Cards, AskTheirHolderForOnePlayer) {
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 0});
    loop.Run(6, 0.1);
    ExpectOneRequestPerChoice<RedCarpetSelectAPlayerResponse, RedCarpetUseRequest>("red_carpet", "انتخاب");
    ExpectOneRequestPerChoice<GreenPathSelectAPlayerResponse, GreenPathUseRequest>("green_path", "انتخاب");
    ExpectOneRequestPerChoice<VertigoSelectAPlayerResponse, VertigoUseRequest>("vertigo", "انتخاب");
    ExpectOneRequestPerChoice<UsePendingFinalShotResponse, FinalShotAttemptRequest>("final_shot", "شلیک کن");
}

TEST_F(Cards, MarkASeatUntilTheyAreRemoved) {
    Tell(Timed<RedCarpetAnnouncementResponse>(12));
    loop.Run(2);
    Picture("card_choosing");
    TellAgain(GreenPathSelectionResult{{.PlayerId = 6}});
    Tell(FinalShotAssignmentAnnouncementResponse{{.PlayerId = 8}});
    Tell(RedCarpetSelectionResponse{{.PlayerId = 2}});
    Picture("card_effects");
    Tell(DayToNightTransitionResponse());
    Settle();
    EXPECT_FALSE(world.Find<TableNoticeView>());
    EXPECT_TRUE(HasIcon(2) && HasIcon(6) && HasIcon(8));
    Tell(RemoveRedCarpetEffectResponse{{.PlayerId = 2}});
    Tell(RemoveGreenPathEffectResponse{{.PlayerId = 6}});
    TellAgain(RemoveFinalShotEffectResponse{{.PlayerId = 8}});
    Settle();
    EXPECT_FALSE(HasIcon(2) || HasIcon(6) || HasIcon(8));
}

TEST_F(Cards, VertigoComesAfterItsBannerUnlessItIsOverByThen) {
    Tell(VertigoSelectionResponse());
    loop.Run(4);
    EXPECT_FALSE(IsDizzy());
    loop.Run(2.5);
    EXPECT_TRUE(IsDizzy());
    Picture("card_vertigo_overlay");
    Tell(RemoveVertigoResponse());
    Tell(VertigoSelectionResponse());
    Tell(RemoveVertigoResponse());
    loop.Run(8);
    EXPECT_FALSE(IsDizzy());
    TellAgain(VertigoSelectionResponse());
    EXPECT_TRUE(IsDizzy());
    Tell(FinishGameResponse());
    loop.Run(1);
    EXPECT_FALSE(IsDizzy()) << "it would lie over the roles";
}

TEST_F(Cards, BeautifulMindGuessesAnyRoleButTheOwnInTime) {
    model.MyRole = RoleType::DoctorRoleType;
    Offer<BeautifulMindUseAbilityResponse>();
    TapSeat(2);
    loop.Run(14, 0.1);
    EXPECT_EQ(world.FindAll<GuessRoleButtonView>().size(), 9u) << "whoever is chosen when the time is over counts";
    Tell(DayToNightTransitionResponse());
    Settle();
    EXPECT_FALSE(world.Find<GuessRolePopupView>());

    Offer<BeautifulMindUseAbilityResponse>();
    TapSeat(5);
    Tap("انتخاب");
    Picture("card_guess");
    EXPECT_EQ(world.FindAll<GuessRoleButtonView>().size(), 9u);
    Tap(GetText(RoleType::GodFatherRoleType));
    const auto guesses = Sent<BeautifulMindUseAbilityRequest>();
    ASSERT_EQ(guesses.size(), 1u);
    EXPECT_EQ(guesses[0].TargetId, 5);
    EXPECT_EQ(guesses[0].Role, RoleType::GodFatherRoleType);
}

TEST_F(Cards, OnlyARightGuessStaysAtTheSeat) {
    for (bool correct : {false, true}) {
        Tell(BeautifulMindResultResponse{.PlayerId = 4, .Role = RoleType::MayorRoleType, .IsCorrect = correct});
        TellAgain(
            BeautifulMindResultResponse{.PlayerId = 7, .Role = RoleType::GodFatherRoleType, .IsCorrect = correct});
        loop.Run(1.5);
        Picture(correct ? "card_guess_right" : "card_guess_wrong");
        loop.Run(4);
        EXPECT_EQ(bool(At<RevealedRoleView>(4)), correct);
        EXPECT_EQ(bool(At<RevealedRoleView>(7)), correct);
        EXPECT_EQ(model.RevealedRoles, (std::map<int, RoleType>{{4, RoleType::MayorRoleType}}));
    }
    Picture("card_guess_seat");
}

}  // namespace
}  // namespace match
