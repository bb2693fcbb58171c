#include <sndfile.h>

#include "engine/app/app.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/template.h"
#include "engine/view/button.h"
#include "foundation/settings/narrator.h"
#include "foundation/settings/sounds.h"
#include "settings/player/settings_manager.h"
#include "settings/sound/audio_manager.h"
#include "test/support/game_test.h"

namespace settings {
namespace {

using foundation::ServiceLocator;

struct Sounds : test::GameTest {
    Sounds() {
        ServiceLocator::Init();
        ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        SoundConfigurer::RegisterSelf(ServiceLocator::Register(engine::Make<foundation::ConfigurationManager>()));
    }
    ~Sounds() override { engine::Sound::StopAll(); }
    void Start() {
        SettingsManager_ServiceInstaller(config).Install();
        audio = &engine::Templates::Build<AudioManager>(Root());
        settings = &ServiceLocator::Find<SettingsManager>();
        effects = Root().FindBelow<SFXController>();
        music = Root().FindBelow<MusicController>();
        effects->soundConfigs = {{SoundType::Vote, {"vote"}},
                                 {SoundType::Lose, {"lose"}},
                                 {SoundType::Fart, {}},
                                 {SoundType::Win, {"vote"}},
                                 {SoundType::Win, {"lose"}}};
        loop.Frame();
    }
    std::vector<SFXPlayer*> Playing() {
        auto all = effects->GetNode().FindAll<SFXPlayer>();
        std::erase_if(all, [](auto* player) { return !player->audioSource->Playing(); });
        return all;
    }
    double Volume() { return music->currentMusicPlayer->audioSource->Volume(); }

    std::shared_ptr<SettingManagerConfig> config = std::make_shared<SettingManagerConfig>();
    AudioManager* audio = nullptr;
    SettingsManager* settings = nullptr;
    SFXController* effects = nullptr;
    MusicController* music = nullptr;
};

TEST_F(Sounds, EveryConfiguredClipIsThere) {
    engine::Json json = foundation::ConfigurationFile("sounds");
    std::set<std::string> clips;
    for (auto& [type, names] : json["effects"].Members())
        for (auto& name : names.Items())
            clips.insert(name.String());
    for (auto& piece : json["music"].Items()) {
        clips.insert(piece["audio"].String());
        EXPECT_GT(engine::Sound::Length(piece["audio"].String()), 60) << "its fades take half a minute";
    }
    for (auto& clip : clips)
        EXPECT_GT(engine::Sound::Length(foundation::NarratedClip(clip)), 0.05) << clip;
    Start();
    EXPECT_FALSE(music->musicConfigs.empty());
}

/// Clicks come from clips that begin or end in mid-air.
TEST_F(Sounds, TheGamesEffectsAreAudibleAndClean) {
    for (auto& file : engine::Resources::List("sounds")) {
        if (!file.ends_with(".wav")) continue;
        SF_INFO info{};
        SNDFILE* sound = sf_open(engine::Resources::Find(file).c_str(), SFM_READ, &info);
        ASSERT_TRUE(sound) << file;
        std::vector<short> samples(std::size_t(info.frames * info.channels));
        sf_readf_short(sound, samples.data(), info.frames);
        sf_close(sound);
        int peak = 0;
        for (const short sample : samples)
            peak = std::max(peak, std::abs(int(sample)));
        EXPECT_GT(peak, 2000) << file;
        EXPECT_LT(peak, 32000) << file;
        EXPECT_LT(std::abs(samples.front()), 300) << file;
        EXPECT_LT(std::abs(samples.back()), 300) << file;
    }
}

TEST_F(Sounds, AnEffectPlaysAtTheStoredVolumeForItsLength) {
    Start();
    settings->SetSoundVolume(0.5f);
    float length = foundation::PlaySound(SoundType::Lose, 0.8f);
    EXPECT_FLOAT_EQ(length, float(engine::Sound::Length("lose")));
    loop.Run(0.1);
    ASSERT_EQ(Playing().size(), 1u);
    EXPECT_FLOAT_EQ(float(Playing()[0]->audioSource->Volume()), 0.4f);
    loop.Run(length);
    EXPECT_TRUE(effects->GetNode().Children().empty());
}

TEST_F(Sounds, EachMatchingEntryPlays) {
    Start();
    EXPECT_FLOAT_EQ(audio->PlaySound(SoundType::Win), float(engine::Sound::Length("lose")));
    loop.Run(0.1);
    EXPECT_EQ(Playing().size(), 2u);
    EXPECT_EQ(audio->PlaySound(SoundType::Fart), 0) << "an entry without clips";
    EXPECT_FLOAT_EQ(audio->PlaySound(SoundType::Default), float(engine::Sound::Length("lose")))
        << "nothing plays; the last length stands";
}

TEST_F(Sounds, TheNarratorEndsALineBeforeTheNext) {
    Start();
    effects->soundConfigs = {{SoundType::WakeupDoctor, {"narrator/DoctorWakeup"}},
                             {SoundType::AskActionsDoctor, {"narrator/AskDoctor"}}};
    const float first = audio->PlaySound(SoundType::WakeupDoctor);
    loop.Run(0.5);
    audio->PlaySound(SoundType::AskActionsDoctor);
    loop.Run(first - 0.6);
    ASSERT_EQ(Playing().size(), 1u);
    EXPECT_EQ(Playing()[0]->audioSource->clip, "narrator/fa/DoctorWakeup");
    loop.Run(0.2);
    ASSERT_EQ(Playing().size(), 1u);
    EXPECT_EQ(Playing()[0]->audioSource->clip, "narrator/fa/AskDoctor");
}

TEST_F(Sounds, DelayCutAndPitch) {
    Start();
    audio->PlaySound(SoundType::Lose, 1, 2, 0.7f, true, 0.9f, 1.1f);
    loop.Run(1.9);
    EXPECT_TRUE(Playing().empty());
    loop.Run(0.2);
    ASSERT_EQ(Playing().size(), 1u);
    double pitch = Playing()[0]->audioSource->pitch * 100;
    EXPECT_NEAR(pitch, std::round(pitch), 1e-9);
    EXPECT_TRUE(pitch > 89.9 && pitch < 109.1) << pitch;
    loop.Run(0.7);
    EXPECT_TRUE(Playing().empty());
}

TEST_F(Sounds, AControlIsHeardUnlessItsActionWas) {
    Start();
    effects->soundConfigs.push_back({SoundType::ButtonClick, {"button"}});
    auto& button = Add<engine::Button>();
    button.Click();
    loop.Frame();
    EXPECT_EQ(effects->currentSFX, "button");
    button.clicked.Add(audio, [this] { audio->PlaySound(SoundType::Vote); });
    button.Click();
    loop.Frame();
    EXPECT_EQ(effects->currentSFX, "vote");
}

TEST_F(Sounds, OfSoundsThatStartTogetherTheMostTellingIsHeard) {
    Start();
    effects->soundConfigs = {{SoundType::ButtonClick, {"button"}},
                             {SoundType::ClosePopup, {"popup_close"}},
                             {SoundType::OpenPopup, {"popup_open"}},
                             {SoundType::OnLoadClaimReward, {"reward"}},
                             {SoundType::Vote, {"vote"}}};
    using enum SoundType;
    using Names = std::set<std::string>;
    const std::pair<std::vector<SoundType>, Names> cases[] = {
        {{ButtonClick, OpenPopup}, {"popup_open"}},
        {{OpenPopup, ClosePopup, ButtonClick}, {"popup_open"}},
        {{ClosePopup, ClosePopup}, {"popup_close"}},
        {{ButtonClick, ClosePopup, OnLoadClaimReward, OpenPopup}, {"reward"}},
        {{Vote, OnLoadClaimReward}, {"reward", "vote"}},
    };
    for (auto& [types, expected] : cases) {
        for (const SoundType type : types) {
            audio->PlaySound(type);
            loop.Frame();
        }
        loop.Run(0.05);
        Names heard;
        for (auto* player : Playing())
            heard.insert(player->audioSource->clip);
        EXPECT_EQ(heard, expected);
        loop.Run(3);
    }
}

TEST_F(Sounds, MusicFadesInAndOut) {
    Start();
    settings->SetMusicVolume(0.5f);
    float length = float(engine::Sound::Length("music_home"));
    audio->PlayMusic(SoundType::MainmenuMusics);
    loop.Run(3);
    EXPECT_NEAR(Volume(), 0.2, 0.01);
    loop.Run(5);
    EXPECT_NEAR(Volume(), 0.5, 1e-6);
    EXPECT_EQ(audio->IfThereIsAMusicPlaying(), std::pair(true, SoundType::MainmenuMusics));
    loop.Run(length - 15 - 8 + 7.5);
    EXPECT_NEAR(Volume(), 0.25, 0.01);
    loop.Run(7.6);
    EXPECT_TRUE(music->GetNode().Children().empty());
    EXPECT_EQ(audio->IfThereIsAMusicPlaying(), std::pair(false, SoundType::Default));
}

TEST_F(Sounds, LoopingMusicGoesOnWithoutAFade) {
    Start();
    audio->PlayMusic(SoundType::MainmenuMusics, 1, true);
    for (const double seconds : {16., engine::Sound::Length("music_home") - 16, 2.}) {
        loop.Run(seconds);
        EXPECT_TRUE(music->currentMusicPlayer->audioSource->Playing());
        EXPECT_EQ(Volume(), 1);
    }
    EXPECT_TRUE(audio->IfThereIsAMusicPlaying().first);
}

TEST_F(Sounds, MusicIsSilentInTheBackgroundWheneverItBegan) {
    Start();
    audio->PlayMusic(SoundType::SpeakingMusic, 0.3f, true);
    engine::App::paused.Raise(true);
    EXPECT_TRUE(music->currentMusicPlayer->audioSource->IsMuted());
    audio->StopMusic();
    audio->PlayMusic(SoundType::CityNightBGM, 0.3f, true);
    EXPECT_TRUE(music->currentMusicPlayer->audioSource->IsMuted());
    engine::App::paused.Raise(false);
    EXPECT_FALSE(music->currentMusicPlayer->audioSource->IsMuted());
}

TEST_F(Sounds, MusicPlaysOnAsItWasUntilTheNextHasRisen) {
    Start();
    audio->PlayMusic(SoundType::SpeakingMusic, 0.3f, true);
    loop.Run(6);
    const engine::Ref<MusicPlayer> last = music->currentMusicPlayer;
    audio->StopMusic(3);
    audio->PlayMusic(SoundType::CityNightBGM, 0.3f, true);
    loop.Run(2.9);
    ASSERT_TRUE(last);
    EXPECT_TRUE(last->audioSource->Playing());
    EXPECT_NEAR(last->audioSource->Volume(), 0.3, 1e-6);
    EXPECT_GT(Volume(), 0.15);
    loop.Run(0.2);
    EXPECT_FALSE(last);
}

TEST_F(Sounds, SilenceEndsAlsoTheMusicThatMakesWayForTheNext) {
    Start();
    audio->PlayMusic(SoundType::SpeakingMusic, 0.3f, true);
    loop.Run(1);
    const engine::Ref<MusicPlayer> last = music->currentMusicPlayer;
    audio->StopMusic(3);
    audio->PlayMusic(SoundType::CityNightBGM, 0.3f, true);
    loop.Run(1);
    ASSERT_TRUE(last);
    audio->StopMusic();
    loop.Run(0.1);
    EXPECT_FALSE(last);
}

/// Its end flows into its start, and no moment there is a hole.
TEST_F(Sounds, MusicRepeatsWithoutAHole) {
    for (const std::string& file : engine::Resources::List("sounds")) {
        if (file.find("music_") == file.npos) continue;
        SF_INFO info{};
        SNDFILE* sound = sf_open(engine::Resources::Find(file).c_str(), SFM_READ, &info);
        ASSERT_TRUE(sound) << file;
        std::vector<float> samples(std::size_t(info.frames * info.channels));
        sf_readf_float(sound, samples.data(), info.frames);
        sf_close(sound);
        const auto level = [&](auto from, auto to) {
            return std::sqrt(std::inner_product(from, to, from, 0.) / double(to - from));
        };
        const auto halfSecond = std::ptrdiff_t(info.samplerate / 2 * info.channels);
        const double usual = level(samples.begin(), samples.end());
        EXPECT_GT(level(samples.begin(), samples.begin() + halfSecond), usual / 5) << file;
        EXPECT_GT(level(samples.end() - halfSecond, samples.end()), usual / 5) << file;
    }
}

TEST_F(Sounds, AChangedVolumeHoldsWhileMusicFadesIn) {
    Start();
    audio->PlayMusic(SoundType::MainmenuMusics);
    loop.Run(5);
    settings->SetMusicVolume(0.1f);
    loop.Run(12);
    EXPECT_NEAR(Volume(), 0.1, 1e-6);
}

TEST_F(Sounds, APlaylistGoesRoundUntilItIsStopped) {
    Start();
    music->musicConfigs = {{SoundType::Win, SceneName::Meta, "win"},
                           {SoundType::Win, SceneName::GamePlay, "vote"},
                           {SoundType::Lose, SceneName::Meta, "lose"}};
    audio->ShufflePlayMusic(SceneName::Meta, 0.5f);
    for (auto clip : {"win", "lose", "win"}) {
        loop.Run(0.1);
        EXPECT_EQ(music->currentMusic, clip);
        EXPECT_EQ(Volume(), 0.5);
        loop.Run(engine::Sound::Length(clip) - 0.05);
    }
    audio->StopMusic();
    loop.Run(5);
    EXPECT_TRUE(music->GetNode().Children().empty());
    EXPECT_TRUE(audio->IfThereIsAMusicPlaying().first) << "what was stopped still counts";
}

TEST_F(Sounds, SettingsOutliveARestart) {
    Start();
    EXPECT_EQ(settings->GetData(), SettingData());
    EXPECT_FALSE(engine::Preferences::Has(SettingData::kKey)) << "nothing is stored before the first change";
    SettingData changed{0.25f, 0.5f, false, false, false};
    settings->SetData(changed);
    EXPECT_FALSE(engine::Preferences::Has(SettingData::kKey));
    settings->SetSearchable(false);
    EXPECT_EQ(
        engine::Preferences::Text(SettingData::kKey),
        R"({"sfxVolume":0.25,"musicVolume":0.5,"showPlayerRandomName":false,"ravisVoice":false,"searchable":false})");
    EXPECT_EQ(static_cast<SettingData&>(*config), changed);
    engine::Preferences::Reload();
    EXPECT_EQ(engine::Make<SettingsManager>()->GetData(), changed);
}

TEST_F(Sounds, UnreadableSettingsAreTheDefaults) {
    for (auto text : {"{", R"({"sfxVolume": "loud"})"}) {
        engine::Preferences::Set(SettingData::kKey, text);
        EXPECT_EQ(SettingData::Stored(), SettingData());
        EXPECT_EQ(TakeErrors().size(), 1u);
    }
}

}  // namespace
}  // namespace settings
