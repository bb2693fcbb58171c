#include "match/core/assets/sounds.h"

#include "assets/sound_packs/sound_pack_playback.h"
#include "engine/app/app.h"
#include "foundation/settings/narrator.h"
#include "foundation/settings/setting_data.h"
#include "foundation/settings/sounds.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"

namespace match {
namespace {

assets::SoundPackPlayback* NarratorPacks() { return foundation::ServiceLocator::TryFind<assets::SoundPackPlayback>(); }

}  // namespace

SoundAsset SoundAsset::Of(SoundTypeAssetUniqueIdentifier id, bool isNight) {
    const engine::Json& entry = AssetTable::Entry(id);
    SoundAsset sound;
    for (auto& clip : entry[isNight && entry.Has("nightClips") ? "nightClips" : "clips"].Items()) {
        sound.voiceLine |= foundation::IsNarrated(clip.String());
        sound.audioClips.push_back(foundation::NarratedClip(clip.String()));
    }
    const bool speaks = sound.voiceLine && foundation::SettingData::Stored().ravisVoice;
    if (auto* packs = NarratorPacks(); packs && speaks)
        sound.audioClips = packs->ClipsFor(engine::EnumName(id), sound.audioClips);
    return sound;
}

SFXViewManager::SFXViewManager() {
    if (auto* menu = foundation::ServiceLocator::TryFind<foundation::SoundPort>()) menu->StopMusic(0);
    player_->SetupVolume(SoundPlayerSetting::Stored());
    PlayBackGroundSound(Id::GameplayBGM);
    engine::App::paused.Add(this, [this](bool paused) {
        if (paused)
            player_->StopSound(SFXSoundLayers::BackgroundLayer);
        else
            StartMusic();
    });
    if (auto* packs = NarratorPacks()) packs->BeginMatch();
}

engine::Task<> SFXViewManager::PlayOpening(Id id) {
    std::vector<SoundPlayer::Clips> sounds;
    if (!LocaleProvider::IsForeignLanguage())
        sounds.push_back({foundation::OpeningClip(AssetTable::Entry(id)["clips"].Items().front().String())});
    return player_->SetAndPlaySoundPlayer(std::move(sounds));
}

void SFXViewManager::PlayUISound(Id id) {
    if (LocaleProvider::IsForeignLanguage()) return;
    player_->SetSoundPlayer(SoundAsset::Of(id).audioClips, SFXSoundLayers::UILayer);
    player_->PlayNormalSound(SFXSoundLayers::UILayer).Forget();
}

void SFXViewManager::PlayBackGroundSound(Id id) {
    const bool isPlaying = player_->IsPlayingSound(SFXSoundLayers::BackgroundLayer);
    if (id != std::exchange(music_, id) || !isPlaying) StartMusic();
}

void SFXViewManager::StartMusic() {
    constexpr double kUnderVoices = 0.3;
    if (!music_ || engine::App::paused.IsOn() || LocaleProvider::IsForeignLanguage()) return;
    player_->SetSoundPlayer(SoundAsset::Of(*music_, isNight_).audioClips, SFXSoundLayers::BackgroundLayer);
    player_->PlayLoopSound(SFXSoundLayers::BackgroundLayer, kUnderVoices);
}

void SFXViewManager::BeginPhase(const Message& phase) {
    constexpr Phases kNights{Phase::Dusk, Phase::IntroNight, Phase::Night};
    const bool isNight = kNights.Has(phase.Phase());
    if (isNight != std::exchange(isNight_, isNight)) StartMusic();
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
