/*
 * Keeps the player's settings in data_ and carries each change onward: Set writes the field,
 * mirrors the record into the feature config and stores it. The volume setters then call their
 * getters, because it is the getters that hand the value to the AudioManager.
 */
#include "settings/player/settings_manager.h"

#include "settings/sound/audio_manager.h"

namespace settings {

using foundation::ServiceLocator;

SettingsManager::SettingsManager(std::shared_ptr<SettingManagerConfig> config) {
    ServiceLocator::Find<foundation::EventManager>().Register(this);
    SetSettingConfig(std::move(config));
}

float SettingsManager::GetSfxSoundVolume() {
    ServiceLocator::Find<AudioManager>().AdjustSoundVolume(data_.sfxVolume);
    return data_.sfxVolume;
}
float SettingsManager::GetMusicVolume() {
    ServiceLocator::Find<AudioManager>().AdjustMusicVolume(data_.musicVolume);
    return data_.musicVolume;
}
void SettingsManager::SetSoundVolume(float volume) {
    Set(&SettingData::sfxVolume, volume);
    GetSfxSoundVolume();
}
void SettingsManager::SetMusicVolume(float volume) {
    Set(&SettingData::musicVolume, volume);
    GetMusicVolume();
}

void SettingsManager::SetSettingConfig(std::shared_ptr<SettingManagerConfig> config) {
    config_ = std::move(config);
    // The cast assigns only the SettingData part, so the config's own feature fields stay
    // untouched. A null config is allowed.
    if (config_) static_cast<SettingData&>(*config_) = data_;
}

void SettingsManager_ServiceInstaller::Install() {
    RegisterService(engine::Make<SettingsManager>(config_));
    foundation::LogInfo("[ServiceInstallers]: Installed service: [SettingsManager]");
}

}  // namespace settings
