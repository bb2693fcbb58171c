#pragma once
#include "engine/kernel/node.h"
#include "foundation/services/feature_config.h"

namespace app {

/// What a build adds to the features without code, in configuration/features.json.
struct FeaturesConfigurer {
    /// The core layer's entries, then layer one's; further lists are not read.
    std::vector<foundation::LayerManagerConfig> layerManagersConfigs;
    /// One of the names given to foundation::AddGameplayPort; empty in a build without player-hosted matches.
    std::string gameplayPortClassName;

    /// Throws when there are fewer than two layers.
    static FeaturesConfigurer Read(const engine::Json& json);
    /// Builds the templates of the VornBehavior entries (installerType 3), in order. Features install the services.
    void BuildEntryPoints(engine::Node& home) const;
    /// Throws when no feature has added a port of that name.
    void CreateGameplayPort() const;
};

}  // namespace app
