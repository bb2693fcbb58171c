/*
 * Stands in for the sound port and records instead of playing: tests read the effects in order
 * from sounds, and the current pieces and last volume from music and volume.
 */
#pragma once
#include "engine/kernel/enums.h"
#include "foundation/settings/sounds.h"

namespace test {

/// Writes down what the game plays.
struct FakeBand final : engine::Object, foundation::SoundPort {
    using Sound = foundation::SoundType;
    float PlaySound(Sound sound, float, float, float, bool, float, float) override {
        sounds.push_back(sound);
        return 0;
    }
    void PlayMusic(Sound piece, float newVolume, bool) override {
        // Names are appended, so a piece started without StopMusic leaves both names in the text.
        music += engine::EnumName(piece);
        volume = newVolume;
    }
    void ShufflePlayMusic(foundation::SceneName scene, float newVolume) override {
        music += engine::EnumName(scene);
        volume = newVolume;
    }
    void StopMusic(float) override { music.clear(); }
    std::pair<bool, Sound> IfThereIsAMusicPlaying() override { return {}; }

    std::vector<Sound> sounds;
    std::string music;  // all pieces that play at once
    float volume = 0;
};

}  // namespace test
