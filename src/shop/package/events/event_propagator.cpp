#include "shop/package/events/event_propagator.h"

#include <algorithm>

namespace shop {

void EventPropagatorImplementation::RegisterListener(EventListener& eventListener) {
    const auto isSame = [&](auto& listener) { return listener.Get() == &eventListener; };
    if (std::ranges::any_of(listeners_, isSame)) return;
    engine::AddPruned(listeners_, engine::Ref<EventListener>(&eventListener),
                      [](auto& listener) { return bool(listener); });
}

void EventPropagatorImplementation::UnregisterListener(EventListener& eventListener) {
    std::erase_if(listeners_, [&](auto& listener) { return listener.Get() == &eventListener; });
}

void EventPropagatorImplementation::Propagate(const Event& propagatedEvent) {
    const auto snapshot = listeners_;
    for (auto& listener : snapshot)
        if (listener) listener->OnEvent(propagatedEvent);
}

}  // namespace shop
