/*
 * Plays generated tones and checks the outcome at two levels. Some tests start voices through
 * Sound and run the game's loop to see when they end; others put channels into a Mixer of their
 * own, mix into a buffer and measure the samples. The fixture writes the files, waits until clips
 * are read and returns the left side of the mix. As the files hold a constant 0.5 or a sine of
 * that height, volumes, lengths and clicks can be told from the numbers.
 */
#include "engine/sound/sound.h"

#include <numbers>

#include <sndfile.h>

#include "engine/device/store.h"
#include "engine/sound/mixer.h"
#include "test/support/game_test.h"

namespace engine {
namespace {

constexpr int kRate = 48000;

struct SoundTest : test::GameTest {
    ~SoundTest() override { Sound::StopAll(); }
    /// A file with a constant or humming tone.
    std::string Write(const std::string& name, double seconds, int format = SF_FORMAT_WAV | SF_FORMAT_PCM_16,
                      int rate = kRate, double hertz = 0) {
        auto path = (Folders::Cache() / name).string();
        std::filesystem::create_directories(Folders::Cache());
        SF_INFO info{};
        info.samplerate = rate;
        info.channels = 1;
        info.format = format;
        SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
        // Without hertz the samples stay at 0.5, which makes loudness and length easy to measure.
        // With hertz they become a sine between -0.5 and 0.5.
        std::vector<float> samples(std::size_t(seconds * rate), 0.5f);
        if (hertz > 0)
            for (std::size_t i = 0; i < samples.size(); ++i)
                samples[i] *= float(std::sin(2 * std::numbers::pi * hertz * double(i) / rate));
        EXPECT_EQ(sf_writef_float(file, samples.data(), sf_count_t(samples.size())), sf_count_t(samples.size()));
        sf_close(file);
        return path;
    }
    std::shared_ptr<Channel> Open(const std::string& path) {
        auto channel = std::make_shared<Channel>();
        auto clip = SoundClip::Open(path);
        // Waits for the whole clip, so that a test which mixes at once doesn't depend on how fast
        // the file is read.
        EXPECT_TRUE(RunUntil([&] { return clip->ready == clip->frames; }, test::kHoldClock));
        channel->clip = clip;
        return channel;
    }
    /// The left side of what is heard of one clip, which is read as it is needed.
    std::vector<float> HearStream(const std::shared_ptr<Channel>& channel, double seconds) {
        constexpr double kStep = 0.5;
        Mixer mixer(kRate);
        EXPECT_TRUE(mixer.Add(channel));
        std::vector<float> heard;
        for (double at = kStep; at <= seconds; at += kStep) {
            // The clip's frames needed by the end of this step, and three more. At pitch 2 and
            // 48000 frames a second the first half second needs 48003. Mixing before they are
            // ready could put gaps into the result that have nothing to do with the mixer.
            const double needed = at * channel->pitch * channel->clip->rate + 3;
            EXPECT_TRUE(RunUntil([&] { return channel->clip->IsReady(needed); }, test::kHoldClock)) << at;
            std::ranges::copy(Hear(mixer, kStep), std::back_inserter(heard));
        }
        return heard;
    }
    /// The left side of what is heard.
    std::vector<float> Hear(Mixer& mixer, double seconds) {
        // The mixer writes left and right in turn, so the buffer has two floats for a frame and
        // Mix is given half its size.
        std::vector<float> both(2 * std::size_t(seconds * kRate)), left;
        mixer.Mix(both.data(), both.size() / 2);
        for (std::size_t i = 0; i < both.size(); i += 2)
            left.push_back(both[i]);
        return left;
    }
    // The largest step between two neighbouring samples. A click shows up as a large one; steps
    // between two separate calls of Hear aren't seen.
    static float Jump(const std::vector<float>& heard) {
        float most = 0;
        for (std::size_t i = 1; i < heard.size(); ++i)
            most = std::max(most, std::abs(heard[i] - heard[i - 1]));
        return most;
    }
    static double Heard(const std::vector<float>& heard) {  // seconds
        // Counts the samples that aren't nearly silent, wherever they lie. This gives a length
        // only for constant tones, as a sine is also near zero at its crossings.
        return double(std::count_if(heard.begin(), heard.end(), [](float x) { return std::abs(x) > 0.01f; })) / kRate;
    }
};

TEST_F(SoundTest, AVoiceTakesItsTimeOnTheGamesClock) {
    auto clip = Write("two.wav", 2);
    struct Case {
        Sound::How how;
        double ends;
    };
    // The clip lasts 2 seconds, so pitch 2 ends it after 1 and a delay of 1 after 3. A cut at 5
    // changes nothing unless the clip loops. Each end is checked 0.1 seconds before and after it.
    for (auto& [how, ends] : std::vector<Case>{{{}, 2},
                                               {{.pitch = 2}, 1},
                                               {{.delay = 1}, 3},
                                               {{.cutAfter = 0.7}, 0.7},
                                               {{.cutAfter = 5}, 2},
                                               {{.loop = true, .cutAfter = 5}, 5}}) {
        auto voice = Sound::Play(clip, how);
        Task<> finished = voice.Finished();
        loop.Run(ends - 0.1);
        EXPECT_TRUE(voice.Playing()) << ends;
        EXPECT_FALSE(finished.Done()) << ends;
        loop.Run(0.2);
        EXPECT_FALSE(voice.Playing()) << ends;
        EXPECT_TRUE(finished.Done()) << ends;
    }
    EXPECT_DOUBLE_EQ(Sound::Play(clip, {.pitch = 0.5}).Length(), 4);
    EXPECT_DOUBLE_EQ(Sound::Length(clip), 2);
}

TEST_F(SoundTest, ALoopEndsWhenItIsStoppedAndItsWaiterGoesOn) {
    auto voice = Sound::Play(Write("one.wav", 1), {.loop = true});
    Task<> finished = voice.Finished();
    loop.Run(10);
    EXPECT_TRUE(voice.Playing());
    // The voice fades for half a second: it still plays after 0.3 seconds and is over after 0.6.
    voice.Stop(0.5);
    loop.Run(0.3);
    EXPECT_TRUE(voice.Playing());
    loop.Run(0.3);
    EXPECT_TRUE(finished.Done());
    finished.await_resume();  // no error
}

TEST_F(SoundTest, WhatCantBePlayedIsLoggedOnceAndOverAtOnce) {
    auto broken = (Folders::Cache() / "broken.ogg").string();
    WriteFileSafely(broken, "OggS no more");
    for (auto& clip : {broken, std::string("no such sound")}) {
        // The clip is tried twice but may leave only one error. Looping must not keep such a voice
        // alive either.
        for (int i = 0; i < 2; ++i) {
            auto voice = Sound::Play(clip, {.loop = true});
            loop.Run(0.1);
            EXPECT_FALSE(voice.Playing());
        }
        EXPECT_EQ(TakeErrors().size(), 1u);
        EXPECT_EQ(Sound::Length(clip), 0);
    }
    EXPECT_FALSE(Sound::Voice().Playing());
    EXPECT_TRUE(Sound::Voice().Finished().Done());
}

TEST_F(SoundTest, ReadsAllKindsOfFiles) {
    struct Case {
        const char* name;
        int format;
        int rate;
    };
    for (auto& [name, format, rate] : {Case{"a.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 22050},
                                       Case{"a.ogg", SF_FORMAT_OGG | SF_FORMAT_VORBIS, 44100},
                                       Case{"a.mp3", SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 44100},
                                       Case{"a.flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 48000}}) {
        auto channel = Open(Write(name, 1, format, rate, 440));
        EXPECT_NEAR(channel->clip->Seconds(), 1, 0.06) << name;
        Mixer mixer(kRate);
        ASSERT_TRUE(mixer.Add(channel));
        auto heard = Hear(mixer, 0.5);
        // Upward crossings of zero count the waves between 0.1 and 0.5 seconds: 440 * 0.4 = 176.
        // Were the 22050 Hz file played without converting its rate, its tone would be at about
        // 958 Hz and the count far off.
        int crossings = 0;
        for (std::size_t i = kRate / 10 + 1; i < heard.size(); ++i)
            crossings += heard[i - 1] < 0 && heard[i] >= 0;
        EXPECT_NEAR(crossings, 440 * 0.4, 2) << name;  // still the same tone
        EXPECT_NEAR(*std::max_element(heard.begin(), heard.end()), 0.5, 0.05) << name;
    }
}

TEST_F(SoundTest, TheMixerKeepsDelaysLengthsAndLoops) {
    auto path = Write("half.wav", 0.5);
    struct Case {
        double pitch, delay, cut;
        bool loop;
        double from, seconds;
    };
    // A cut of 0 means none. Pitch 2 halves the half second to 0.25, and the loop fills all 2
    // seconds that are mixed. The tolerance for the start has to cover the limiter's delay too.
    for (auto& c : {Case{1, 0, 0, false, 0, 0.5}, Case{2, 0, 0, false, 0, 0.25}, Case{1, 0.3, 0, false, 0.3, 0.5},
                    Case{1, 0, 0.2, false, 0, 0.2}, Case{1, 0, 0, true, 0, 2}}) {
        Mixer mixer(kRate);
        auto channel = Open(path);
        channel->pitch = c.pitch;
        channel->delay = c.delay;
        channel->cutAfter = c.cut;
        channel->loop = c.loop;
        mixer.Add(channel);
        auto heard = Hear(mixer, 2);
        auto first = std::find_if(heard.begin(), heard.end(), [](float x) { return x > 0.01f; });
        EXPECT_NEAR(double(first - heard.begin()) / kRate, c.from, 0.003);
        EXPECT_NEAR(Heard(heard), c.seconds, 0.012);
    }
}

TEST_F(SoundTest, ALongClipIsReadWhileItPlays) {
    // 0.3 * 12 gives 3.6 waves, so the clip ends within a wave at about -0.29 and its repeat
    // starts at 0. A loop that begins too early or too late therefore gives wrong samples.
    constexpr double kHertz = 0.3, kSeconds = 12;  // each moment sounds different, and a repeat begins with a jump
    struct Case {
        const char* name;
        int format;
        double pitch;
        bool loop;
        double truncated;
        float tolerance;
    };
    for (auto& c : {Case{"once.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, false, 0, 1e-4f},
                    Case{"loop.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, true, 0, 1e-4f},
                    Case{"fast.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 2, true, 0, 1e-4f},
                    Case{"loop.ogg", SF_FORMAT_OGG | SF_FORMAT_VORBIS, 1, true, 0, 0.05f},
                    Case{"torn.flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, true, 0.5, 1e-4f}}) {
        const std::string path = Write(c.name, kSeconds, c.format, kRate, kHertz);
        // Half of the file's bytes are cut off after writing, so the sound breaks off before the
        // length it was written with.
        if (c.truncated > 0)
            std::filesystem::resize_file(path, std::uintmax_t(double(std::filesystem::file_size(path)) * c.truncated));
        auto channel = std::make_shared<Channel>();
        channel->clip = SoundClip::Open(path, c.loop ? SoundClip::Use::Loop : SoundClip::Use::Once);
        channel->pitch = c.pitch;
        channel->loop = c.loop;
        ASSERT_TRUE(channel->clip->IsStream());
        auto heard = HearStream(channel, 2.5 * kSeconds);
        // The limiter hands its samples on kDelay frames late. Without them, sample i belongs to
        // frame i * pitch of the clip and can be compared with the computed tone.
        heard.erase(heard.begin(), heard.begin() + Limiter::kDelay);
        const auto frames = std::size_t(kSeconds * kRate);
        std::size_t wrong = 0, silent = 0;
        for (std::size_t i = 0; i < heard.size(); ++i) {
            const std::size_t frame = std::size_t(double(i) * c.pitch);
            const bool over = frame >= frames && !c.loop;
            const double tone = 0.5 * std::sin(2 * std::numbers::pi * kHertz * double(frame % frames) / kRate);
            // Silence is counted apart from wrong samples, since a torn file may leave gaps but
            // must not sound different. The share of silence below then shows whether there are
            // too many gaps.
            silent += heard[i] == 0;
            wrong += heard[i] != 0 && std::abs(heard[i] - (over ? 0 : tone)) > c.tolerance;
        }
        EXPECT_EQ(wrong, 0u) << c.name;
        // A clip of 12 seconds played once leaves 18 of the 30 seconds silent, which is 0.6. A
        // loop is silent only where its file is torn, here for about half the time.
        const double expected = c.loop ? c.truncated : 1.5 / 2.5;
        EXPECT_NEAR(double(silent) / double(heard.size()), expected, 0.15) << c.name;
    }
}

TEST_F(SoundTest, AStreamEndsWithItsChannel) {
    auto clip = SoundClip::Open(Write("long.wav", 12), SoundClip::Use::Loop);
    std::weak_ptr<SoundClip> weak = clip;
    clip = nullptr;
    // Waits instead of checking at once, since the clip may still be held for a moment while it is
    // read. A looping stream has no end of its own, so letting go of it has to be enough.
    EXPECT_TRUE(RunUntil([&] { return weak.expired(); }, test::kHoldClock));
}

TEST_F(SoundTest, ChangesOfVolumeAndStopsDontClick) {
    Mixer mixer(kRate);
    auto channel = Open(Write("long.wav", 3));
    channel->fade = 0.1;
    mixer.Add(channel);
    auto heard = Hear(mixer, 0.2);
    // Going from 0 to 0.5 at once would be a jump of 0.5. Spread over the fade of 0.1 seconds, or
    // 4800 frames, the steps are tiny.
    EXPECT_LT(Jump(heard), 0.01);
    EXPECT_NEAR(heard.back(), 0.5, 0.001);
    channel->volume = 0.2f;
    heard = Hear(mixer, 0.1);
    EXPECT_LT(Jump(heard), 0.01);
    EXPECT_NEAR(heard.back(), 0.1, 0.001);
    // Even a stop that is given no time has to go down from 0.1 without a step of 0.01.
    channel->stop = 0;
    heard = Hear(mixer, 0.1);
    EXPECT_LT(Jump(heard), 0.01);
    EXPECT_EQ(heard.back(), 0);
    std::weak_ptr<Channel> weak = channel;
    // This lets go of the test's own pointer to the stopped channel. The mixer may hold another,
    // which has to be gone once Add returns.
    channel = Open(Write("next.wav", 0.1));
    mixer.Add(channel);
    EXPECT_TRUE(weak.expired());  // what is over is freed by the main thread
}

TEST_F(SoundTest, TheGameStepsBackForWhoTalksIntoTheMicrophone) {
    Mixer mixer(kRate);
    auto music = Open(Write("music.wav", 1));
    music->loop = true;
    mixer.Add(music);
    mixer.isRecording = true;
    // Mixes in pieces of 10 milliseconds and gives the last sample, which is the level reached
    // after that time.
    const auto after = [&](double seconds) {
        std::vector<float> heard;
        for (double at = 0; at < seconds; at += 0.01)  // as the sound card asks for it
            heard = Hear(mixer, 0.01);
        return heard.back();
    };
    // The looping music sinks slowly: from 0.5 to about 0.3 after 0.2 seconds, and to a tenth,
    // 0.05, in the next half second.
    EXPECT_NEAR(after(0.2), 0.3, 0.02);
    EXPECT_NEAR(after(0.5), 0.05, 0.001);
    // The line doesn't loop and keeps its full 0.5 while there is only recording. Once somebody
    // talks it sinks to a fifth, 0.1, on top of the music's 0.05.
    mixer.Add(Open(Write("line.wav", 1)));
    EXPECT_NEAR(after(0.1), 0.05 + 0.5, 0.001) << "nobody talks over the narrator";
    mixer.isTalking = true;
    EXPECT_NEAR(after(0.1), 0.05 + 0.1, 0.001);
    mixer.isRecording = mixer.isTalking = false;
    // The line of one second is over by now, so the 0.5 is the music alone, back at its full
    // volume.
    EXPECT_NEAR(after(1.5), 0.5, 0.001);
}

TEST_F(SoundTest, ManyLoudSoundsAreTurnedDownNotCut) {
    Mixer mixer(kRate);
    const auto hum = Write("hum.wav", 1, SF_FORMAT_WAV | SF_FORMAT_PCM_16, kRate, 200);
    mixer.Add(Open(hum));
    // A tenth of a second holds 20 whole waves of 200 Hz, so the four hums added next start in
    // step. Together the five would reach 5 * 0.5 = 2.5.
    Hear(mixer, 0.1);
    for (int i = 0; i < 4; ++i)
        mixer.Add(Open(hum));  // in step with the first
    const auto heard = Hear(mixer, 0.3);
    const auto [lowest, highest] = std::ranges::minmax(heard);
    EXPECT_NEAR(highest, Limiter::kCeiling, 0.02);
    EXPECT_NEAR(lowest, -Limiter::kCeiling, 0.02);
    // A wave with a height of 2.5 that is merely cut off still rises by about 0.065 a sample near
    // zero, while one turned down to a height of 1 rises by about 0.026.
    EXPECT_LT(Jump(heard), 0.05) << "a cut wave would jump";
}

}  // namespace
}  // namespace engine
