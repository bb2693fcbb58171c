#pragma once
#include "engine/sound/audio_source.h"
#include "settings/sound/sound_configurer.h"

namespace settings {

/// One playing effect. Each has a node of its own, so effects overlap freely.
struct SFXPlayer : engine::Component {
    void OnCreate() override { audioSource = &GetNode().Add<engine::AudioSource>(); }
    engine::Ref<engine::AudioSource> audioSource;
};

/// Chooses and plays the effects.
class SFXController : public engine::Component {
public:
    static const engine::TypeOf<SFXController> type;
    struct How {
        float volume = 1, startTime = 0, stopTime = 0;
        bool hasPitch = false;
        float pitchMin = 0, pitchMax = 1;
    };

    /// Gives the length of the clip that was chosen last.
    float PlaySound(SoundType soundType, const How& how);
    float CurrentLength() const;
    void AdjustVolume(float volume);

    std::vector<SFXConfig> soundConfigs;
    std::string currentSFX;
    engine::Ref<SFXPlayer> currentSFXPlayer;
    float masterVolume = 1;

private:
    /// Silences a less telling sound that has just begun. False when a more telling one has.
    bool TakesOver(SoundType soundType);
    struct {
        double start = -1;
        std::ptrdiff_t rank = 0;
        engine::Ref<SFXPlayer> player;
    } latest_;

    /// The narrator ends a line before he begins the next: gives the seconds until then.
    float WaitForNarrator(float startTime);
    double narratorIsFree_ = 0;
    engine::Task<> Play(SFXPlayer& player, std::string clip, float volume, How how);
};

}  // namespace settings
