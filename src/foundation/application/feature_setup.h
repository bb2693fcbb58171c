#pragma once
#include "engine/kernel/task.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/application/load_outcome.h"
#include "foundation/config/common_config_dto.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/services/service_installer.h"
#include "foundation/services/state_service.h"

/// What a feature's Install() is written with. The features are installed in the order of src/layers.txt, so each may
/// use the services of those below it at once:
///
///     void Install() {
///         AddServices<ShopService, SpecialOfferManager>();
///         AddSwitch<GiftingFeatureActivationService>(&CommonConfigDto::IsGiftingFeatureActive);
///         AddConfigurationReader([](const CommonConfigDto& config) { ... config.Entry("shop_banner") ... });
///         AddStartupTask({.name = "GetShopConfiguration", .run = Run<&ShopService::Load>, .readyKey = "shop"});
///         ServiceLocator::Find<ui::HomeBoard>().Show({.name = "offer", ...});
///     }
namespace foundation {

/// One load of the player's data. All run side by side after the sign-in, once for each account.
struct StartupTask {
    const char* name;
    /// False, or an exception: it is tried again. Null: there is nothing to load.
    engine::Task<LoadOutcome> (*run)() = nullptr;
    /// Marked in the FeatureInitBufferService when the task has succeeded or all attempts have failed.
    const char* readyKey = "";
    /// So often it is tried while others wait for it. After that it goes on in the background, until it succeeds or is
    /// refused.
    int attempts = 5;
};

/// What the features have added, for the start-up to use.
struct FeatureSetup final : StateService<FeatureSetup> {
    std::vector<StartupTask> startupTasks;
    engine::Event<const CommonConfigDto&> configurationArrived;
};

/// Makes and registers services, in this order.
template <class... T> void AddServices() { (SingleServiceInstaller<T>().Install(), ...); }

/// Builds a component from its template, where it outlives the scenes. If it is a service, it registers itself.
template <class T> T& AddLastingComponent() { return engine::Templates::Build<T>(engine::World::Get().Lasting()); }

/// Lets resources/configuration/FILE.json fill a T, which asks the ConfigurationManager for it.
template <class T> void AddBuildSettings(const std::string& file) {
    ServiceLocator::Find<ConfigurationManager>().Register<T>(std::make_shared<FileConfigurer<T>>(file));
}

/// Makes a scene known; it is the template of that name.
inline void AddScene(const std::string& name) {
    engine::World::Get().Define(name, [name](engine::Node& root) { engine::Templates::Build(name, root); });
}

inline void AddStartupTask(StartupTask task) { FeatureSetup::Get().startupTasks.push_back(task); }

/// A method of a service, or a function, as the `run` of a StartupTask. It returns a Task<bool> or Task<LoadOutcome>.
template <auto method> engine::Task<LoadOutcome> Run() {
    if constexpr (std::is_member_function_pointer_v<decltype(method)>) {
        auto serviceOf = []<class S, class M>(M S::*) -> S& { return ServiceLocator::Find<S>(); };
        co_return co_await (serviceOf(method).*method)();
    } else {
        co_return co_await method();
    }
}

/// Calls `reader` with the server's configuration at each start-up, before the sign-in, and again when an account has
/// ended. The data fields that the configuration sets are set by then. A reader that throws is logged and stops nobody.
inline void AddConfigurationReader(engine::Callback<void(const CommonConfigDto&)> reader) {
    FeatureSetup::Get().configurationArrived.Add(std::move(reader));
}

/// Adds a service whose SetFeatureActivationState follows a member of the server's configuration.
template <class T> void AddSwitch(bool CommonConfigDto::* isActive) {
    AddServices<T>();
    T* service = &ServiceLocator::Find<T>();
    AddConfigurationReader(
        {service, [=](const CommonConfigDto& config) { service->SetFeatureActivationState(config.*isActive); }});
}

}  // namespace foundation
