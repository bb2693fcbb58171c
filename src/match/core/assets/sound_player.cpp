#include "match/core/assets/sound_player.h"

#include "foundation/settings/setting_data.h"
#include "foundation/util/utility.h"

namespace match {

SoundPlayerSetting SoundPlayerSetting::Stored() {
    const auto settings = foundation::SettingData::Stored();
    return {.BackGroundContentVolume = settings.musicVolume,
            .SfxContentVolume = settings.sfxVolume,
            .UiContentVolume = settings.sfxVolume};
}

void SoundPlayer::SetupVolume(const SoundPlayerSetting& setting) {
    At(SFXSoundLayers::BackgroundLayer).volume = setting.BackGroundContentVolume;
    At(SFXSoundLayers::SFXLayer).volume = setting.SfxContentVolume;
    At(SFXSoundLayers::UILayer).volume = setting.UiContentVolume;
}

void SoundPlayer::SetSoundPlayer(const Clips& clips, SFXSoundLayers layer) {
    At(layer).clip = clips.empty() ? "" : foundation::Utility::SelectRandomFromList(clips);
}

engine::Task<> SoundPlayer::PlayNormalSound(SFXSoundLayers layer) {
    StopSound(layer);
    Layer& on = At(layer);
    if (on.clip.empty()) co_return;
    on.voice = engine::Sound::Play(on.clip, {.volume = on.volume});
    if (on.voice.Length() > 0) co_await engine::RealSeconds(on.voice.Length());
}

void SoundPlayer::PlayLoopSound(SFXSoundLayers layer, double volume) {
    constexpr double kCrossFade = 2;
    Layer& on = At(layer);
    on.voice.Stop(kCrossFade);
    ++on.turn;
    if (!on.clip.empty())
        on.voice = engine::Sound::Play(on.clip, {.volume = on.volume * volume, .loop = true, .fade = kCrossFade});
}

engine::Task<> SoundPlayer::SetAndPlaySoundPlayer(std::vector<Clips> sounds) {
    const Layer& effects = At(SFXSoundLayers::SFXLayer);
    StopSound(SFXSoundLayers::SFXLayer);
    for (auto& clips : sounds) {
        SetSoundPlayer(clips, SFXSoundLayers::SFXLayer);
        auto played = PlayNormalSound(SFXSoundLayers::SFXLayer);
        const int turn = effects.turn;
        co_await played;
        if (turn != effects.turn) co_return;
    }
}

void SoundPlayer::StopSound(SFXSoundLayers layer) {
    constexpr double kFade = 0.1;  // seconds; a word that is chopped off sounds like a fault
    std::exchange(At(layer).voice, {}).Stop(kFade);
    ++At(layer).turn;
}

void SoundPlayer::OnRetire() {
    for (auto& layer : layers_)
        layer.voice.Stop(0.3);
}

}  // namespace match
