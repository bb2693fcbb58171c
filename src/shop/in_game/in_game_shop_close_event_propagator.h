#pragma once
#include "foundation/analytics/micro_events.h"
#include "shop/package/events/event_propagator.h"

namespace shop {

struct CloseInGameShopPopupEvent : analytics::GameMicroEvent {};

/// While it lives, each CloseInGameShopEvent on a shop's bus becomes a CloseInGameShopPopupEvent on the game's bus.
/// Whoever owns the bus keeps this object beside it.
class InGameShopCloseEventPropagator final : public engine::Object, public EventListener {
public:
    explicit InGameShopCloseEventPropagator(EventPropagator& eventPropagator);
    void OnEvent(const Event& propagatedEvent) override;
};

}  // namespace shop
