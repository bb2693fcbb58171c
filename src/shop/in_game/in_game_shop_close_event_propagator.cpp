#include "shop/in_game/in_game_shop_close_event_propagator.h"

#include "shop/package/events/shop_events.h"

namespace shop {

InGameShopCloseEventPropagator::InGameShopCloseEventPropagator(EventPropagator& eventPropagator) {
    eventPropagator.RegisterListener(*this);
}

void InGameShopCloseEventPropagator::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<CloseInGameShopEvent>()) foundation::Raise(CloseInGameShopPopupEvent(), this);
}

}  // namespace shop
