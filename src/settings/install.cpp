/*
 * Sets up settings, sound, the locale services and the developer tools in one pass.
 * ConfigurationManager must be in the ServiceLocator beforehand, because the first statement
 * already looks it up. The locale services are registered even if their files are absent.
 */
#include "settings/install.h"

#include "foundation/application/feature_setup.h"
#include "settings/devtools/dev_manager.h"
#include "settings/devtools/development_console_initializers.h"
#include "settings/locale/locale_services.h"
#include "settings/player/settings_manager.h"
#include "settings/sound/audio_manager.h"

namespace settings {

using namespace foundation;

void Install() {
    SoundConfigurer::RegisterSelf(ServiceLocator::Find<ConfigurationManager>());
    SettingsManager_ServiceInstaller(std::make_shared<SettingManagerConfig>()).Install();
    AddLastingComponent<AudioManager>();

    PlayerNameLocalizationServiceInstaller().Install();
    RestrictionServiceInstaller().Install();
    AvatarRestrictionServiceInstaller().Install();

    auto& configuration = ServiceLocator::Find<ConfigurationManager>();
    devtools::DevConfigurer::RegisterSelf(configuration);
    // The loaded configuration is a temporary that ends with this statement.
    devtools::DevelopmentConsoleConfiguration::Load().RegisterSelf(configuration);
    AddServices<devtools::DevManager>();
}

}  // namespace settings
