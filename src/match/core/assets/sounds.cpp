#include "match/core/assets/sounds.h"

#include "assets/sound_packs/sound_pack_playback.h"
#include "foundation/settings/setting_data.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"

namespace match {
namespace {

assets::SoundPackPlayback* NarratorPacks() { return foundation::ServiceLocator::TryFind<assets::SoundPackPlayback>(); }

}  // namespace

SoundAsset SoundAsset::Of(SoundTypeAssetUniqueIdentifier id) {
    const engine::Json& entry = AssetTable::Entry(id);
    SoundAsset sound{.voiceLine = entry.Get("voiceLine", false)};
    for (auto& clip : entry["clips"].Items())
        sound.audioClips.push_back(clip.String());
    if (auto* packs = NarratorPacks(); packs && sound.voiceLine)
        sound.audioClips = packs->ClipsFor(engine::EnumName(id), sound.audioClips);
    return sound;
}

SFXViewManager::SFXViewManager() {
    if (auto* menu = foundation::ServiceLocator::TryFind<foundation::SoundPort>()) menu->StopMusic(0);
    const auto settings = foundation::SettingData::Stored();
    for (auto& layer : layers_)
        layer.volume = settings.sfxVolume;
    At(SFXSoundLayers::BackgroundLayer).volume = settings.musicVolume;
    if (auto* packs = NarratorPacks()) packs->BeginMatch();
}

double SFXViewManager::Start(Id id, SFXSoundLayers layer) {
    if (LocaleProvider::IsForeignLanguage()) return 0;
    StopSound(layer);
    const auto clips = SoundAsset::Of(id).audioClips;
    if (clips.empty()) return 0;
    Layer& on = At(layer);
    on.voice = engine::Sound::Play(foundation::Utility::SelectRandomFromList(clips),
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
    if (auto* packs = NarratorPacks()) packs->EndMatch();
}

}  // namespace match
