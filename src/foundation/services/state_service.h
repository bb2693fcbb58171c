#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// A service that holds plain state and needs no installing: it is made when it is first asked for, and ends with the
/// other services. Use it in place of a mutable static, so that each run and each test begins afresh.
///
///     struct FlagsHolder final : StateService<FlagsHolder> { bool IsMainMenuLoaded = false; };
///     FlagsHolder::Get().IsMainMenuLoaded = true;
template <class T> class StateService : public engine::Object, public Service {
public:
    static T& Get() {
        ServiceLocator::Init();
        T* found = ServiceLocator::TryFind<T>();
        return found ? *found : ServiceLocator::Register(engine::Make<T>());
    }
};

}  // namespace foundation
