#pragma once
#include "foundation/services/service_locator.h"
#include "foundation/util/fixed_text.h"

namespace foundation {

/// Something that happened, told to whoever cares. An event is a small class, mostly one line:
///
///     struct WalletDataWasUpdated : GameEvent {};
///     struct ChangePageEvent : GameEvent { explicit ChangePageEvent(GamePages to) : to(to) {} GamePages to; };
struct GameEvent {
    virtual ~GameEvent() = default;
    /// The name by which configuration and statistics know the event. Only those that are named with NamedEvent keep
    /// theirs whatever happens to the class.
    virtual std::string FullName() const { return engine::TypeName(typeid(*this)); }
    /// This event as an E, or null: `if (auto* change = event.As<ChangePageEvent>()) Show(change->to);`
    template <class E> const E* As() const { return dynamic_cast<const E*>(this); }
};

/// An event whose full name is a key elsewhere. What derives from it needs a name of its own.
///
///     struct MatchmakingStarted : NamedEvent<"Features.Global.MicroEvents.MatchmakingStarted"> {};
///     struct GameShopCoinAdEvent : NamedEvent<"Features.Global.MicroEvents.GameShopCoinAdEvent", GameAdEvent> { ... };
template <FixedText full_name, class Base = GameEvent> struct NamedEvent : Base {
    using Base::Base;
    static constexpr std::string_view kFullName = full_name;
    std::string FullName() const override { return std::string(kFullName); }
};

namespace EventManagement {
/// Hears every event and picks out its own with As. Like a service, a listener is an engine object too.
struct EventListener {
    virtual ~EventListener() = default;
    /// `sender` is the raising object, or null.
    virtual void OnEvent(const GameEvent& event, engine::Object* sender) = 0;
};
}  // namespace EventManagement
using EventManagement::EventListener;

/// The event bus: `Raise(WalletDataWasUpdated(), this);`
///
/// An event reaches all listeners within the call that raises it, in the order of their registration. One that fails is
/// logged and stops nobody. One registered meanwhile waits for the next event; one removed meanwhile still hears this
/// one. A listener that ends leaves the bus by itself.
class EventManager : public Service {
public:
    virtual void Propagate(const GameEvent& event, engine::Object* sender) = 0;
    /// Of each class only the first object is taken; others are silently refused while that one lives and is
    /// registered.
    virtual void Register(EventListener* listener) = 0;
    virtual void UnRegister(EventListener* listener) = 0;
    virtual bool Has(EventListener* listener) const = 0;
    virtual void Clear() = 0;
};

class BasicEventManager final : public engine::Object, public EventManager {
public:
    void Propagate(const GameEvent& event, engine::Object* sender) override;
    void Register(EventListener* listener) override;
    void UnRegister(EventListener* listener) override;
    bool Has(EventListener* listener) const override;
    void Clear() override { listeners_.clear(); }

private:
    std::vector<engine::Ref<EventListener>> listeners_;
};

/// Raises an event on the game's bus.
inline void Raise(const GameEvent& event, engine::Object* sender = nullptr) {
    ServiceLocator::Find<EventManager>().Propagate(event, sender);
}

}  // namespace foundation
