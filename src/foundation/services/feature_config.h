#pragma once
#include <memory>
#include <string>
#include <vector>

namespace foundation {

enum class InstallerType { GameInfoContainer, AssetManager, SettingManager, VornBehavior };
enum class SceneType { OnLoad, Splash, Meta, Gameplay };

/// One entry of a feature layer's list: what start-up installs, with the values that feature needs.
struct BaseFeatureConfig {
    virtual ~BaseFeatureConfig() = default;
    InstallerType installerType = InstallerType::GameInfoContainer;
    std::string entryPointPresenterPrefab;  // a template, for VornBehavior
    SceneType targetSceneTypeToInstallAt = SceneType::OnLoad;
    bool shouldNotDestroyOnLoad = false;
    std::string assetsDirectory;
};

struct LayerManagerConfig {
    std::vector<std::shared_ptr<BaseFeatureConfig>> featuresWithConfig;  // in the order of installing
};

}  // namespace foundation
