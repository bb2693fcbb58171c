/*
 * Pins down who hears an event, in which order, and what happens when listeners come, go, throw or
 * raise events during a delivery. Three listeners write their letters into one shared string, so
 * "abc" gives both the audience and the order. The last tests look at what the events themselves
 * carry.
 */
#include "shop/package/events/shop_events.h"
#include "test/support/game_test.h"

namespace shop {
namespace {

class ShopBus : public test::GameTest {
protected:
    /// Writes its letter into `heard` for every event, then runs `reaction`.
    struct Listener final : engine::Object, EventListener {
        Listener(char letter, std::string& heard) : letter(letter), heard(heard) {}
        void OnEvent(const Event& event) override {
            // Written before the reaction, so a listener that throws still counts as having heard.
            heard += letter;
            if (reaction) reaction(event);
        }
        char letter;
        std::string& heard;
        std::function<void(const Event&)> reaction;
    };

    ShopBus() {
        for (auto* listener : {a.get(), b.get(), c.get()})
            bus->RegisterListener(*listener);
    }
    engine::Own<Listener> NewListener(char letter) { return engine::Make<Listener>(letter, heard); }
    std::string WhoHears() {
        bus->Propagate(OfferStartedEvent());
        // Empties the record as it returns it, so each call tells of one event.
        return std::exchange(heard, {});
    }

    std::string heard;
    engine::Own<EventPropagator> bus = engine::Make<EventPropagatorImplementation>();
    engine::Own<Listener> a = NewListener('a');
    engine::Own<Listener> b = NewListener('b');
    engine::Own<Listener> c = NewListener('c');
};

TEST_F(ShopBus, EachListenerHearsOnceInTheOrderOfRegistration) {
    // A second registration neither doubles `a` nor moves it: the answer stays "abc".
    bus->RegisterListener(*a);
    // Taking out a listener that was not registered changes nothing.
    bus->UnregisterListener(*NewListener('x'));
    EXPECT_EQ(WhoHears(), "abc");

    bus->UnregisterListener(*a);
    // Leaving and coming back does lose the place: `a` is now last.
    bus->RegisterListener(*a);
    EXPECT_EQ(WhoHears(), "bca");
}

TEST_F(ShopBus, AnotherBusReachesNobodyHere) {
    engine::Make<EventPropagatorImplementation>()->Propagate(OfferStartedEvent());
    EXPECT_EQ(heard, "");
}

TEST_F(ShopBus, RegistrationsDuringADeliveryCountFromTheNextEvent) {
    const auto late = NewListener('d');
    // `c` is taken out before its turn but still hears this event, and `d` has to wait for the
    // next one.
    a->reaction = [&](auto&) {
        bus->UnregisterListener(*a);
        bus->UnregisterListener(*c);
        bus->RegisterListener(*late);
    };
    EXPECT_EQ(WhoHears(), "abc");
    EXPECT_EQ(WhoHears(), "bd");
}

TEST_F(ShopBus, AListenerThatEndsIsSkippedAtOnce) {
    // Destroying `b` differs from unregistering it: it is skipped in the very delivery that is
    // under way.
    a->reaction = [&](auto&) { b.reset(); };
    EXPECT_EQ(WhoHears(), "ac");
    loop.Frame();
    EXPECT_EQ(WhoHears(), "ac");
}

TEST_F(ShopBus, AnExceptionStopsTheDeliveryAndReachesTheCaller) {
    b->reaction = [](auto&) { throw std::runtime_error("broken card"); };
    EXPECT_THROW(bus->Propagate(OfferStartedEvent()), std::runtime_error);
    // `c` was not reached. The string is read by hand because the exception leaves `WhoHears` no
    // chance to return it.
    EXPECT_EQ(std::exchange(heard, {}), "ab");

    b->reaction = nullptr;
    EXPECT_EQ(WhoHears(), "abc");
}

TEST_F(ShopBus, AnEventRaisedByAListenerIsDeliveredFirst) {
    b->reaction = [&](const Event& event) {
        // The check on the type keeps `b` from answering its own event without end.
        if (event.Is<OfferStartedEvent>()) bus->Propagate(OfferFinishedEvent());
    };
    // `a` and `b` hear the first event, then all three hear the nested one, and `c` gets the first
    // event last: "ab", "abc", "c".
    EXPECT_EQ(WhoHears(), "ababcc");
}

TEST_F(ShopBus, PurchaseEventsCarryTheirPackageAndAGiftIsNoOwnPurchase) {
    const PackagePtr package = std::make_shared<DailyShopPackageModel>();
    int ownPurchases = 0;
    int soldOut = 0;
    a->reaction = [&](const Event& event) {
        // Own purchase, gift and failure can all be read through the same base, whatever the
        // outcome.
        EXPECT_EQ(event.As<EventWithData<PackagePtr>>()->GetData(), package);
        // Adds 1 or 0, so the total of 1 proves that the gift was not counted.
        ownPurchases += event.Is<SucceedPurchaseEvent>();
        if (auto* failed = event.As<FailedPurchaseEvent>())
            soldOut += failed->PurchaseFailedResult->Is<OutOfStockPurchaseFailureResult>();
    };
    bus->Propagate(SucceedPurchaseEvent(package));
    bus->Propagate(SucceedGiftingPurchaseEvent(package));
    bus->Propagate(FailedPurchaseEvent(package, std::make_shared<OutOfStockPurchaseFailureResult>()));
    EXPECT_EQ(ownPurchases, 1);
    EXPECT_EQ(soldOut, 1);
}

TEST(ShopEvents, AModeSwitchTellsItsMode) {
    const OnShopModeSwitchEvent event(typeid(GiftingShopMode));
    EXPECT_TRUE(event.IsTo<GiftingShopMode>());
    EXPECT_FALSE(event.IsTo<NormalShopMode>());
}

}  // namespace
}  // namespace shop
