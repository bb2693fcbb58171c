#include "settings/sound/audio_manager.h"

#include "engine/view/button.h"
#include "foundation/util/log.h"
#include "settings/player/settings_manager.h"

namespace settings {

using engine::Field;
using foundation::ServiceLocator;

/// The stored volume; full volume when there is no settings service.
static float StoredVolume(float (SettingsManager::*read)()) {
    try {
        return (ServiceLocator::Find<SettingsManager>().*read)();
    } catch (const foundation::ServiceNotFound&) {
        return 1;
    }
}

const engine::TypeOf<AudioManager> AudioManager::type{"AudioManager",
                                                      {Field("_musicController", &AudioManager::_musicController),
                                                       Field("_soundController", &AudioManager::_soundController)}};

void AudioManager::Install() {
    try {
        ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this);
        ServiceLocator::Register(this);
        foundation::LogInfo("[ServiceInstallers]: Installed service: [AudioManager]");
    } catch (const std::exception& e) {
        foundation::LogWarning("the audio manager is not installed: {}", e.what());
    }
    engine::Button::playSound = [](const std::string& name) {
        if (!ServiceLocator::IsInited()) return;
        if (auto* manager = ServiceLocator::TryFind<AudioManager>()) manager->controlSound_ = name;
    };
}

void AudioManager::OnStart() {
    if (!ServiceLocator::TryFind<AudioManager>()) Install();
}

/// A control's sound plays only if its action played no sound of its own.
void AudioManager::AfterFrame(double) {
    if (auto name = std::exchange(controlSound_, {}); !name.empty() && !played_)
        if (auto soundType = engine::EnumValue<SoundType>(name)) PlaySound(*soundType);
    played_ = false;
}

float AudioManager::PlaySound(SoundType soundType, float volume, float startTime, float stopTime, bool hasPitch,
                              float pitchMin, float pitchMax) {
    played_ = true;
    _soundController->masterVolume = StoredVolume(&SettingsManager::GetSfxSoundVolume);
    return _soundController->PlaySound(soundType, {volume, startTime, stopTime, hasPitch, pitchMin, pitchMax});
}

void AudioManager::PlayMusic(SoundType soundType, float volume, bool loop) {
    _musicController->masterVolume = StoredVolume(&SettingsManager::GetMusicVolume);
    _musicController->PlayMusic(soundType, volume, loop);
}

void AudioManager::ShufflePlayMusic(SceneName sceneName, float volume) {
    _musicController->masterVolume = StoredVolume(&SettingsManager::GetMusicVolume);
    _musicController->ShufflePlayMusic(sceneName, volume);
}

std::pair<bool, SoundType> AudioManager::IfThereIsAMusicPlaying() {
    if (!_musicController) return {false, SoundType::Default};
    return {!_musicController->currentMusic.empty(), _musicController->currentSoundType};
}

}  // namespace settings
