#pragma once
#include "engine/kernel/object.h"

namespace foundation {

/// A part of the game that others look up by type. It is an engine object too, so that handles, callbacks and tasks can
/// point to it:
///
///     class Wallet final : public engine::Object, public Service { ... };
struct Service {
    virtual ~Service() = default;
};

struct ServiceNotFound : std::runtime_error {
    explicit ServiceNotFound(const std::type_info& wanted);
};

/// The registry through which services find each other, at the moment they need one another:
///
///     ServiceLocator::Register(engine::Make<Wallet>());        // the registry owns it from now on
///     ServiceLocator::Find<Wallet>().Refresh();                // throws ServiceNotFound when there is none
///     if (auto* wallet = ServiceLocator::TryFind<Wallet>()) ...
///
/// A search answers with the first registered service that is of the wanted class or derives from it, so a base class
/// is registered before what derives from it. The registry ends with the frame loop, its services in reverse order.
class ServiceLocator {
public:
    static void Init();  // does nothing when it is there already
    static bool IsInited();
    static void Clear();  // ends the registry and the services it owns

    /// For a service that has an owner, such as a component of the scene. When it ends, it leaves the registry by
    /// itself.
    static void Register(Service* service);
    /// Hands a service over.
    template <class T> static T& Register(engine::Own<T> service) {
        T& registered = *service;
        Adopt(std::move(service));
        return registered;
    }

    /// Cheap enough to call wherever the service is needed: the answer is remembered until the registry changes.
    template <class T> static T* TryFind() {
        static engine::Ref<T> found;
        static std::uint64_t asOf = 0;
        if (asOf != changes_ || !found) {
            found = nullptr;
            for (auto& service : All())
                if (auto* match = dynamic_cast<T*>(service.Get())) {
                    found = match;
                    break;
                }
            asOf = changes_;
        }
        return found.Get();
    }
    template <class T> static T& Find() {
        if (T* found = TryFind<T>()) return *found;
        throw ServiceNotFound(typeid(T));
    }
    /// In order of registration.
    template <class T> static std::vector<T*> FindAll() {
        std::vector<T*> all;
        for (auto& service : All())
            if (auto* match = dynamic_cast<T*>(service.Get())) all.push_back(match);
        return all;
    }

    /// Takes back one registration of the service that Find gives. What the registry owns ends with its last one.
    template <class T> static void UnRegister() { Remove(&Find<T>()); }
    template <class T> static void UnRegisterAll() {
        for (T* service : FindAll<T>())
            Remove(service);
    }

private:
    static const std::vector<engine::Ref<Service>>& All();
    static void Adopt(engine::Own<Service> service);
    static void Remove(Service* service);
    static std::uint64_t changes_;
};

}  // namespace foundation
