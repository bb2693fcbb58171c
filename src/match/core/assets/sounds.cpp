#include "match/core/assets/sounds.h"

#include "assets/sound_packs/sound_pack_playback.h"
#include "foundation/settings/sounds.h"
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
    player_->SetupVolume(SoundPlayerSetting::Stored());
    if (auto* packs = NarratorPacks()) packs->BeginMatch();
}

void SFXViewManager::PlayUISound(Id id) {
    if (LocaleProvider::IsForeignLanguage()) return;
    player_->SetSoundPlayer(SoundAsset::Of(id).audioClips, SFXSoundLayers::UILayer);
    player_->PlayNormalSound(SFXSoundLayers::UILayer).Forget();
}

void SFXViewManager::PlayBackGroundSound(Id id) {
    if (LocaleProvider::IsForeignLanguage()) return;
    player_->SetSoundPlayer(SoundAsset::Of(id).audioClips, SFXSoundLayers::BackgroundLayer);
    player_->PlayLoopSound(SFXSoundLayers::BackgroundLayer);
}

engine::Task<> SFXViewManager::PlayMultipleSound(const std::vector<Id>& ids) {
    std::vector<SoundPlayer::Clips> sounds;
    if (!LocaleProvider::IsForeignLanguage())
        for (Id id : ids)
            sounds.push_back(SoundAsset::Of(id).audioClips);
    return player_->SetAndPlaySoundPlayer(std::move(sounds));
}

void SFXViewManager::OnRetire() {
    if (auto* packs = NarratorPacks()) packs->EndMatch();
}

}  // namespace match
