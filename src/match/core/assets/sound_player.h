#pragma once
#include "engine/kernel/task.h"
#include "engine/sound/sound.h"

namespace match {

enum class SFXSoundLayers { UILayer, SFXLayer, BackgroundLayer };

/// How loud the layers are, from 0 to 1.
struct SoundPlayerSetting {
    double BackGroundContentVolume = 0, SfxContentVolume = 0, UiContentVolume = 0;
    static SoundPlayerSetting Stored();  // as the player has set the game's sounds
};

/// Plays clips on three layers that don't disturb each other. A new clip ends the one before it on its layer.
class SoundPlayer final : public engine::Object {
public:
    using Clips = std::vector<std::string>;
    ~SoundPlayer() override { Retire(); }
    void SetupVolume(const SoundPlayerSetting& setting);

    /// Gives the layer one of the clips, picked at random, or none if there are none. It keeps it.
    void SetSoundPlayer(const Clips& clips, SFXSoundLayers layer);
    /// Takes as long as the clip, also when another cuts that short: scenes are timed by it.
    engine::Task<> PlayNormalSound(SFXSoundLayers layer);
    /// Fades over from what the layer played before. `volume`: a part of the layer's.
    void PlayLoopSound(SFXSoundLayers layer, double volume = 1);
    /// One of each, one after another, until something else is played as an effect.
    engine::Task<> SetAndPlaySoundPlayer(std::vector<Clips> sounds);
    void StopSound(SFXSoundLayers layer);
    const std::string& ClipOn(SFXSoundLayers layer) const { return layers_[std::size_t(layer)].clip; }
    bool IsPlayingSound(SFXSoundLayers layer) const { return layers_[std::size_t(layer)].voice.Playing(); }

private:
    struct Layer {
        double volume = 1;
        std::string clip;
        engine::Sound::Voice voice;
        int turn = 0;  // increases with every start and stop
    };
    Layer& At(SFXSoundLayers layer) { return layers_[std::size_t(layer)]; }
    void OnRetire() override;
    std::array<Layer, 3> layers_;
};

}  // namespace match
