#include "account/auth/user_account_manager.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "inventory/loans/loan_item_initializer.h"
#include "inventory/screen/inventory_main.h"
#include "inventory/screen/model/pin_policies.h"
#include "inventory/screen/server/player_repository.h"
#include "inventory/screen/views/item_views.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/main_server_request.h"
#include "practice/wardrobe/selections.h"
#include "test/support/home_test.h"

using namespace inventory;
using namespace foundation;
using namespace std::chrono_literals;
using engine::Json;
using Lines = std::vector<std::string>;

namespace {

constexpr auto kWear = "POST /api/player/inventory/section/decorative/select-items/";
constexpr auto kFill = "POST /api/player/inventory/section/table-item/select-items/";
constexpr auto kFree = "POST /api/player/inventory/section/table-item/deselect-items/";
constexpr auto kSortStickers = "POST /api/player/inventory/section/sticker/prioritize-items/";
constexpr auto kExpiredTitle = "پایان زمان";

struct InventoryScreen : test::HomeTest {
    void SetUp() override { ComeHome(); }

    /// In a new popup, so that everything is loaded again.
    void OpenAnew(bool isMock = false) {
        Popups().CloseAllPopups();
        Settle();
        auto* popup = Popups().OpenPopupUntyped(*engine::Type::Find("Popup_InventoryPreview"));
        popup->GetNode().FindBelow<InventoryMain>()->isMock = isMock;
        Tap("InventoryButton");
        Settle();
    }
    void OpenTab(const std::string& name) {
        OpenAnew();
        Tap(name);
    }
    bool IsOpen() { return Has("CloseInventory"); }

    template <class View> Lines Slugs() {
        Lines slugs;
        for (auto* view : world.FindAll<View>())
            if (auto& slug = view->Shown()->Slug; !slug.empty()) slugs.push_back(slug);  // the plus slot has none
        return slugs;
    }
    Lines Pins() { return Slugs<PinView>(); }
    Lines Listed() { return Slugs<ListItemVornView>(); }

    void Use(const std::string& slug) {
        engine::Node& cell = *world.Find<InventoryMain>()->GetNode().Named("Item_" + slug);
        engine::Pointer::Tap(cell);
        Settle();
        engine::Pointer::Tap(*cell.Named("UseButton"));
        Settle();
    }
    /// `miss` is the distance from the pin's middle.
    void DropGhostOnPin(std::size_t index, engine::Vec2 miss = {}) {
        const auto ghosts = world.FindAll<ItemFace>();
        const engine::Node& pin = world.FindAll<PinView>().at(index)->GetNode();
        const engine::Vec2 target = engine::LocalToScreen(pin, pin.rect.Local().Center() + miss);
        engine::Pointer::Down(engine::LocalToScreen(ghosts.back()->GetNode(), {}));
        engine::Pointer::Move(target);
        Picture("inventory_drag");
        engine::Pointer::Up(target);
        Settle();
    }
    void PutOnTable(const std::string& name) {
        Tap("AddToggle");
        Use("table-item-" + name);
    }

    void Lend(const std::string& currency, const char* duration) {
        const Json item{{"amount", 1}, {"currency", {{"name", currency}}}, {"possession_duration", duration}};
        server.players.Reward(me, {{"items", Json::Array({item})}});
        Result(ServiceLocator::Find<WalletDataGetterRequestService>().Refresh());
        ServiceLocator::Find<LoanItemInitializer>().NotifyInventoryChanged();
        Settle(2);
    }
    Json Worn(const char* place) { return practice::WornBy(server, me)[place]; }
};

TEST_F(InventoryScreen, AStickerDraggedOntoAPinIsKept) {
    Lines counted;
    Listen<InventoryGameEvent>(&Root(), [&](const InventoryGameEvent& event) { counted.push_back(event.CustomId); });
    OpenAnew();
    Picture("inventory_stickers");
    const Lines before = Pins();
    ASSERT_EQ(before.size(), 8u);

    Use("fox");
    DropGhostOnPin(1, {105, 0});
    EXPECT_EQ(Pins(), before) << "it only overlapped the pin";
    Tap("CloseInventory");
    EXPECT_TRUE(server.Calls(kSortStickers).empty());

    Tap("InventoryButton");
    Use("party");
    DropGhostOnPin(1);
    PressBack();
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(counted.at(1), "Sticker:party");
    OpenAnew();
    EXPECT_EQ(Pins().at(1), "party");
    EXPECT_THAT(Listed(), testing::Contains(before[1]));

    server.Fail(kSortStickers, practice::Fault::Parse("503 busy x2"));
    Use("fox");
    DropGhostOnPin(2);
    Popups().CloseAllPopups();
    OpenAnew();
    Settle(5);
    EXPECT_EQ(Pins().at(2), "fox") << "it waits for the last save";
}

TEST_F(InventoryScreen, WhatWasChosenDuringAnOutageIsSavedWhenTheServerIsBack) {
    OpenAnew();
    server.Fail(kSortStickers, practice::Fault::Parse("503 busy x1"));
    Use("fox");
    DropGhostOnPin(2);
    Settle(3);
    ASSERT_EQ(server.Calls(kSortStickers).size(), 1u);
    LookAgainSignal::Get().Request();
    Settle(LookAgainSignal::kPauseSeconds + 1);
    EXPECT_EQ(server.Calls(kSortStickers).size(), 2u);
}

TEST_F(InventoryScreen, APictureThatFailedComesLater) {
    const auto isReplaced = [this] {
        return std::ranges::any_of(world.FindAll<ItemArtView>(), [](auto* view) {
            const engine::Image& picture = *view->spriteIcon->icon;
            return picture.GetNode().Active() && picture.sprite.name == "sparkles";
        });
    };
    std::filesystem::remove_all(engine::Folders::Persistent() / "RemoteImageCache");
    server.Fail("GET /pictures/{name}", practice::Fault::Parse("503 busy"));
    OpenTab("تزئینی");
    ASSERT_TRUE(RunUntil(isReplaced, 60));
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return !isReplaced(); }, 40));
}

TEST_F(InventoryScreen, AStickerWithoutArtShowsAWarningUntilItHasSome) {
    OpenAnew();
    auto& pin = *world.Find<StickerPinItemVornView>();
    const StickerViewData whole = *pin.Model();
    StickerViewData torn = whole;
    torn.Art = {};
    pin.Render(torn);
    EXPECT_EQ(pin.BrokenReason(), "sticker visual is null");
    EXPECT_EQ(pin.face->art->spriteIcon->icon->sprite.name, "warning");
    pin.Render(whole);
    EXPECT_FALSE(pin.IsBroken());
}

TEST_F(InventoryScreen, CouponsThatAreNotHeldCanBeArrangedToo) {
    OpenTab("ایموت‌ها");
    Picture("inventory_coupons");
    EXPECT_TRUE(Shows("X2"));
    Use("cake");
    DropGhostOnPin(1);
    Tap("CloseInventory");
    OpenTab("ایموت‌ها");
    EXPECT_EQ(Pins(), (Lines{"tomato", "cake", "axe", "soda", "boxing", "heart", "bomb", "slipper"}));
}

TEST_F(InventoryScreen, WhatIsChosenIsWornAndCanBeTakenOffAgain) {
    server.players.Give(me, "handItem_Golden", 1);
    OpenTab("تزئینی");
    EXPECT_EQ(Listed(), Lines{"decorative_chair_leaf"});
    Use("decorative_chair_leaf");
    Picture("inventory_decorative");
    Tap("قاب");
    EXPECT_TRUE(Shows("چیز دیگری اینجا نداری"));
    Picture("inventory_empty");
    Tap("دست");
    Use("handItem_Golden");
    Tap("CloseInventory");
    EXPECT_EQ(Worn("chair"), Json("chair_leaf"));
    EXPECT_EQ(Worn("hand"), Json("handItem_Golden"));

    Tap("InventoryButton");
    Tap("تزئینی");
    Use("decorative_chair_default");
    Tap("CloseInventory");
    EXPECT_TRUE(Worn("chair").IsNull());
    EXPECT_EQ(server.Calls(kWear).back().body["data"].Size(), 1u) << "the hand has been sent already";
}

TEST_F(InventoryScreen, AChangeWhoseAnswerWasLostCanBeTakenBack) {
    OpenTab("تزئینی");
    server.Fail(kWear, practice::Fault::Parse("drop"));
    Use("decorative_chair_leaf");
    Tap("CloseInventory");
    EXPECT_TRUE(Says("ذخیره نشد"));
    EXPECT_EQ(Worn("chair"), Json("chair_leaf"));
    server.Heal();
    Tap("InventoryButton");
    Tap("تزئینی");
    Use("decorative_chair_default");
    Tap("CloseInventory");
    EXPECT_TRUE(Worn("chair").IsNull());

    OpenAnew();
    const Lines before = Pins();
    server.Fail(kSortStickers, practice::Fault::Parse("drop"));
    Use("fox");
    DropGhostOnPin(1);
    Tap("CloseInventory");
    EXPECT_TRUE(Says("ذخیره نشد"));
    server.Heal();
    Tap("InventoryButton");
    Use(before[1]);
    DropGhostOnPin(1);
    Tap("CloseInventory");
    OpenAnew();
    EXPECT_EQ(Pins(), before);
}

TEST_F(InventoryScreen, TheTablesDaysCloseUpOverSeveralSaves) {
    practice::Selections selections(server, me);
    for (auto [item, day] : {std::pair(501, 2), {502, 4}})
        selections.Select(practice::HoldingKind::TableItem,
                          {{"wallet_item_id", item}, {"selection_config", {{"priority", day}}}});
    OpenTab("رومیزی");
    PutOnTable("rose");
    Picture("inventory_table");
    Tap("CloseInventory");
    EXPECT_EQ(Worn("table"), Json::Array({"rose", "coffee", "rose"}));

    Tap("InventoryButton");
    Tap("رومیزی");
    engine::Pointer::Tap(*world.Find<PinView>()->GetNode().Named("RemoveButton"));
    Tap("CloseInventory");
    EXPECT_EQ(Worn("table"), Json::Array({"coffee", "rose"}));
}

TEST_F(InventoryScreen, ARefusedSaveIsToldAndSentAgainAtTheNextClose) {
    OpenTab("رومیزی");
    PutOnTable("rose");
    Tap("CloseInventory");
    OpenTab("رومیزی");
    server.Fail(kFree, practice::Fault::Parse("503 busy later"));
    Tap("RemoveButton");
    PutOnTable("coffee");
    Tap("CloseInventory");
    EXPECT_TRUE(Says("ذخیره نشد"));
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(server.Calls(kFill).size(), 1u) << "nothing is filled after a failed freeing";

    server.Heal();
    Tap("InventoryButton");
    Tap("CloseInventory");
    EXPECT_EQ(Worn("table"), Json::Array({"coffee"}));
}

TEST_F(InventoryScreen, AChangeIsSavedHoweverThePanelEnds) {
    OpenTab("رومیزی");
    PutOnTable("rose");
    Popups().CloseAllPopups();
    Settle();
    EXPECT_EQ(Worn("table"), Json::Array({"rose"}));

    OpenTab("رومیزی");
    Tap("RemoveButton");
    PutOnTable("coffee");
    server.Fail(kFree, practice::Fault::Parse("late 2"));
    server.Fail(kFill, practice::Fault::Parse("503 x1"));
    Tap("CloseInventory");
    Popups().CloseAllPopups();  // while it saves
    Settle(6);
    EXPECT_EQ(Worn("table"), Json::Array({"coffee"}));

    server.Heal();
    OpenTab("رومیزی");
    Tap("RemoveButton");
    PutOnTable("rose");
    server.Fail(kFill, practice::Fault::Parse("503 busy"));
    Popups().CloseAllPopups();
    EXPECT_TRUE(Says("ذخیره نشد"));
    server.Heal();
    Settle(20);
    EXPECT_EQ(Worn("table"), Json::Array({"coffee"})) << "without another look at the inventory";
    TakeErrors();
}

TEST_F(InventoryScreen, WhatLayOnTheTableComesBackWhenItsSuccessorCannotBePlaced) {
    OpenTab("رومیزی");
    PutOnTable("rose");
    Tap("CloseInventory");
    OpenTab("رومیزی");
    Tap("RemoveButton");
    PutOnTable("coffee");
    server.Fail(kFill, practice::Fault::Parse("503 busy"));
    Popups().CloseAllPopups();
    EXPECT_TRUE(Says("ذخیره نشد"));
    EXPECT_EQ(Worn("table"), Json::Array());
    server.Fail("GET /api/inventory-section/", practice::Fault::Parse("503 busy"));
    OpenAnew();
    Popups().CloseAllPopups();  // a look in vain changes nothing
    server.Heal();
    Settle(10);
    EXPECT_EQ(Worn("table"), Json::Array({"rose"})) << log;

    OpenTab("رومیزی");
    EXPECT_EQ(Pins(), Lines{"table-item-rose"});
    Tap("RemoveButton");
    PutOnTable("coffee");
    server.Fail(kFill, practice::Fault::Parse("503 busy"));
    Settle(2);
    EXPECT_EQ(Worn("table"), Json::Array()) << "a change doesn't wait for the panel's end";
    server.Heal();
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    EXPECT_EQ(Worn("table"), Json::Array({"rose"}));
    TakeErrors();
}

TEST_F(InventoryScreen, TheServerRefusesWhatIsNotHeldOrDoesNotFit) {
    using Selector = PlayerInventoryItemSelector;
    for (auto [kind, item, day] :
         {std::tuple(ItemKind::Decorative, 401, 0), {ItemKind::Decorative, 501, 0}, {ItemKind::TableItem, 501, 9}})
        EXPECT_THROW(Result(Selector::SelectSectionItems(kind, {{item, kNoSelection, day}})), std::runtime_error);
    EXPECT_THROW(Result(Selector::SelectSectionItems(ItemKind::Sticker, {})), std::logic_error);
}

TEST_F(InventoryScreen, AFailedLoadCanBeTriedAgain) {
    for (auto [call, fault] : {std::pair("GET /api/inventory-section/", "500 broken"),
                               {"GET /api/player/inventory/", "garbage"},
                               {"GET /api/player/inventory/", "answer []"}}) {
        server.Fail(call, practice::Fault::Parse(fault));
        OpenAnew();
        Picture("inventory_failed");
        server.Heal();
        Tap("RetryButton");
        EXPECT_EQ(Pins().size(), 8u) << fault;
        EXPECT_FALSE(Has("RetryButton"));
        TakeErrors();
    }
}

TEST_F(InventoryScreen, ItClosesWhileItSlidesInAndWhileItLoads) {
    server.Fail("GET /api/player/inventory/", practice::Fault::Parse("late 8"));
    OpenAnew();
    Picture("inventory_loading");
    Tap("CloseInventory");
    auto& screen = *world.Find<InventoryMain>();
    screen.Open();
    Settle(0.1);
    screen.HandleBack();
    Settle(0.1);
    screen.Open();
    Settle();
    EXPECT_TRUE(IsOpen()) << "the last call wins";
    EXPECT_TRUE(RunUntil([&] { return world.Find<PinView>() != nullptr; }));
}

TEST_F(InventoryScreen, OnlyTheItemsInViewAreBuilt) {
    OpenAnew(/*isMock=*/true);
    Settle(2);
    EXPECT_EQ(Listed().size(), 42u);
    EXPECT_LE(world.FindAll<ItemLook>(true).size(), 24u);
    auto& last = *world.FindAll<ListItemVornView>().back();
    last.GetNode().FindAbove<engine::ScrollView>()->SetVertical(0);
    Settle();
    EXPECT_TRUE(last.IsVisible());
    EXPECT_FALSE(world.Find<ListItemVornView>()->IsVisible());
}

TEST_F(InventoryScreen, LoansThatEndAreToldOnceEachAndLeave) {
    Lend("sticker_cry", "00:00:40");
    Lend("avatar_101", "00:00:40");
    OpenAnew();
    Use("cry");
    DropGhostOnPin(0);
    Picture("inventory_loan");
    EXPECT_TRUE(Shows("00:00:"));
    Settle(40);
    Picture("inventory_expired");
    for (int popup = 0; popup < 2; ++popup) {
        Tap("باشه");
        Settle(1.5);
    }
    EXPECT_EQ(Pins().size(), 8u);
    EXPECT_THAT(Pins(), testing::Not(testing::Contains("cry")));
    EXPECT_THAT(Data<AvatarInventory>(), testing::Not(testing::Contains("101")));
    EXPECT_THAT(Data<StickerInventory>(), testing::Not(testing::Contains("cry"))) << "it would count as bought";
    ServiceLocator::Find<LoanItemInitializer>().NotifyInventoryChanged();
    Settle(3);
    EXPECT_FALSE(Shows(kExpiredTitle));
}

TEST_F(InventoryScreen, ALoanThatWasExtendedOrBoughtDoesNotEnd) {
    for (auto currency : {"sticker_cry", "sticker_hush", "avatar_101", "avatar_102"})
        Lend(currency, "00:00:20");
    server.players.Give(me, "sticker_hush", 1);
    server.players.Give(me, "avatar_102", 1);
    Lend("sticker_cry", "2 00:00:00");
    Lend("avatar_101", "2 00:00:00");
    OpenAnew();
    Settle(25);
    EXPECT_FALSE(Shows(kExpiredTitle));
    EXPECT_THAT(Data<AvatarInventory>(), testing::IsSupersetOf({"101", "102"}));
    EXPECT_EQ(StoredLoans<Sticker>::Get().size(), 1u);

    Lend("avatar_103", "00:01:00");
    Settle(31);  // the wallet is no longer fresh
    server.players.Reward(me, {{"items", Json::Array({Json{{"amount", 1},
                                                           {"currency", {{"name", "avatar_103"}}},
                                                           {"possession_duration", "2 00:00:00"}}})}});
    Result(ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile());
    Settle(40);
    EXPECT_FALSE(Shows(kExpiredTitle)) << "extended while its end is awaited";

    ServiceLocator::Find<LoanItemInitializer>().RegisterPermanentAvatars({"101", " ", "101", "103"});
    EXPECT_TRUE(StoredLoans<LoanAvatarInventory>::Get().empty());
    EndAccount();
    EXPECT_TRUE(StoredLoans<Sticker>::Get().empty());
}

TEST_F(InventoryScreen, ALoanThatEndedWhileTheGameWasClosedWaitsForTheInventory) {
    Lend("decorative_chair_royal", "01:00:00");
    OpenTab("تزئینی");
    Use("decorative_chair_royal");
    Tap("CloseInventory");
    EXPECT_EQ(Worn("chair"), Json("chair_royal"));
    epoch += 2 * 3600 * 1000;
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    EXPECT_TRUE(Worn("chair").IsNull());
    EXPECT_FALSE(Shows(kExpiredTitle));
    OpenAnew();
    EXPECT_TRUE(Shows(kExpiredTitle));
    const auto& art = *Popups().CurrentPopup()->GetNode().FindBelow<ItemArtView>();
    EXPECT_TRUE(RunUntil([&] { return art.spriteIcon->icon->sprite.texture != nullptr; }, 5));
    EXPECT_NE(art.spriteIcon->icon->sprite.name, "sparkles") << "which stands for an unknown item";
}

TEST_F(InventoryScreen, ATableItemWhoseLoanEndsLeavesItsDayToTheOthers) {
    Lend("table-item-candle", "00:00:40");
    OpenTab("رومیزی");
    for (auto name : {"candle", "rose"})
        PutOnTable(name);
    Settle(40);
    Tap("باشه");
    Settle();
    Tap("CloseInventory");
    OpenTab("رومیزی");
    EXPECT_EQ(Pins(), Lines{"table-item-rose"});
}

TEST_F(InventoryScreen, AWornItemWhoseLoanEndsGivesItsPinBack) {
    Lend("decorative_chair_royal", "00:00:40");
    OpenTab("تزئینی");
    Use("decorative_chair_royal");
    EXPECT_THAT(Pins(), testing::Contains("decorative_chair_royal"));
    server.Fail("GET /api/player/wallet/", practice::Fault::Parse("503 busy"));
    Settle(40);
    EXPECT_EQ(ServiceLocator::Find<InventoryWalletContainer>().AmountOf("decorative_chair_royal"), 0)
        << "it would count as bought";
    Tap("باشه");
    Settle(2);
    EXPECT_THAT(Pins(), testing::Contains("decorative_chair_default"));
    EXPECT_THAT(Pins(), testing::Not(testing::Contains("decorative_chair_royal")));
}

TEST_F(InventoryScreen, TheLastPinKeepsItsStickerAfterAPinnedLoanHasEnded) {
    Lend("sticker_cry", "00:00:40");
    OpenAnew();
    Use("cry");
    DropGhostOnPin(0);
    Popups().CloseAllPopups();
    Settle(42);
    OpenAnew();
    Tap("باشه");
    OpenAnew();
    ASSERT_EQ(Pins().size(), 8u);
    Use("party");
    DropGhostOnPin(7);
    OpenAnew();
    EXPECT_EQ(Pins().at(7), "party");
}

TEST_F(InventoryScreen, OfTwoLoansOfAnAvatarTheLaterEndCounts) {
    const auto loan = [](const char* end) {
        return Json{{"amount", 1},
                    {"expires_at", end},
                    {"currency", {{"name", "avatar_9"}, {"type", 1}, {"image", {{"id", "9"}}}}}};
    };
    const Json holdings = Json::Array({loan("2099-05-01T00:00:00"), loan("2099-04-01T00:00:00")});
    server.Fail("GET /api/player/wallet/", practice::Fault::Parse("answer " + holdings.Text()));
    Result(ServiceLocator::Find<WalletDataGetterRequestService>().Refresh());
    ASSERT_EQ(StoredLoans<LoanAvatarInventory>::Get().size(), 1u);
    EXPECT_THAT(StoredLoans<LoanAvatarInventory>::Get()[0].expiresAt, testing::StartsWith("2099-05-01"));
}

TEST_F(InventoryScreen, AnAvatarForSaleCanBeWornOnlyWhileItIsHeld) {
    const auto wear = [this] {
        const Json change{{"avatar", {{"current", "101"}}}};
        return Result(net::Request<>(net::Request<>::POST, net::Path("/api/player/{}/update/", me), change).Send());
    };
    EXPECT_EQ(wear().code, "avatar_not_owned");
    Lend("avatar_101", "01:00:00");
    EXPECT_TRUE(bool(wear()));
}

TEST(InventoryModel, AnExpiryIsReadFromItsForms) {
    const Expiration noon = Expiration::FromTimestamp("2026-03-21T12:00:00");
    EXPECT_EQ(Expiration::FromTimestamp("2026-03-21T15:30:00+03:30"), noon);
    EXPECT_EQ(engine::FromJson<Expiration>(engine::ToJson(noon)), noon);
    for (auto never : {"null", "{}", R"({"time": null})", R"({"Time": " "})"})
        EXPECT_FALSE(engine::FromJson<Expiration>(Json::Parse(never)).HasExpiry()) << never;
    for (auto bad : {R"("2026-03-21")", R"({"TIME": "soon"})"})
        EXPECT_THROW(engine::FromJson<Expiration>(Json::Parse(bad)), engine::JsonError) << bad;
    EXPECT_EQ(ItemCountdownView::Format(24h + 5s), "1:00:00:05");
    EXPECT_EQ(ItemCountdownView::Format(24h - 1ms), "23:59:59");
}

TEST(InventoryModel, PinsGoToPrioritiesWithinTheLimitUntilTheyAreFull) {
    StandardPinPolicy policy(2);
    for (auto [priority, pinned] : {std::pair(-1, false), {3, false}, {2, true}, {0, true}, {1, false}})
        EXPECT_EQ(policy.ShouldPin(priority), pinned) << priority;
}

}  // namespace
