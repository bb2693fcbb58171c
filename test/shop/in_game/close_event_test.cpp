#include "shop/in_game/in_game_shop_close_event_propagator.h"
#include "shop/package/events/shop_events.h"
#include "test/support/game_test.h"

namespace shop {
namespace {

using InGameShopClose = test::GameTest;

TEST_F(InGameShopClose, EachCloseAndNothingElseReachesTheGameWhileTheRelayLives) {
    foundation::ServiceLocator::Init();
    foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
    int closes = 0;
    foundation::Listen<CloseInGameShopPopupEvent>(&loop, [&] { ++closes; });
    auto bus = engine::Make<EventPropagatorImplementation>();
    auto relay = engine::Make<InGameShopCloseEventPropagator>(*bus);

    bus->Propagate(OnShopLoadingCompletedEvent());
    EXPECT_EQ(closes, 0);

    struct CloseByBackKey : CloseInGameShopEvent {};
    bus->Propagate(CloseInGameShopEvent());
    bus->Propagate(CloseByBackKey());
    EXPECT_EQ(closes, 2);

    relay.reset();
    bus->Propagate(CloseInGameShopEvent());
    EXPECT_EQ(closes, 2);
}

}  // namespace
}  // namespace shop
