/*
 * Turns the build's feature configuration into objects. Read parses the JSON into layers and a
 * port name, BuildEntryPoints builds templates from the stored layers, and CreateGameplayPort
 * looks the name up among the registered factories. The factories must therefore be registered
 * before that last step.
 */
#include "app/root/features_configurer.h"

#include "engine/kernel/record.h"
#include "engine/kernel/template.h"
#include "foundation/application/gameplay_port_factories.h"

namespace app {

using namespace foundation;

namespace {

constexpr std::size_t kConfiguredLayers = 2;

// Holds no data of its own: it only names the inherited fields that are read from the JSON.
struct FeatureEntry : BaseFeatureConfig {
    FIELDS(installerType, entryPointPresenterPrefab)
};

LayerManagerConfig ReadLayer(const engine::Json& json) {
    LayerManagerConfig layer;
    for (auto& entry : json["featuresWithConfig"].Items())
        layer.featuresWithConfig.push_back(std::make_shared<FeatureEntry>(engine::FromJson<FeatureEntry>(entry)));
    return layer;
}

}  // namespace

FeaturesConfigurer FeaturesConfigurer::Read(const engine::Json& json) {
    const engine::Json& layers = json["layerManagersConfigs"];
    // Checked before the loop below takes items 0 and 1: one list throws, three pass.
    if (layers.Size() < kConfiguredLayers) throw std::runtime_error("the build configures fewer than two layers");
    FeaturesConfigurer configurer{.gameplayPortClassName = json.Get("gameplayPortClassName", "")};
    for (std::size_t i = 0; i < kConfiguredLayers; ++i)
        configurer.layerManagersConfigs.push_back(ReadLayer(layers.Items()[i]));
    return configurer;
}

void FeaturesConfigurer::BuildEntryPoints(engine::Node& home) const {
    for (auto& layer : layerManagersConfigs)
        for (auto& feature : layer.featuresWithConfig)
            if (feature->installerType == InstallerType::VornBehavior)
                engine::Templates::Build(feature->entryPointPresenterPrefab, home);
}

void FeaturesConfigurer::CreateGameplayPort() const {
    // An empty name leaves the port untouched, while a name that is set but unknown stops the
    // start with an exception.
    if (gameplayPortClassName.empty()) return;
    auto& factories = GameplayPortFactories::Get();
    const auto found = factories.byName.find(gameplayPortClassName);
    if (found == factories.byName.end()) throw std::runtime_error("there is no gameplay port " + gameplayPortClassName);
    factories.port = found->second();
}

}  // namespace app
