#include "settings/sound/sfx_controller.h"

#include "engine/kernel/chance.h"
#include "foundation/settings/narrator.h"

namespace settings {
namespace {

int RandomInt(int from, int below) {
    return below > from ? std::uniform_int_distribution<int>(from, below - 1)(engine::Chance()) : from;
}

/// They accompany what happens, the most telling ones last. Of those that start together only one is heard, and none
/// together with a sound that isn't listed.
constexpr std::array kCompanions{SoundType::ButtonClick, SoundType::CancelButton, SoundType::switchTab,
                                 SoundType::ClosePopup,  SoundType::OpenPopup,    SoundType::PlayButton,
                                 SoundType::PrizeSFX};
constexpr double kTogetherSeconds = 0.1;

}  // namespace

const engine::TypeOf<SFXController> SFXController::type{"SFXController", {}};

float SFXController::PlaySound(SoundType soundType, const How& how) {
    const bool isHeard = how.startTime > 0 || TakesOver(soundType);
    for (auto& config : soundConfigs) {
        if (config.soundType != soundType) continue;
        if (config.audio.empty()) return 0;
        const std::string& clip = config.audio[std::size_t(RandomInt(0, int(config.audio.size())))];
        currentSFX = foundation::NarratedClip(clip);
        How when = how;
        if (foundation::IsNarrated(clip)) when.startTime = WaitForNarrator(how.startTime);
        if (!isHeard) continue;
        auto& player = GetNode().AddChild("SFXPlayer").Add<SFXPlayer>();
        if (how.startTime <= 0) latest_.player = &player;
        Play(player, currentSFX, masterVolume * how.volume, when).Forget();
    }
    return CurrentLength();
}

bool SFXController::TakesOver(SoundType soundType) {
    const double now = engine::Loop::Get().game.now;
    const auto rank = std::ranges::find(kCompanions, soundType) - kCompanions.begin();
    const bool isCompanion = rank < std::ssize(kCompanions);
    if (now < latest_.start + kTogetherSeconds) {
        if (isCompanion && rank <= latest_.rank) return false;
        if (latest_.rank < std::ssize(kCompanions) && latest_.player) latest_.player->GetNode().Destroy();
    }
    latest_ = {now, rank, nullptr};
    return true;
}

float SFXController::WaitForNarrator(float startTime) {
    const double now = engine::Loop::Get().game.now;
    const double start = std::max(now + startTime, narratorIsFree_);
    narratorIsFree_ = start + CurrentLength();
    return float(start - now);
}

float SFXController::CurrentLength() const { return currentSFX.empty() ? 0 : float(engine::Sound::Length(currentSFX)); }

void SFXController::AdjustVolume(float volume) {
    if (currentSFXPlayer) currentSFXPlayer->audioSource->SetVolume(volume);
    masterVolume = volume;
}

engine::Task<> SFXController::Play(SFXPlayer& player, std::string clip, float volume, How how) {
    co_await engine::Seconds(how.startTime);
    currentSFXPlayer = &player;
    player.audioSource->clip = clip;
    player.audioSource->SetVolume(volume);
    // In whole hundredths, the upper bound excluded.
    if (how.hasPitch) player.audioSource->pitch = RandomInt(int(how.pitchMin * 100), int(how.pitchMax * 100)) / 100.;
    player.audioSource->Play();
    double length = engine::Sound::Length(clip);
    player.GetNode().Destroy(how.stopTime > 0 ? std::min<double>(how.stopTime, length) : length);
}

}  // namespace settings
