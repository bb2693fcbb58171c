#pragma once
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "foundation/services/state_service.h"

namespace foundation {

/// The gameplay ports that the features offer. The start-up makes the one that configuration/features.json names.
struct GameplayPortFactories final : StateService<GameplayPortFactories> {
    std::map<std::string, engine::Own<AbstractMetaGameplayPort> (*)()> byName;
    engine::Own<AbstractMetaGameplayPort> port;
};

/// For a feature's Install().
template <class Port> void AddGameplayPort(const std::string& className) {
    GameplayPortFactories::Get().byName[className] = []() -> engine::Own<AbstractMetaGameplayPort> {
        return engine::Make<Port>();
    };
}

}  // namespace foundation
