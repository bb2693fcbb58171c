#include "match/core/assets/sounds.h"

#include "foundation/settings/setting_data.h"
#include "foundation/settings/sounds.h"
#include "match/core/assets/asset_table.h"

namespace match {

SFXViewManager::SFXViewManager() {
    if (auto* menu = foundation::ServiceLocator::TryFind<foundation::SoundPort>()) menu->StopMusic(0);
    const auto settings = foundation::SettingData::Stored();
    for (auto& layer : layers_) layer.volume = settings.sfxVolume;
    layers_[std::size_t(SFXSoundLayers::BackgroundLayer)].volume = settings.musicVolume;
}

engine::Task<> SFXViewManager::Play(Id id, SFXSoundLayers layer, bool loop) {
    StopSound(layer);
    auto& on = layers_[std::size_t(layer)];
    on.voice = engine::Sound::Play(AssetTable::Entry(id).String(), {.volume = on.volume, .loop = loop});
    return on.voice.Finished();
}

void SFXViewManager::PlayBackGroundSound(Id id) { Play(id, SFXSoundLayers::BackgroundLayer, true).Forget(); }

engine::Task<> SFXViewManager::PlayMultipleSound(std::vector<Id> ids) {
    auto& effects = layers_[std::size_t(SFXSoundLayers::SFXLayer)];
    StopSound(SFXSoundLayers::SFXLayer);
    int turn = effects.turn;
    for (Id id : ids) {
        if (turn != effects.turn) co_return;
        auto sound = PlaySFXSound(id);
        turn = effects.turn;
        co_await sound;
    }
}

void SFXViewManager::StopSound(SFXSoundLayers layer) {
    auto& stopped = layers_[std::size_t(layer)];
    stopped.voice.Stop();
    ++stopped.turn;
}

void SFXViewManager::OnRetire() { for (auto& layer : layers_) layer.voice.Stop(0.3); }

}  // namespace match
