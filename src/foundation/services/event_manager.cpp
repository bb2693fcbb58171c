/*
 * Delivers each event to one list of entries, each holding a listener or a callback. Register and
 * Subscribe both go through Add, which also prunes entries that have ended, while Propagate walks
 * a copy of the list.
 */
#include "foundation/services/event_manager.h"

#include "engine/kernel/log.h"

namespace foundation {

void BasicEventManager::Propagate(const GameEvent& event, engine::Object* sender) {
    // The copy shares ownership of the entries, so a listener may register, unregister or clear
    // the bus during the event without breaking this loop.
    const auto entries = entries_;
    for (auto& entry : entries) {
        engine::Guarded("event listener", [&] {
            if (entry->listener) entry->listener->OnEvent(event, sender);
            entry->callback(event);
        });
    }
}

void BasicEventManager::Register(EventListener* listener) {
    if (!listener) return engine::errorLog("[BasicEventManager]: Attempted to Register a NULL EventListener");
    auto isOfSameClass = [listener](auto& entry) {
        // The exact class counts: an object of a derived class is still taken beside one of its
        // base class. A listener that has ended gives null and blocks nobody.
        const EventListener* known = entry->listener.Get();
        return known && typeid(*known) == typeid(*listener);
    };
    if (std::ranges::none_of(entries_, isOfSameClass)) Add({.listener = listener});
}

void BasicEventManager::Subscribe(engine::Callback<void(const GameEvent&)> callback) {
    Add({.callback = std::move(callback)});
}

void BasicEventManager::Add(Entry entry) {
    engine::AddPruned(entries_, std::make_shared<const Entry>(std::move(entry)),
                      [](auto& known) { return known->listener || known->callback.Alive(); });
}

void BasicEventManager::UnRegister(EventListener* listener) {
    if (!listener) return engine::errorLog("[BasicEventManager]: Attempted to UnRegister a NULL EventListener");
    std::erase_if(entries_, [listener](auto& entry) { return entry->listener.Get() == listener; });
}

bool BasicEventManager::Has(EventListener* listener) const {
    return listener &&
           std::ranges::any_of(entries_, [listener](auto& entry) { return entry->listener.Get() == listener; });
}

}  // namespace foundation
