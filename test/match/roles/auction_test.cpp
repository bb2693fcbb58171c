#include "inventory/wallet/currencies_image_config.h"
#include "match/roles/auction/special_challenge_config.h"
#include "match/roles/auction/special_challenge_simulator.h"
#include "match/seats/widgets/identity_views.h"
#include "match/transport/contract/requests.h"
#include "match/transport/contract/votes.h"
#include "test/support/played_match_test.h"
#include "test/support/reactions.h"

namespace match {
namespace {

using foundation::ServiceLocator;
using test::RunFor;
using Reason = CannotBuySpecialChallengeReason;

std::vector<Inventory::Currency> Coins(int amount) { return {{.name = "coin", .amount = amount}}; }

/// We have seat 0, 150 coins and 7 gems.
struct Auction : test::MatchTest {
    Auction() {
        ServiceLocator::Register(engine::Make<inventory::CurrenciesImageConfig>());
        wallet.InitializeCurrencies({{3, "star", 9}, {2, "Gem", 7}, {1, "coin", 150}});
        EnterMatch();
        StartGame();
        RunFor(8);
        Tell(DayAnnouncementResponse{.Day = 1});
        RunFor(6);
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3, 120)});
        RunFor(2);
    }
    void OpenAuction(std::vector<Inventory::Currency> price = Coins(100)) {
        Tell(SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = std::move(price)});
        Settle();
    }
    void Bid(int seat, int nextPrice) {
        Tell(SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = seat,
                                                 .nextChallengePriceOptions = Coins(nextPrice)});
    }
    void TapIcon() { Tap("AuctionButton"); }
    std::size_t Bids() const { return Sent<BidOnSpecialChallengeRequest>().size(); }
    engine::Node& Icon() { return world.Find<SpecialChallengeIconView>(true)->GetNode(); }
    SpecialChallengePopupView* Popup() { return world.Find<SpecialChallengePopupView>(true); }
    std::string Badge() {
        auto& text = *Icon().Named("SeatBadgeText");
        return text.Active() ? text.Find<engine::Label>()->Text() : "";
    }
    std::size_t Effects() { return Icon().Named("BidEffectParent")->Children().size(); }

    inventory::InventoryWalletContainer& wallet =
        ServiceLocator::Register(engine::Make<inventory::InventoryWalletContainer>());
};

TEST_F(Auction, TheBubbleCoversNoFace) {
    OpenAuction();
    TapIcon();
    for (const bool isOwned : {false, true}) {  // with an owner it is larger
        if (isOwned) Bid(8, 140);
        RunFor(2);
        const engine::Area bubble = Popup()->GetNode().Named("BubbleBackgroundImage")->rect.WorldBounds();
        for (auto* face : world.FindAll<AvatarIconView>())
            EXPECT_FALSE(bubble.Overlaps(face->GetNode().rect.WorldBounds())) << face->GetNode().Path();
    }
}

TEST_F(Auction, ItsMessageLeavesTheOwnRoleReadableInOnesTurn) {
    test::SwitchReactionsOn();  // their buttons lift the role
    EnterMatch();
    TellAgain(StartMessage());
    TellAgain(RoleDistributionResponse{.Role = RoleType::DetectiveRoleType});
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0, 120)});
    RunFor(6);
    OpenAuction();
    TapIcon();
    Bid(0, 140);
    RunFor(1.5);
    const auto boundsOf = [&](const char* node) { return Root().Named(node)->rect.WorldBounds(); };
    EXPECT_FALSE(boundsOf("ToastView").Overlaps(boundsOf("RoleDescriptionText")));
}

TEST_F(Auction, APlayerBuysIsOutbidBuysAgainAndWins) {
    OpenAuction();
    TapIcon();
    EXPECT_TRUE(Shows("اولین بازیکنی که دکمه را بزند"));
    EXPECT_EQ(Popup()->GetNode().FindAll<SpecialChallengeCurrencyPill>().size(), 2u);
    Picture("auction_introduction");
    Tap("BuyButton");
    Tap("BuyButton");
    EXPECT_EQ(Bids(), 1u) << "the second tap came while the first was waiting";

    Tell(UpdateInventoryResponse{.newInventory = Coins(50)});
    Bid(0, 120);
    EXPECT_EQ(Badge(), "") << "the token is still in the air";
    Picture("auction_flight");
    RunFor(1.5);
    EXPECT_EQ(Badge(), "۱");
    EXPECT_TRUE(Shows("شما صاحب فعلی چالش ویژه شدید."));
    EXPECT_TRUE(Shows("۱۲۰"));
    EXPECT_EQ(wallet.AmountOf("coin"), 50);

    Bid(8, 140);
    Tell(UpdateInventoryResponse{.newInventory = Coins(150)});
    RunFor(2);
    EXPECT_EQ(Badge(), "۹");
    EXPECT_TRUE(Shows("صاحب چالش ویژه عوض شد"));
    Picture("auction_outbid");
    Tap("BuyButton");
    EXPECT_EQ(Bids(), 2u) << "the refund made it affordable";

    Bid(0, 160);
    Tell(SpecialChallengeAuctionWonResponse{.winnerPlayerId = 0});
    RunFor(0.8);
    Picture("auction_won");
    RunFor(3);
    EXPECT_FALSE(Popup()->IsOpen());
    EXPECT_EQ(Icon().Named("IconRoot")->rect.scale.x, SpecialChallengeIconView::kBaseScale);
    EXPECT_EQ(Effects(), 0u);
    TapIcon();
    EXPECT_FALSE(Popup()->IsOpen());

    Tell(SpecialChallengeSpeakingResponse{.PlayerTurnDto = Turn(0)});
    Settle();
    EXPECT_FALSE(Popup());
    EXPECT_EQ(Badge(), "۱");
    Tell(SpecialChallengeAuctionEndedResponse());
    Settle();
    EXPECT_FALSE(Icon().Active());
}

TEST_F(Auction, OnlyAnAffordablePriceIsBid) {
    const std::pair<std::vector<Inventory::Currency>, bool> prices[] = {
        {Coins(150), true},  {{{.name = "GEM", .amount = 7}, {.name = "coin", .amount = 999}}, true},
        {{}, true},          {{{.name = "ruby", .amount = 0}}, true},
        {Coins(151), false}, {{{.name = "ruby", .amount = 1}}, false}};
    for (auto& [price, affordable] : prices) {
        server->sent.clear();
        OpenAuction(price);
        TapIcon();
        Tap("BuyButton");
        EXPECT_EQ(Bids(), affordable);
        EXPECT_EQ(Shows("موجودی شما برای خرید چالش ویژه کافی نیست."), !affordable);
    }
    Picture("auction_too_dear");
}

TEST_F(Auction, ARefusalOrSilenceFreesTheButtonAgain) {
    SpecialChallengeRemoteConfigCache::SetRawJson(R"({"auto_hide_seconds": 60})");
    const std::pair<Reason, const char*> refusals[] = {
        {Reason::AuctionClosed, "به پایان رسیده"},    {Reason::IsMutedByPsychiatrist, "مجاز به صحبت"},
        {Reason::AlreadyBought, "هم اکنون صاحب"},     {Reason::InsufficientBidCredit, "کافی نیست"},
        {Reason::SomeBodyElseOnTheDeal, "فرد دیگری"}, {Reason::YourBidProcessing, "خرید قبلی شما"},
        {Reason::IsDead, "با خطا مواجه شد"},          {Reason(77), "با خطا مواجه شد"}};
    OpenAuction();
    TapIcon();
    for (auto& [reason, text] : refusals) {
        Tap("BuyButton");
        TellAgain(CannotBuySpecialChallengeResponse{.reason = reason});
        Settle();
        EXPECT_FALSE(Shows(text));
        Tell(CannotBuySpecialChallengeResponse{.reason = reason});
        Settle();
        EXPECT_TRUE(Shows(text)) << text;
        RunFor(3);
    }
    EXPECT_EQ(Bids(), std::size(refusals));
    Tap("BuyButton");
    RunFor(6);
    Tap("BuyButton");
    EXPECT_EQ(Bids(), std::size(refusals) + 2);
}

TEST_F(Auction, ThePopupClosesWhenIdleAndComesBackWhole) {
    OpenAuction();
    TapIcon();
    RunFor(3);
    Bid(2, 120);
    RunFor(3);
    EXPECT_TRUE(Popup()->IsOpen()) << "a bid starts the wait again";
    RunFor(1.5);
    EXPECT_FALSE(Popup()->IsOpen());

    OpenAuction();
    TapIcon();
    Bid(2, 120);
    TapIcon();  // while its content is away for the change of colour
    EXPECT_FALSE(Popup()->IsOpen());
    Bid(4, 140);
    TapIcon();
    EXPECT_EQ(Popup()->GetNode().Named("OwnerSection")->rect.scale.x, 1);
    EXPECT_EQ(Popup()->GetNode().Named("OwnerNameText")->FindBelow<engine::Label>()->Text(), "Sam_77");
    EXPECT_TRUE(Shows("۱۴۰"));
    Picture("auction_short");
    Tell(SpecialChallengeAuctionEndedResponse());
    loop.Frame();
    EXPECT_FALSE(Popup());
}

TEST_F(Auction, AReplayRestoresTheStateQuietly) {
    TellAgain(SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = Coins(100)});
    TellAgain(SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = 0, .nextChallengePriceOptions = Coins(120)});
    EXPECT_EQ(Badge(), "۱");
    TellAgain(SpecialChallengeAuctionWonResponse{.winnerPlayerId = 0});
    EXPECT_EQ(Effects(), 0u);
    EXPECT_FALSE(world.Find<ToastView>());
    EXPECT_EQ(SpecialChallengeAuctionDescriptionConfig::GetAuctionOpenCount(), 0);
    TellAgain(SpecialChallengeAuctionEndedResponse());
    EXPECT_FALSE(Icon().Active());
}

TEST_F(Auction, WhoIsOutOnlyLooksOnAndASpectatorSeesNothing) {
    auto& model = *MatchObjects::TryFind<GameModel>();
    model.EliminatedPlayers.insert(0);
    OpenAuction();
    TapIcon();
    EXPECT_FALSE(Popup());
    Picture("auction_for_others");
    Bid(4, 120);
    EXPECT_EQ(Badge(), "۵");
    EXPECT_EQ(Effects(), 0u);
    Bid(99, 140);
    EXPECT_EQ(Badge(), "");
    Tell(SpecialChallengeAuctionEndedResponse());

    model.EliminatedPlayers.clear();
    model.IsSpectator = true;
    OpenAuction();
    Bid(0, 120);
    EXPECT_FALSE(Icon().Active());
    EXPECT_FALSE(world.Find<ToastView>()) << "the seat that a spectator looks from is not theirs";
}

TEST_F(Auction, TheHandBeckonsWheneverOneOpens) {
    for (int day = 1; day <= 2; ++day) {
        SCOPED_TRACE(day);
        Tell(SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = Coins(100)});
        RunFor(0.2);
        EXPECT_NE(Icon().Named("IconRoot")->rect.rotation, 0);
        RunFor(5);
        Tell(SpecialChallengeAuctionEndedResponse());
        Tell(DefenseVotingAnnouncementResponse());  // follows at once
        RunFor(5);
    }
}

TEST_F(Auction, AFlightEndsOnceEvenIfItIsLate) {
    OpenAuction();
    int completed = 0;
    auto& icon = *Icon().Find<SpecialChallengeIconView>();
    icon.PlayBidEffectFromSeat(Icon(), {&icon, [&] { ++completed; }});
    RunFor(3);
    EXPECT_EQ(completed, 1);
    icon.PlayBidEffectFromSeat(Icon(), {&icon, [&] { ++completed; }});
    icon.BidEffectParent().DestroyChildren();
    RunFor(1.8);
    EXPECT_EQ(completed, 1);
    RunFor(0.2);
    EXPECT_EQ(completed, 2);
}

TEST_F(Auction, TheServersAmountsWin) {
    Tell(UpdateInventoryResponse{.newInventory = {{.name = "COIN", .amount = 900},
                                                  {.name = "gem", .amount = -3},
                                                  {.name = "ruby", .amount = 5}}});
    EXPECT_EQ(wallet.AmountOf("coin"), 900);
    EXPECT_EQ(wallet.AmountOf("gem"), 0);
    EXPECT_EQ(wallet.RetrieveAllCurrencies().size(), 3u);
}

TEST_F(Auction, TheServerMayChangeTextsAndHowOftenTheRulesAreExplained) {
    constexpr auto kFull = "اولین بازیکنی", kBrief = "نوبت صحبت اضافه بگیرید";
    const std::pair<const char*, const char*> auctions[] = {
        {R"({"introduction_limit": 1})", kFull},
        {R"({"introduction_limit": 1})", kBrief},
        {R"({"introduction_limit": -2, "texts": {"introduction_description_first_times": ""}})", kFull},
        {"{broken", kBrief},
        {R"({"texts": {"introduction_description_later_times": "حراج"}})", "حراج"}};
    for (auto [config, description] : auctions) {
        SpecialChallengeRemoteConfigCache::SetRawJson(config);
        OpenAuction();
        TapIcon();
        EXPECT_TRUE(Shows(description)) << config;
    }
}

TEST_F(Auction, TheTestRigPlaysAnAuctionWithoutAMatch) {
    world.Define("Rig", [](engine::Node& root) { engine::Templates::Build(SpecialChallengeTestRig::kScene, root); });
    world.Load("Rig");
    Settle();
    Tap("RunFullFlow");
    TapIcon();
    RunFor(2);
    EXPECT_EQ(Badge(), "۲") << "there is no seat to fly from";
    RunFor(1.5);
    Picture("auction_rig");
    RunFor(6);
    EXPECT_EQ(Badge(), "۴");
    RunFor(6);
    EXPECT_FALSE(Icon().Active());
}

struct PlayedAuction : test::PlayedMatchTest {
    bool IconIs(const std::string& style) {
        auto* icon = world.Find<SpecialChallengeIconView>();
        return icon && icon->GetNode().Named("IconImage")->Find<engine::Panel>()->style == style;
    }
};

TEST_F(PlayedAuction, WhoComesBackFindsItAsItStands) {
    Deal(5);
    for (auto* style : {"badge.gold", "badge.violet", "badge.green"}) {
        ASSERT_TRUE(PlayUntil([&] { return IconIs(style); })) << style;
        EnterMatch();
        Settle();
        EXPECT_TRUE(IconIs(style)) << style;
    }
    ASSERT_TRUE(PlayUntil([&] { return !world.Find<SpecialChallengeIconView>(); }));
    EnterMatch();
    Settle();
    EXPECT_FALSE(world.Find<SpecialChallengeIconView>(true));
}

}  // namespace
}  // namespace match
