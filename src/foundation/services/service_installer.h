#pragma once
#include "foundation/services/service_locator.h"
#include "foundation/util/log.h"

namespace foundation {

/// Brings one service into the game. Start-up runs a list of installers, in the order in which services need each
/// other.
class AbstractSingleServiceInstaller {
public:
    virtual ~AbstractSingleServiceInstaller() = default;
    virtual void Install() = 0;

protected:
    template <class T> static T& RegisterService(engine::Own<T> service) {
        if (!ServiceLocator::IsInited()) {
            LogInfo("Service locator was not inited. Will init now.");
            ServiceLocator::Init();
        }
        return ServiceLocator::Register(std::move(service));
    }
    template <class T> static void Uninstall() {
        if (ServiceLocator::TryFind<T>())
            ServiceLocator::UnRegister<T>();
        else
            engine::errorLog("Service locator didn't find the requested service.");
    }
};

/// The usual installer: makes a T without arguments and says so. `SingleServiceInstaller<Wallet>().Install();`
template <class T> class SingleServiceInstaller : public AbstractSingleServiceInstaller {
public:
    void Install() override {
        RegisterService(engine::Make<T>());
        std::string name = engine::TypeName(typeid(T));
        LogInfo("[ServiceInstallers]: Installed service: [{}]", name.substr(name.rfind(':') + 1));
    }
};

}  // namespace foundation
