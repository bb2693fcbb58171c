#pragma once
#include <vector>

#include "engine/kernel/object.h"
#include "shop/util/polymorphic.h"

namespace shop {

struct Event : Polymorphic {};

template <class T> struct EventWithData : Event {
    virtual const T& GetData() const = 0;
};

/// Hears every event of a bus and picks out its own with `As` or `Is`. A listener is an engine object too.
struct EventListener {
    virtual ~EventListener() = default;
    virtual void OnEvent(const Event& propagatedEvent) = 0;
};

/// A bus of the shop. There are many: one for each page, and private ones for cards and previews.
///
/// An event reaches the listeners within the call, in the order of their registration. One that is registered meanwhile
/// waits for the next event; one that is unregistered meanwhile still hears this one, unless it has ended. Unlike the
/// game's bus it catches nothing: a listener's exception stops the delivery and reaches the caller.
struct EventPropagator {
    virtual ~EventPropagator() = default;
    /// The bus doesn't keep the listener alive: one that ends leaves by itself. A second registration is ignored.
    virtual void RegisterListener(EventListener& eventListener) = 0;
    virtual void UnregisterListener(EventListener& eventListener) = 0;
    virtual void Propagate(const Event& propagatedEvent) = 0;
};

class EventPropagatorImplementation final : public engine::Object, public EventPropagator {
public:
    void RegisterListener(EventListener& eventListener) override;
    void UnregisterListener(EventListener& eventListener) override;
    void Propagate(const Event& propagatedEvent) override;

private:
    std::vector<engine::Ref<EventListener>> listeners_;
};

}  // namespace shop
