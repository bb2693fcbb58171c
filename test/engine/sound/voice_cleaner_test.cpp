/*
 * Sends made-up voices, echoes and hums through VoiceCleaner, SoundStream and PlayedSound and
 * judges the result by energy, reserve or jumps. VoiceCleaner gets the recorded and the played
 * sound side by side and keeps what it has learnt between calls, so the order of the calls
 * matters. The SoundStream tests write and mix equal amounts, so that a change of Buffered() shows
 * what the stream itself has left out.
 */
#include "engine/sound/voice_cleaner.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "engine/sound/mixer.h"

namespace engine {
namespace {

using Samples = std::vector<float>;

/// Bursts of noise, like syllables.
Samples Speech(int seconds) {
    // The fixed seed gives the same noise in every run, so the limits below don't depend on
    // chance.
    std::mt19937 random(1);
    std::normal_distribution<float> noise;
    Samples speech;
    float smooth = 0;
    for (int i = 0; i < seconds * SoundStream::kRate; ++i) {
        smooth = 0.9f * smooth + 0.1f * noise(random);
        // Only the upper half of a 1.5 Hz sine lets the noise through: bursts of a third of a
        // second with pauses as long.
        speech.push_back(0.6f * smooth *
                         float(std::max(0., std::sin(2 * std::numbers::pi * 1.5 * i / SoundStream::kRate))));
    }
    return speech;
}

double Energy(std::span<const float> samples) {
    double energy = 0;
    for (float sample : samples)
        energy += sample * sample;
    return energy;
}

constexpr std::size_t kCallSamples = SoundStream::kRate / 60;

Samples Clean(const Samples& recorded, const Samples& played) {
    VoiceCleaner cleaner;
    Samples cleaned;
    // Recorded must be at least as long as played, whose length sets the loop. A rest too short
    // for a whole call is left out, and a call may return fewer samples than it was given.
    for (std::size_t at = 0; at + kCallSamples <= played.size(); at += kCallSamples) {
        const auto part = [&](const Samples& all) { return std::span(all).subspan(at, kCallSamples); };
        for (float sample : cleaner.Clean(part(recorded), part(played)))
            cleaned.push_back(sample);
    }
    return cleaned;
}

/// Syllables of a voice whose pitch rises and falls.
Samples Vowels(int seconds) {
    Samples vowels;
    double phase = 0;
    for (int i = 0; i < seconds * SoundStream::kRate; ++i) {
        const double time = double(i) / SoundStream::kRate;
        // The phase is summed up step by step, because the pitch moves between 105 and 155 Hz.
        // Multiplying the current pitch by the time would bend the tone ever more as time goes on.
        phase += 2 * std::numbers::pi * (130 + 25 * std::sin(3 * time)) / SoundStream::kRate;
        double sum = 0;
        for (int overtone = 1; overtone < 25; ++overtone)
            sum += std::sin(overtone * phase) / overtone;
        // A syllable of a quarter of a second is followed by a pause of the same length, so a
        // whole second holds two syllables wherever it starts.
        vowels.push_back(float(0.3 * sum * std::max(0., std::sin(2 * std::numbers::pi * 2 * time))));
    }
    return vowels;
}

TEST(VoiceCleaner, BringsALoudAndASoftTalkerToOneLevel) {
    const Samples loud = Vowels(20), silence(loud.size());
    Samples soft = loud;
    for (float& sample : soft)
        sample *= 0.1f;
    const Samples loudOne = Clean(loud, silence), softOne = Clean(soft, silence);
    for (const int second : {1, 5, 17}) {
        const auto heard = [&](const Samples& all) {
            return Energy(std::span(all).subspan(std::size_t(second * SoundStream::kRate), SoundStream::kRate));
        };
        EXPECT_NEAR(10 * std::log10(heard(loudOne) / heard(softOne)), 0, 6) << "decibels, of 20; second " << second;
    }
}

TEST(VoiceCleaner, RemembersASoftTalkerFromOneSpeechToTheNext) {
    Samples soft = Vowels(3);
    for (float& sample : soft)
        sample *= 0.03f;
    const Samples silence(soft.size());
    VoiceCleaner cleaner;
    const auto firstWord = [&] {
        cleaner.Restart();
        // The whole speech goes in with one call, but only its first fifth of a second is
        // measured, which lies within the first syllable. The second time, the volume learnt
        // before Restart() has to be there from the start: 100 times the energy is 10 times the
        // height.
        const Samples clean = cleaner.Clean(soft, silence);
        return Energy(std::span(clean).first(SoundStream::kRate / 5));
    };
    const double first = firstWord(), second = firstWord();
    EXPECT_GT(second, 100 * first);
}

TEST(SoundStream, GivesAGrownReserveBackInPauses) {
    constexpr std::size_t kFrame = SoundStream::kRate / 50;
    const Samples voice(kFrame, 0.2f), pause(kFrame, 0.001f);
    Samples out(2 * kFrame);
    SoundStream stream;
    const auto pass = [&](const Samples& frame, int count) {
        for (int i = 0; i < count; ++i) {
            stream.Write(frame);
            stream.MixInto(out.data(), kFrame);
        }
    };
    pass(voice, 20);
    // Five frames of 20 milliseconds are written without being played, so the reserve grows by 100
    // milliseconds. It has to keep that size while the voice goes on and shrink only in the pause.
    for (int i = 0; i < 5; ++i)  // what the network held back comes at once
        stream.Write(voice);
    const std::size_t grown = stream.Buffered();
    pass(voice, 20);
    EXPECT_EQ(stream.Buffered(), grown) << "no word is cut";
    pass(pause, 20);
    EXPECT_LE(stream.Buffered(), SoundStream::kStartSamples);
    EXPECT_TRUE(stream.IsPlaying());
}

TEST(SoundStream, FindsThePausesOfANoisyRoom) {
    constexpr std::size_t kFrame = SoundStream::kRate / 50;
    // The hum is 40 times as loud as the pause in the test before, yet has to count as a pause
    // beside a voice ten times louder.
    constexpr float kHum = 0.04f, kVoice = 0.4f;
    Samples out(2 * kFrame), heard;
    SoundStream stream;
    std::size_t at = 0;
    const auto write = [&](float volume) {
        Samples frame(kFrame);
        // The position runs on from frame to frame and from volume to volume, so the written wave
        // has no break between frames of the same volume.
        for (float& sample : frame)
            sample = volume * float(std::sin(2 * std::numbers::pi * 120 * double(at++) / SoundStream::kRate));
        stream.Write(frame);
    };
    const auto pass = [&](float volume, int count) {
        for (int i = 0; i < count; ++i) {
            write(volume);
            // The buffer is cleared for each frame, so that heard gets this frame's sound alone.
            std::ranges::fill(out, 0.f);
            stream.MixInto(out.data(), kFrame);
            for (std::size_t frame = 0; frame < kFrame; ++frame)
                heard.push_back(out[2 * frame]);
        }
    };
    pass(kHum, 10);
    pass(kVoice, 50);
    for (int i = 0; i < 5; ++i)
        write(kVoice);
    const std::size_t grown = stream.Buffered();
    pass(kVoice, 50);
    EXPECT_EQ(stream.Buffered(), grown) << "no word is cut";
    pass(kHum, 20);
    EXPECT_LE(stream.Buffered(), SoundStream::kStartSamples);

    // Only hum is measured from here on, as the change between voice and hum would itself be a
    // jump. Leaving out samples at a bad place could make a step of up to 0.08, twice the hum's
    // height; 0.004 is allowed.
    heard.clear();
    for (int i = 0; i < 4; ++i)
        write(kHum);
    pass(kHum, 20);
    EXPECT_LE(stream.Buffered(), SoundStream::kStartSamples);
    float jump = 0;
    for (std::size_t i = 1; i < heard.size(); ++i)
        jump = std::max(jump, std::abs(heard[i] - heard[i - 1]));
    EXPECT_LT(jump, kHum / 10) << "what is left out leaves no click";
}

TEST(VoiceCleaner, KnowsWhoTalksFromTheGameInTheLoudspeakers) {
    const Samples game = Speech(4), voice = Vowels(4), silence(game.size());
    Samples echo(game.size());
    // The echo is the game's sound at 0.4 of its height, 40 milliseconds late.
    for (std::size_t i = SoundStream::kRate / 25; i < echo.size(); ++i)
        echo[i] = 0.4f * game[i - SoundStream::kRate / 25];
    // One cleaner goes through all three parts, so each answer also has to hold after what came
    // before. The voice's last quarter of a second is a pause, which must not yet count as the end
    // of talking.
    VoiceCleaner cleaner;
    const auto talksAfter = [&](const Samples& recorded, const Samples& played) {
        for (std::size_t at = 0; at + kCallSamples <= recorded.size(); at += kCallSamples)
            cleaner.Clean(std::span(recorded).subspan(at, kCallSamples), std::span(played).subspan(at, kCallSamples));
        return cleaner.IsTalking();
    };
    EXPECT_FALSE(talksAfter(echo, game));
    EXPECT_TRUE(talksAfter(voice, silence));
    EXPECT_FALSE(talksAfter(silence, silence));
}

TEST(VoiceCleaner, CancelsTheEchoAndKeepsTheVoice) {
    constexpr int kSeconds = 6, kOwnVoiceFrom = 5 * SoundStream::kRate, kEchoDelay = SoundStream::kRate / 25;
    const Samples played = Speech(kSeconds);
    Samples recorded(played.size());
    for (int i = kEchoDelay; i < std::ssize(played); ++i) {
        recorded[std::size_t(i)] = 0.4f * played[std::size_t(i - kEchoDelay)];
        // For five seconds there is only echo, which gives the cleaner time to learn it. Then a
        // tone of 300 Hz joins in for the speaker's own voice.
        if (i >= kOwnVoiceFrom)
            recorded[std::size_t(i)] += 0.2f * float(std::sin(2 * std::numbers::pi * 300 * i / SoundStream::kRate));
    }

    const Samples cleaned = Clean(recorded, played);
    EXPECT_GE(cleaned.size() + SoundStream::kRate / 100, played.size() - kCallSamples) << "no more than a frame waits";

    const auto second = [](const Samples& all, int from) {
        // Measures 0.9 seconds instead of a whole one, since the cleaned sound may be a little
        // shorter than the recorded and the last second would reach past its end.
        return Energy(std::span(all).subspan(from, SoundStream::kRate * 9 / 10));
    };
    // The fifth second is echo alone and must lose 99 percent of its energy. In the sixth more
    // than a quarter has to remain, so the voice isn't removed along with the echo.
    EXPECT_LT(second(cleaned, 4 * SoundStream::kRate), second(recorded, 4 * SoundStream::kRate) / 100);
    EXPECT_GT(second(cleaned, kOwnVoiceFrom), second(recorded, kOwnVoiceFrom) / 4);
}

TEST(PlayedSound, IsReadOnceInMonoAndAtMostHalfASecond) {
    PlayedSound played;
    const Samples stereo{0.2f, 0.4f, -1, 1};
    // The count is in frames, so 2 stands for these four floats. A frame becomes the mean of its
    // two sides: 0.2 and 0.4 give 0.3, and -1 and 1 cancel out to 0.
    played.Write(stereo.data(), 2);
    EXPECT_EQ(played.Read(), (Samples{0.3f, 0}));
    EXPECT_TRUE(played.Read().empty());
    const Samples second(2 * SoundStream::kRate, 0.5f);
    played.Write(second.data(), SoundStream::kRate);
    EXPECT_EQ(played.Read(), Samples(SoundStream::kRate / 2, 0.5f));
}

}  // namespace
}  // namespace engine
