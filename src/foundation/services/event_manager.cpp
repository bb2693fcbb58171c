#include "foundation/services/event_manager.h"

#include "engine/kernel/log.h"

namespace foundation {

void BasicEventManager::Propagate(const GameEvent& event, engine::Object* sender) {
    auto now = listeners_;
    for (auto& listener : now)
        if (listener) engine::Guarded("event listener", [&] { listener->OnEvent(event, sender); });
}

void BasicEventManager::Register(EventListener* listener) {
    if (!listener) return engine::error_log("[BasicEventManager]: Attempted to Register a NULL EventListener");
    std::erase_if(listeners_, [](auto& l) { return !l; });
    const std::type_info& type = typeid(*listener);
    if (std::any_of(listeners_.begin(), listeners_.end(), [&](auto& known) {
            auto& l = *known;
            return typeid(l) == type;
        }))
        return;
    listeners_.push_back(listener);
}

void BasicEventManager::UnRegister(EventListener* listener) {
    if (!listener) return engine::error_log("[BasicEventManager]: Attempted to UnRegister a NULL EventListener");
    std::erase(listeners_, listener);
}

bool BasicEventManager::Has(EventListener* listener) const {
    return listener && std::find(listeners_.begin(), listeners_.end(), listener) != listeners_.end();
}

}  // namespace foundation
