#include "settings/sound/music_controller.h"

#include "engine/app/app.h"
#include "engine/kernel/chance.h"

namespace settings {
namespace {
constexpr float kFadeTime = 15;
}

engine::Task<> AudioFadeOutFadeIn::FadeIn(engine::AudioSource& source, float FadeTime, float mastervolume) {
    source.SetVolume(0);
    for (double before = engine::Loop::Get().game.now; source.Volume() < mastervolume;) {
        co_await engine::NextFrame();
        double now = engine::Loop::Get().game.now;
        source.SetVolume(
            std::min<double>(mastervolume, source.Volume() + (now - std::exchange(before, now)) / FadeTime));
    }
}

engine::Task<> AudioFadeOutFadeIn::FadeOut(engine::AudioSource& source, float FadeTime) {
    double start = source.Volume();
    for (double before = engine::Loop::Get().game.now; source.Volume() > 0;) {
        co_await engine::NextFrame();
        double now = engine::Loop::Get().game.now;
        source.SetVolume(std::max(0., source.Volume() - start * (now - std::exchange(before, now)) / FadeTime));
    }
    source.Stop();
}

void MusicPlayer::OnCreate() {
    audioSource = &GetNode().Add<engine::AudioSource>();
    audioSource->SetMuted(engine::App::paused.IsOn());
    engine::App::paused.Add(this, [this](bool paused) { audioSource->SetMuted(paused); });
}

void MusicPlayer::Play(const std::string& clip, float volume, bool loop) {
    audioSource->clip = clip;
    audioSource->loop = loop;
    audioSource->SetVolume(volume);
    audioSource->Play();
}

const engine::TypeOf<MusicController> MusicController::type{"MusicController", {}};

void MusicController::PlayMusic(SoundType soundType, float volume, bool loop) {
    std::vector<std::string> clips;
    for (auto& config : musicConfigs)
        if (config.soundType == soundType) clips.push_back(config.audio);
    if (clips.empty()) return;
    Run(PlayOne(clips[engine::Chance()() % clips.size()], soundType, masterVolume * volume, loop));
}

void MusicController::ShufflePlayMusic(SceneName sceneName, float volume) {
    std::vector<std::string> clips;
    for (auto& config : musicConfigs)
        if (config.sceneName == sceneName) clips.push_back(config.audio);
    if (clips.empty()) return;
    musicsList = std::move(clips);
    Run(PlayList(volume));
}

void MusicController::StopMusic(float timeStop) {
    if (timeStop <= 0) GetNode().DestroyChildren();  // what an earlier call let play on ends, too
    if (!currentMusicPlayer) return;
    std::exchange(currentMusicPlayer, nullptr)->GetNode().Destroy(timeStop);  // a new volume isn't for what ends
    for (auto& routine : std::exchange(routines_, {}))
        routine.Stop();
    if (fadeIn_) fadeIn_->Stop();
    musicsList.clear();
}

float MusicController::CurrentLength() const {
    return currentMusic.empty() ? 0 : float(engine::Sound::Length(currentMusic));
}

void MusicController::AdjustVolume(float volume) {
    masterVolume = volume;
    if (fadeIn_) fadeIn_->Stop();  // or it would go on towards the old volume
    if (currentMusicPlayer) currentMusicPlayer->audioSource->SetVolume(volume);
}

MusicPlayer& MusicController::NewPlayer() {
    auto& player = GetNode().AddChild("MusicPlayer").Add<MusicPlayer>();
    currentMusicPlayer = &player;
    return player;
}

void MusicController::Run(engine::Task<> routine) {
    std::erase_if(routines_, [](auto& r) { return r.Done(); });
    routines_.push_back(std::move(routine));
}

engine::Task<> MusicController::PlayOne(std::string clip, SoundType soundType, float volume, bool loop) {
    engine::Ref<MusicPlayer> player = &NewPlayer();
    musicsList.clear();
    currentMusic = clip;
    currentSoundType = soundType;
    player->Play(clip, 0, true);
    fadeIn_ = AudioFadeOutFadeIn::FadeIn(*player->audioSource, kFadeTime, volume);
    const auto length = float(engine::Sound::Length(clip));
    if (loop && length > 0) co_return;  // until it is stopped: fades between its rounds would be holes

    co_await engine::Seconds(length - kFadeTime);
    fadeIn_->Stop();
    const auto fadeOut = AudioFadeOutFadeIn::FadeOut(*player->audioSource, kFadeTime);
    co_await engine::Seconds(std::min(length, kFadeTime));
    player->GetNode().Destroy();
    currentMusic.clear();
    currentSoundType = SoundType::Default;
}

engine::Task<> MusicController::PlayList(float volume) {
    engine::Ref<MusicPlayer> player = &NewPlayer();
    const bool isAlone = musicsList.size() == 1;  // then it repeats without a gap
    for (std::size_t next = 0; !musicsList.empty(); ++next) {
        currentMusic = musicsList[next % musicsList.size()];
        double length = engine::Sound::Length(currentMusic);
        if (length <= 0) break;
        player->Play(currentMusic, volume * masterVolume, isAlone);
        if (isAlone) break;
        co_await engine::Seconds(length);
    }
}

}  // namespace settings
