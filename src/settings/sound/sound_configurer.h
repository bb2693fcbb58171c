#pragma once
#include "foundation/services/configuration_manager.h"
#include "foundation/services/feature_config.h"
#include "foundation/settings/sounds.h"

namespace settings {

using foundation::SceneName;
using foundation::SoundType;

/// The clips of one sound type; one is picked at random each time.
struct SFXConfig {
    SoundType soundType = SoundType::Default;
    std::vector<std::string> audio;
};

/// One piece of music, for an occasion and for the playlist of a scene.
struct MusicConfig {
    SoundType soundType = SoundType::Default;
    SceneName sceneName = SceneName::Meta;
    std::string audio;
};

/// Loads configuration/sounds.json into the audio manager. Playlists follow the order of that file.
class SoundConfigurer final : public foundation::Configurer<class AudioManager> {
public:
    static void RegisterSelf(foundation::ConfigurationManager& manager);
    void Configure(AudioManager& manager) override;
};

/// The audio manager's entry in the list of features.
struct AudioManagerConfig : foundation::BaseFeatureConfig {
    AudioManagerConfig() {
        installerType = foundation::InstallerType::VornBehavior;
        entryPointPresenterPrefab = "AudioManager";
    }
};

}  // namespace settings
