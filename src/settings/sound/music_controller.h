#pragma once
#include "engine/sound/audio_source.h"
#include "settings/sound/sound_configurer.h"

namespace settings {

/// Fades that follow the game's time.
struct AudioFadeOutFadeIn {
    /// From silence, in steps that would reach full volume after `FadeTime` seconds.
    static engine::Task<> FadeIn(engine::AudioSource& source, float FadeTime, float mastervolume);
    /// To silence in `FadeTime` seconds, and stops.
    static engine::Task<> FadeOut(engine::AudioSource& source, float FadeTime);
};

/// Silent while the game is in the background.
struct MusicPlayer : engine::Component {
    void OnCreate() override;
    void Play(const std::string& clip, float volume, bool loop);
    engine::Ref<engine::AudioSource> audioSource;
};

/// Plays one track, or a scene's playlist. Neither stops the current music: call StopMusic first.
class MusicController : public engine::Component {
public:
    static const engine::TypeOf<MusicController> type;

    void PlayMusic(SoundType soundType, float volume, bool loop);
    /// One after another in the order of the configuration, from the start again after the last.
    void ShufflePlayMusic(SceneName sceneName, float volume);
    void StopMusic(float timeStop);
    float CurrentLength() const;
    void AdjustVolume(float volume);

    std::vector<MusicConfig> musicConfigs;
    std::vector<std::string> musicsList;  // chosen for the current playlist
    std::string currentMusic;             // stays after a stop
    SoundType currentSoundType = SoundType::Default;
    engine::Ref<MusicPlayer> currentMusicPlayer;
    float masterVolume = 1;

private:
    MusicPlayer& NewPlayer();
    void Run(engine::Task<> routine);
    engine::Task<> PlayOne(std::string clip, SoundType soundType, float volume, bool loop);
    engine::Task<> PlayList(float volume);
    std::vector<engine::Task<>> routines_;
    std::optional<engine::Task<>> fadeIn_;
};

}  // namespace settings
