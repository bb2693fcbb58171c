#pragma once
#include "settings/sound/music_controller.h"
#include "settings/sound/sfx_controller.h"

namespace settings {

/// Plays all effects and music, at the volumes that the player chose. It lives in the scene and registers itself.
/// Features play their sounds through foundation/settings/sounds.h.
class AudioManager : public engine::Component, public foundation::SoundPort {
public:
    static const engine::TypeOf<AudioManager> type;

    float PlaySound(SoundType soundType, float volume = 1, float startTime = 0, float stopTime = 0,
                    bool hasPitch = false, float pitchMin = 0, float pitchMax = 1) override;
    void PlayMusic(SoundType soundType, float volume = 1, bool loop = false) override;
    void ShufflePlayMusic(SceneName sceneName, float volume) override;
    void StopMusic(float timeStop = 0) override { _musicController->StopMusic(timeStop); }
    /// Stopped music still counts, until other music plays.
    std::pair<bool, SoundType> IfThereIsAMusicPlaying() override;
    float MusicLengthGetter() const { return _musicController->CurrentLength(); }
    /// The length of the last effect.
    float SoundLengthGetter(SoundType) const { return _soundController->CurrentLength(); }

    /// The settings call these whenever a volume is read or set.
    void AdjustMusicVolume(float volume) { _musicController->AdjustVolume(volume); }
    void AdjustSoundVolume(float volume) { _soundController->AdjustVolume(volume); }
    void SetupSFXConfigs(std::vector<SFXConfig> configs) { _soundController->soundConfigs = std::move(configs); }
    void SetupMusicConfigs(std::vector<MusicConfig> configs) { _musicController->musicConfigs = std::move(configs); }
    void Install();

    void OnCreate() override { Install(); }
    void OnStart() override;
    void AfterFrame(double) override;

private:
    engine::Ref<MusicController> _musicController;
    engine::Ref<SFXController> _soundController;
    std::string controlSound_;  // the sound of a control that was used in this frame
    bool played_ = false;
};

}  // namespace settings
