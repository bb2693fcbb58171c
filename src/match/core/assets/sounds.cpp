#include "match/core/assets/sounds.h"

#include "foundation/settings/setting_data.h"
#include "foundation/settings/sounds.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"

namespace match {

SFXViewManager::SFXViewManager() {
    if (auto* menu = foundation::ServiceLocator::TryFind<foundation::SoundPort>()) menu->StopMusic(0);
    const auto settings = foundation::SettingData::Stored();
    for (auto& layer : layers_)
        layer.volume = settings.sfxVolume;
    At(SFXSoundLayers::BackgroundLayer).volume = settings.musicVolume;
}

double SFXViewManager::Start(Id id, SFXSoundLayers layer) {
    if (LocaleProvider::IsForeignLanguage()) return 0;
    StopSound(layer);
    Layer& on = At(layer);
    on.voice = engine::Sound::Play(AssetTable::Entry(id).String(),
                                   {.volume = on.volume, .loop = layer == SFXSoundLayers::BackgroundLayer});
    return on.voice.Length();
}

engine::Task<> SFXViewManager::PlayMultipleSound(std::vector<Id> ids) {
    const Layer& effects = At(SFXSoundLayers::SFXLayer);
    StopSound(SFXSoundLayers::SFXLayer);
    for (Id id : ids) {
        const double seconds = Start(id, SFXSoundLayers::SFXLayer);
        const int turn = effects.turn;
        if (seconds > 0) co_await engine::RealSeconds(seconds);
        if (turn != effects.turn) co_return;
    }
}

void SFXViewManager::StopSound(SFXSoundLayers layer) {
    At(layer).voice.Stop();
    ++At(layer).turn;
}

void SFXViewManager::OnRetire() {
    for (auto& layer : layers_)
        layer.voice.Stop(0.3);
}

}  // namespace match
