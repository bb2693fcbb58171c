#include "assets/download/file_persistent_asset_store.h"
#include "assets/emotes/emote_asset_service.h"
#include "assets/images/picture_sign.h"
#include "engine/kernel/resources.h"
#include "foundation/settings/restriction_service.h"
#include "inventory/wallet/wallet_feature_initializer.h"
#include "match/roles/cards/card_views.h"
#include "match/seats/emotes/emote_view.h"
#include "match/seats/emotes/player_emote_button_view.h"
#include "match/seats/emotes/popup_select_emote.h"
#include "match/seats/shop/purchase_result_presenters.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/widgets/identity_views.h"
#include "matchside/items/match_item_container.h"
#include "matchside/items/match_item_feature_initializer.h"
#include "shop/in_game/in_game_shop_ports.h"
#include "test/assets/packs.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"
#include "ui/toasts/toasts.h"

using engine::Json;
using foundation::ServiceLocator;

namespace match {
namespace {

/// Every emote costs 500 coins, and its coupon bears its name.
struct TableEmotes : test::MatchTest {
    TableEmotes() {
        test::AddMainServer();
        http.others = {.status = 404};
        inventory::MockedWalletFeatureInitializer::Install();
        matchside::MockedMatchItemFeature::Install();
        matchside::MockedDataManagerService::Preload();
        Hold(700);
        TellAgain(StartMessage());
        TellAgain(DayAnnouncementResponse{.Day = 2});
        Settle(3);
    }
    static inventory::InventoryWalletContainer& Wallet() {
        return ServiceLocator::Find<inventory::InventoryWalletContainer>();
    }
    static void Hold(int coins) { Wallet().InitializeCurrencies({{1, "coin", coins}, {2, "gem", 5}, {3, "egg", 1}}); }
    void BeginTurn() {
        Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(4, 300)});
        Settle(2);
    }
    void TapButtonOf(int seat) {
        engine::Node& button = ButtonOf(seat).GetNode().FindBelow<engine::Button>()->GetNode();
        button.name = "EmoteButton" + std::to_string(seat);
        Tap(button.name);
    }
    PlayerEmoteButtonView& ButtonOf(int seat) {
        return world.Find<PlayerInfoVornViewFactory>()->GetView<PlayerEmoteButtonView>(seat);
    }
    std::string IconOf(int seat) { return ButtonOf(seat).GetNode().Named("Icon")->Find<engine::Image>()->sprite.name; }
    void Throw(int sender, int receiver, const std::string& name) {
        Tell(PlayerEmoteResponse{.PlayerId = sender, .EmoteName = name, .ReceiverId = receiver});
    }
    bool IsMenuOpen() { return world.Find<Popup_SelectEmote>() != nullptr; }
    engine::Node& ButtonForEgg() { return *world.Find<Popup_SelectEmote>()->GetNode().Named("Emote_egg"); }
    bool CanThrowEgg() { return ButtonForEgg().FindBelow<engine::Button>()->interactable; }
    std::string PriceOfEgg() { return ButtonForEgg().FindBelow<engine::Label>()->Text(); }
    /// An emote whose icon comes after some seconds, and whose animation never does.
    void AddSlowEmote(const std::string& name, double seconds) {
        http.On("GET", "/icon.png", {.body = engine::Resources::Text("art/emote_kiss.png"), .delay = seconds});
        Json emote = Json::Parse(R"({"version": 1, "icon": "http://cdn.test/icon.png",
                                     "content": {"type": "spine", "url": "http://cdn.test/emote.zip"}})");
        emote.Set("id", name);
        Json list = Json::Array();
        list.Add(emote);
        ServiceLocator::Find<assets::EmoteAssetService>().SetRemoteEntries(Json{{"emotes", list}});
    }

    test::FakeHttp http;
};

TEST_F(TableEmotes, AnEmoteIsAskedForAndPaidWhenItsEchoArrives) {
    TapButtonOf(3);
    EXPECT_FALSE(IsMenuOpen()) << "nobody speaks yet";
    BeginTurn();
    TapButtonOf(3);
    Tap("Emote_tomato");
    const auto sent = Sent<PlayerEmoteRequest>();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(std::tie(sent[0].requesterId, sent[0].EmoteName, sent[0].EmoteId, sent[0].ReceiverId),
              std::make_tuple(0, "tomato", "5", 3));
    EXPECT_FALSE(IsMenuOpen());
    EXPECT_EQ(Wallet().AmountOf("coin"), 700);

    Throw(2, 0, "bomb");
    Throw(0, 42, "bomb");
    Throw(0, 3, "tomato");
    EXPECT_EQ(Wallet().AmountOf("coin"), 200);
    EXPECT_EQ(IconOf(3), "ph_emote");
    Settle(10);
    EXPECT_EQ(IconOf(3), "emote_tomato");
    EXPECT_EQ(IconOf(0), "emote_bomb");
    EXPECT_FALSE(world.Find<EmoteView>());
}

TEST_F(TableEmotes, ACouponIsShownForOneThrowOnly) {
    BeginTurn();
    TapButtonOf(3);
    const std::string withCoupon = PriceOfEgg();
    Tap("Emote_egg");
    Settle();
    TapButtonOf(3);
    EXPECT_FALSE(CanThrowEgg()) << "its coupon is on its way";
    Throw(0, 3, "egg");
    Settle();
    EXPECT_TRUE(CanThrowEgg());
    EXPECT_NE(PriceOfEgg(), withCoupon);
}

TEST_F(TableEmotes, ThePlayerIsToldOfAnEmoteThatGetsNoEcho) {
    const auto isTold = [this] { return Shows("به میز نرسید"); };
    BeginTurn();
    TapButtonOf(3);
    Tap("Emote_egg");
    Throw(0, 3, "egg");
    EXPECT_FALSE(test::RunUntil(isTold, 8, 0.1));

    TapButtonOf(3);
    Tap("Emote_tomato");
    Throw(2, 3, "tomato");  // somebody else's
    EXPECT_FALSE(test::RunUntil(isTold, 8, 0.1)) << "the link is slow, and it may still fly";
    foundation::Raise(PongReceivedEvent());
    EXPECT_TRUE(test::RunUntil(isTold, 8, 0.1));
    EXPECT_EQ(Wallet().AmountOf("coin"), 700);
}

TEST_F(TableEmotes, AnEmoteThatLiesOnlyOnTheDiskPlaysItsHitOnTheFirstThrow) {
    AddSlowEmote("pie", 60);
    const assets::OnlineAssetEntry entry{.Url = "http://cdn.test/emote.zip", .Version = "1"};
    const std::string picture = engine::Resources::Text("art/emote_kiss.png");
    const test::Files pack{{"cat.json", test::kSkeleton}, {"cat.atlas", test::kAtlas}, {"cat.png", picture}};
    assets::FilePersistentAssetStore("EmoteCache").Write("emote_spine_pie", entry.Stamp(), test::Zip(pack));

    Throw(2, 3, "pie");
    EXPECT_TRUE(RunUntil([this] {
        auto* thrown = world.Find<EmoteView>();
        return thrown && thrown->GetNode().FindBelow<engine::SkeletonGraphic>()->GetNode().Active();
    }));
}

TEST_F(TableEmotes, TheMatchsEndClosesTheMenu) {
    BeginTurn();
    TapButtonOf(3);
    ASSERT_TRUE(IsMenuOpen());
    Tell(FinishGameResponse());
    Settle(2);
    EXPECT_FALSE(IsMenuOpen());
}

TEST_F(TableEmotes, TheMenuFitsTheScreenAtEverySeat) {
    BeginTurn();
    const engine::Area screen = world.Find<MatchScreen>()->popups->rect.WorldBounds();
    for (int seat = 0; seat < 10; ++seat) {
        TapButtonOf(seat);
        ASSERT_TRUE(IsMenuOpen()) << seat;
        auto& menu = *world.Find<Popup_SelectEmote>();
        for (auto corner : menu.GetNode().At("Panel").rect.WorldCorners())
            EXPECT_TRUE(screen.Contains(corner)) << seat;
        Picture("emote_menu_" + std::to_string(seat));
        menu.ClosePopup();
        Settle();
    }
}

TEST_F(TableEmotes, WithoutCoinsOnlyCouponsCountUnlessThereIsAShop) {
    struct Shop final : engine::Object, shop::InGameShopController {
        engine::Task<bool> GetFeatureAvailability() override { co_return true; }
        void OpenPopup() override { ++opened; }
        int opened = 0;
    };
    Hold(499);
    BeginTurn();
    TapButtonOf(7);
    Picture("emote_menu_poor");
    Tap("Emote_tomato");
    Tap("Emote_egg");
    ASSERT_EQ(Sent<PlayerEmoteRequest>().size(), 1u);
    EXPECT_EQ(Sent<PlayerEmoteRequest>()[0].EmoteName, "egg");

    auto& shop = ServiceLocator::Register(engine::Make<Shop>());
    for (auto control : {"Emote_tomato", "Plus"}) {
        TapButtonOf(7);
        Tap(control);
        EXPECT_FALSE(IsMenuOpen());
    }
    EXPECT_EQ(shop.opened, 2);
    EXPECT_EQ(Sent<PlayerEmoteRequest>().size(), 1u);
}

TEST_F(TableEmotes, NewcomersAndEliminatedPlayersGetNoMenuAndTheNightClosesIt) {
    BeginTurn();
    foundation::SetData<foundation::MinMatchCountToSendEmote>(5);
    foundation::SetData<foundation::TotalPlayedGamesCount>(2);
    TapButtonOf(1);
    EXPECT_TRUE(Shows("پس از انجام ۳ دست"));
    EXPECT_FALSE(IsMenuOpen());

    foundation::SetData<foundation::TotalPlayedGamesCount>(5);
    TapButtonOf(1);
    EXPECT_TRUE(IsMenuOpen());
    Tell(DayToNightTransitionResponse());
    Tell(NightAnnouncementResponse());
    Settle(10);
    EXPECT_FALSE(IsMenuOpen());

    MatchObjects::TryFind<GameModel>()->EliminatedPlayers.insert(0);
    BeginTurn();
    EXPECT_FALSE(ButtonOf(1).GetNode().FindBelow<engine::Button>()->interactable);
}

TEST_F(TableEmotes, OnlyAHitStaysAtAFaceWhileNobodyMayThrow) {
    const auto isSeen = [this](int seat) {
        return ButtonOf(seat).GetNode().Named("Icon")->Find<engine::Image>()->OnScreen();
    };
    EXPECT_FALSE(isSeen(3));
    BeginTurn();
    EXPECT_TRUE(isSeen(3));
    Throw(2, 3, "tomato");
    Settle(10);
    Tell(DayToNightTransitionResponse());
    Tell(NightAnnouncementResponse());
    Settle(10);
    EXPECT_TRUE(isSeen(3));
    EXPECT_FALSE(isSeen(4));
}

TEST_F(TableEmotes, ATapOnAFaceIsNotLostOnAButtonThatIsOff) {
    int taps = 0;
    auto* seats = world.Find<PlayerInfoVornViewFactory>();
    seats->GetView<AvatarIconView>(3).SetOnClickAction({seats, [&] { ++taps; }});
    TapButtonOf(3);
    EXPECT_EQ(taps, 1);
    BeginTurn();
    TapButtonOf(3);
    EXPECT_EQ(taps, 1);
    EXPECT_TRUE(IsMenuOpen());
}

TEST_F(TableEmotes, AnEmoteFliesBelowTheCardThatIsShownToAll) {
    auto& card = world.Find<MatchScreen>()->Create<LastMoveDistributeCardView>();
    Throw(4, 2, "tomato");
    auto* emote = world.Find<EmoteView>();
    ASSERT_TRUE(emote);
    ASSERT_EQ(emote->GetNode().Parent(), card.GetNode().Parent());
    EXPECT_LT(emote->GetNode().Index(), card.GetNode().Index());
}

TEST_F(TableEmotes, AReplayOnlyRestoresTheIconsAndASpectatorNeverPays) {
    TellAgain(PlayerEmoteResponse{.PlayerId = 0, .EmoteName = "axe", .ReceiverId = 5});
    PlayerEmoteResponse many{.PlayerId = 0, .EmoteName = "axe", .ReceiverId = 6};
    for (auto [receiver, name] : {std::pair{1, "egg"}, {42, "egg"}, {2, "unknown"}, {3, ""}, {1, "soda"}})
        many.EmoteRecordData.push_back({.ReceiverId = receiver, .EmoteName = name});
    TellAgain(many);
    EXPECT_FALSE(world.Find<EmoteView>());
    Settle(2);
    EXPECT_EQ(IconOf(5), "emote_axe");
    EXPECT_EQ(IconOf(1), "emote_soda");
    EXPECT_EQ(IconOf(2), "ph_emote");
    EXPECT_EQ(IconOf(6), "ph_emote");

    MatchObjects::TryFind<GameModel>()->IsSpectator = true;
    Throw(0, 3, "tomato");
    EXPECT_EQ(Wallet().AmountOf("coin"), 700);
}

TEST_F(TableEmotes, NoneFliesInARestrictedBuild) {
    struct Restricted final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    ServiceLocator::Register(engine::Make<Restricted>());
    Throw(1, 2, "tomato");
    EXPECT_FALSE(world.Find<EmoteView>());
}

TEST_F(TableEmotes, AnEmoteThatIsNotDownloadedFliesAsItsIconAndIsNotSent) {
    AddSlowEmote("kiss", 8);
    Throw(1, 2, "kiss");
    Throw(1, 3, "kiss");
    loop.Run(3.5);
    const auto hasBadge = [this](int seat) {
        return ButtonOf(seat).GetNode().FindBelow<assets::RetryBadge>()->Enabled();
    };
    EXPECT_TRUE(hasBadge(2));
    const std::string silhouette = IconOf(2);
    Throw(1, 3, "egg");
    Settle(15);
    EXPECT_FALSE(hasBadge(2));
    EXPECT_NE(IconOf(2), silhouette);
    EXPECT_EQ(IconOf(3), "emote_egg") << "the late icon must not replace a newer emote";

    ServiceLocator::Register(engine::Make<ui::ToastController>());
    BeginTurn();
    TapButtonOf(3);
    Picture("emote_menu_failed");
    Tap("Emote_kiss");
    EXPECT_TRUE(IsMenuOpen());
    EXPECT_TRUE(Sent<PlayerEmoteRequest>().empty());
}

TEST_F(TableEmotes, WithoutItemsTheMenuSaysSo) {
    ServiceLocator::Find<matchside::MatchItemInitializerService>().InitializeMatchItems({});
    MatchObjects::TryFind<PlayerEliminationViewManager>()->EliminateWithFastForward(1);
    BeginTurn();
    TapButtonOf(1);
    EXPECT_TRUE(Shows("ایموتی در دسترس نیست"));
    Picture("emote_menu_empty");
}

TEST_F(TableEmotes, EachBoughtItemFliesToTheOwnSeat) {
    auto& succeeded = *MatchObjects::TryFind<SucceedPurchaseResultPresenter>();
    succeeded.Present("unknown", 2);
    succeeded.Present("Gem", 3);
    EXPECT_EQ(Root().FindAll<ShopItemView>().size(), 3u);
    Settle(2);
    EXPECT_FALSE(world.Find<ShopItemView>());
    MatchObjects::TryFind<FailedPurchaseResultPresenter>()->Present();
    Settle();
    EXPECT_TRUE(Shows("خرید انجام نشد"));
}

}  // namespace
}  // namespace match
