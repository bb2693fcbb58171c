/*
 * Keeps the registered services in one list and the ownership of those handed over in another.
 * Init must come before Register, Remove or a search, since these use the registry unchecked.
 * Init, Clear, Register and Remove raise changes_, which makes TryFind search again instead of
 * giving its remembered answer.
 */
#include "foundation/services/service_locator.h"

#include "engine/kernel/loop.h"

namespace foundation {
namespace {

struct Registry final : engine::Object {
    std::vector<engine::Ref<Service>> services;
    std::vector<engine::Own<Service>> owned;

    void OnRetire() override {
        // One by one from the back, so that a service ends before those adopted earlier, which it
        // may still use.
        while (!owned.empty())
            owned.pop_back();
        engine::Bury::Push(*this);  // nobody else frees it
    }
};
engine::Ref<Registry> registry;

}  // namespace

// Starts above the 0 of TryFind's asOf, so that a first lookup counts as stale.
std::uint64_t ServiceLocator::changes_ = 1;

ServiceNotFound::ServiceNotFound(const std::type_info& wanted)
    : std::runtime_error("Service of type '" + engine::TypeName(wanted) + "' could not be found.") {}

void ServiceLocator::Init() {
    if (registry) return;
    ++changes_;
    registry = engine::Make<Registry>().release();
    engine::Loop::Get().AddDependent(*registry);
}

bool ServiceLocator::IsInited() { return bool(registry); }

void ServiceLocator::Clear() {
    ++changes_;
    if (registry) registry->Retire();
}

const std::vector<engine::Ref<Service>>& ServiceLocator::All() { return registry->services; }

void ServiceLocator::Register(Service* service) {
    ++changes_;
    std::erase_if(registry->services, [](auto& s) { return !s; });
    registry->services.push_back(service);
}

void ServiceLocator::Adopt(engine::Own<Service> service) {
    Register(service.get());
    registry->owned.push_back(std::move(service));
}

void ServiceLocator::Remove(Service* service) {
    ++changes_;
    auto& services = registry->services;
    services.erase(std::find(services.begin(), services.end(), service));
    // A service registered twice stands in the list twice: the first removal leaves it owned, the
    // second ends it.
    if (std::find(services.begin(), services.end(), service) == services.end())
        std::erase_if(registry->owned, [&](auto& owned) { return owned.get() == service; });
}

}  // namespace foundation
