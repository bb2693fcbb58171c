#include "settings/install.h"

#include "foundation/application/feature_setup.h"
#include "settings/player/settings_manager.h"
#include "settings/sound/audio_manager.h"

namespace settings {

using namespace foundation;

void Install() {
    SoundConfigurer::RegisterSelf(ServiceLocator::Find<ConfigurationManager>());
    SettingsManager_ServiceInstaller(std::make_shared<SettingManagerConfig>()).Install();
    AddLastingComponent<AudioManager>();
}

}  // namespace settings
