#pragma once
#include "foundation/services/service_locator.h"

// The clan's long-lived objects are kept in six registries, and found by their class:
//
//     Notifier<ClanJoinSucceedNotifier>().RegisterListener(this, &JoinPresenter::ShowJoined);
//     Actor<ClanJoiner>().JoinClan(clanId, policy);
namespace social::clans {

class ClanActor;
struct ClanDataSetupper : engine::Object {};
struct ClanInitializer : engine::Object {};
struct ClanNotifier : engine::Object {};
struct ClanDataPropagator : engine::Object {};
struct ClanUIDataContainer : engine::Object {};

template <class Kind> class ClanRegistry final : public engine::Object, public foundation::Service {
public:
    /// Makes one object of each class that isn't there yet.
    template <class... T> void Register() { (RegisterOne<T>(), ...); }
    /// The first entry that is a T, or null.
    template <std::derived_from<Kind> T> T* Retrieve() const {
        for (const auto& entry : entries_)
            if (auto* found = dynamic_cast<T*>(entry.get())) return found;
        return nullptr;
    }
    /// Throws ServiceNotFound for a class that isn't registered.
    template <class T> static T& Find() {
        if (T* found = foundation::ServiceLocator::Find<ClanRegistry>().template Retrieve<T>()) return *found;
        throw foundation::ServiceNotFound(typeid(T));
    }

private:
    template <class T> void RegisterOne() {
        if (!Retrieve<T>()) entries_.push_back(engine::Make<T>());
    }
    std::vector<engine::Own<engine::Object>> entries_;
};

using ClanActorService = ClanRegistry<ClanActor>;
using ClanDataSetuperService = ClanRegistry<ClanDataSetupper>;
using ClanInitializerService = ClanRegistry<ClanInitializer>;
using ClanNotifierService = ClanRegistry<ClanNotifier>;
using ClanDataPropagatorService = ClanRegistry<ClanDataPropagator>;
using ClanUIDataContainerService = ClanRegistry<ClanUIDataContainer>;

template <class T> T& Actor() { return ClanActorService::Find<T>(); }
template <class T> T& Setuper() { return ClanDataSetuperService::Find<T>(); }
template <class T> T& Container() { return ClanInitializerService::Find<T>(); }
template <class T> T& Notifier() { return ClanNotifierService::Find<T>(); }
template <class T> T& Propagator() { return ClanDataPropagatorService::Find<T>(); }
template <class T> T& UIData() { return ClanUIDataContainerService::Find<T>(); }

}  // namespace social::clans
