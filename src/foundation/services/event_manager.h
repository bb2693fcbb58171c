#pragma once
#include "engine/kernel/callback.h"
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
template <FixedText fullName, class Base = GameEvent> struct NamedEvent : Base {
    using Base::Base;
    static constexpr std::string_view kFullName = fullName;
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

/// The event bus: `Raise(WalletDataWasUpdated(), this);` and `Listen<WalletDataWasUpdated>(this, &Hud::ShowCoins);`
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
    /// Calls `callback` with every event while its owner lives. Listen is the way to use it.
    virtual void Subscribe(engine::Callback<void(const GameEvent&)> callback) = 0;
    virtual void Clear() = 0;
};

class BasicEventManager final : public engine::Object, public EventManager {
public:
    void Propagate(const GameEvent& event, engine::Object* sender) override;
    void Register(EventListener* listener) override;
    void UnRegister(EventListener* listener) override;
    bool Has(EventListener* listener) const override;
    void Subscribe(engine::Callback<void(const GameEvent&)> callback) override;
    void Clear() override { entries_.clear(); }

private:
    /// A listener or a callback. They share one list, so that they are called in one order.
    struct Entry {
        engine::Ref<EventListener> listener;
        engine::Callback<void(const GameEvent&)> callback;
    };
    void Add(Entry entry);

    std::vector<std::shared_ptr<const Entry>> entries_;
};

/// Raises an event on the game's bus.
inline void Raise(const GameEvent& event, engine::Object* sender = nullptr) {
    ServiceLocator::Find<EventManager>().Propagate(event, sender);
}

/// Calls `callback` for each event that is an E, as long as `owner` lives. Any number of objects of one class may
/// listen. The callback is a lambda or a method of the owner, with the event as its parameter or without one:
///
///     Listen<ChangePageEvent>(this, [this](const ChangePageEvent& change) { Show(change.to); });
///     Listen<WalletDataWasUpdated>(this, &Hud::ShowCoins);
///     Listen<MatchFinished>(&WhileEnabled(), [this] { Refresh(); });  // a Lifetime as the owner ends it earlier
template <class E, class Owner, class F> void Listen(Owner* owner, F callback) {
    auto deliver = [owner, callback](const GameEvent& any) {
        const E* event = any.As<E>();
        if (!event) return;
        if constexpr (!std::is_member_function_pointer_v<F>) {
            (void)owner;
            if constexpr (std::is_invocable_v<F, const E&>)
                callback(*event);
            else
                callback();
        } else if constexpr (std::is_invocable_v<F, Owner*, const E&>) {
            (owner->*callback)(*event);
        } else {
            (owner->*callback)();
        }
    };
    ServiceLocator::Find<EventManager>().Subscribe({owner, std::move(deliver)});
}

}  // namespace foundation
