#pragma once
#include <sndfile.h>

#include <numbers>

#include "engine/kernel/resources.h"
#include "engine/sound/voice_cleaner.h"
#include "net/voice/voice_codec.h"
#include "tools/synth/loudness.h"

namespace bench {

/// What becomes of real speech on its way: how loud a loud and a soft talker arrive, how much of a voice the echo
/// canceller eats while the game plays, and how late a voice is after a hiccup of the network.
class Speech {
public:
    static void Run() {
        std::puts("speech");
        Speech speech;
        speech.CompareTalkers();
        speech.TalkOverTheGame();
        speech.StumbleOnce();
    }

private:
    using Samples = std::vector<float>;
    static constexpr int kRate = engine::SoundStream::kRate;
    static constexpr std::size_t kFrame = kRate / 50, kCall = kRate / 60;

    static void Report(const std::string& what, double value) { std::printf("  %-60s %8.1f\n", what.c_str(), value); }

    static Samples Read(const std::string& path) {
        SF_INFO info{};
        SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
        if (!file) throw std::runtime_error("can't read " + path);
        Samples all(std::size_t(info.frames * info.channels));
        sf_readf_float(file, all.data(), info.frames);
        sf_close(file);
        Samples mono(std::size_t(double(info.frames) * kRate / info.samplerate) - 1);
        for (std::size_t i = 0; i < mono.size(); ++i) {
            const double place = double(i) * info.samplerate / kRate;
            const auto at = std::size_t(place) * std::size_t(info.channels);
            const auto share = float(place - std::floor(place));
            mono[i] = all[at] * (1 - share) + all[std::min(at + std::size_t(info.channels), all.size() - 1)] * share;
        }
        return mono;
    }
    /// Half a minute of sentences with pauses.
    static Samples Talk() {
        const std::string file = std::filesystem::temp_directory_path() / "bench_speech.wav";
        const std::string text =
            "من شهروندم و به بازیکن شماره سه شک دارم. دیشب هیچ حرفی نزد. امروز هم از جواب دادن فرار می‌کند.";
        const std::string call = "espeak-ng -v fa -s 150 -w " + file + " '" + text + " " + text + " " + text + "'";
        if (std::system(call.c_str()) != 0) throw std::runtime_error("espeak-ng fails");
        const Samples talk = Read(file);
        std::filesystem::remove(file);
        return talk;
    }
    static Samples Times(Samples samples, double factor) {
        for (float& sample : samples)
            sample *= float(factor);
        return samples;
    }
    static double PowerOf(std::span<const float> samples) {
        double power = 1e-12;
        for (float sample : samples)
            power += double(sample) * sample / double(samples.size());
        return power;
    }

    /// In LUFS, as it is heard: the same on both sides.
    static double Loudness(const Samples& samples) {
        Samples stereo;
        for (float sample : samples)
            stereo.insert(stereo.end(), 2, sample);
        return synth::Measure(stereo).whole;
    }

    static Samples Clean(const Samples& recorded, const Samples& played) {
        engine::VoiceCleaner cleaner;
        Samples cleaned;
        for (std::size_t at = 0; at + kCall <= recorded.size(); at += kCall)
            for (float sample :
                 cleaner.Clean(std::span(recorded).subspan(at, kCall), std::span(played).subspan(at, kCall)))
                cleaned.push_back(sample);
        return cleaned;
    }

    void CompareTalkers() {
        const Samples silence(talk_.size());
        for (int decibels : {0, -20})
            Report("a talker at " + std::to_string(decibels) + " dB arrives with LUFS",
                   Loudness(Clean(Times(talk_, std::pow(10, decibels / 20.)), silence)));
    }

    void TalkOverTheGame() {
        constexpr double kVolumeWhileRecording = 0.03;  // soft under voices, and softer still for the microphone
        const Samples music = Times(Read(engine::Resources::Find("sounds/music_day.ogg")), kVolumeWhileRecording);
        Samples played(talk_.size()), echo(talk_.size());
        constexpr std::size_t kEchoDelay = kRate / 25;
        for (std::size_t i = 0; i < played.size(); ++i) {
            played[i] = music[i % music.size()];
            if (i >= kEchoDelay) echo[i] = 0.4f * played[i - kEchoDelay];
        }
        const auto over = [&](double volume) {
            Samples both = Times(talk_, volume);
            std::ranges::transform(both, echo, both.begin(), std::plus());
            return Clean(both, played);
        };
        for (double volume : {1., 0.1})
            Report("over music, a talker at " + std::to_string(int(20 * std::log10(volume))) + " dB arrives with LUFS",
                   Loudness(over(volume)));
        Report("the music itself arrives with LUFS", Loudness(Clean(echo, played)));
        Report("% of the spoken frames that the music eats",
               EatenPercent(Clean(Times(talk_, 0.3), Samples(talk_.size())), over(0.3)));
    }

    /// How many spoken frames are much quieter than without the music. The gain control shifts all alike.
    static double EatenPercent(const Samples& alone, const Samples& overMusic) {
        std::vector<double> losses;
        for (std::size_t at = 5 * kRate; at + kFrame <= overMusic.size(); at += kFrame) {
            const double power = PowerOf(std::span(alone).subspan(at, kFrame));
            if (power > 1e-4)
                losses.push_back(10 * std::log10(power / PowerOf(std::span(overMusic).subspan(at, kFrame))));
        }
        std::ranges::sort(losses);
        const double usual = losses[losses.size() / 2];
        const auto eaten = std::ranges::count_if(losses, [&](double loss) { return loss > usual + 10; });
        return 100. * double(eaten) / double(losses.size());
    }

    /// 20 ms a step; for 8 of them nothing arrives, then all at once.
    void StumbleOnce() {
        engine::SoundStream stream;
        std::array<float, 2 * kFrame> out;
        constexpr std::size_t kStumble = 100, kLost = 8;
        std::size_t late = 0;
        double most = 0;
        int steps = 0;
        for (std::size_t step = 0; (step + 1) * kFrame < talk_.size(); ++step) {
            if (step >= kStumble && step < kStumble + kLost) {
                ++late;
            } else {
                for (; late > 0; --late)
                    stream.Write(std::span(talk_).subspan((step - late) * kFrame, kFrame));
                stream.Write(std::span(talk_).subspan(step * kFrame, kFrame));
            }
            const double reserve = double(stream.Buffered()) * 1000 / kRate;
            most = std::max(most, reserve);
            if (step > kStumble && reserve > 90) steps = int(step - kStumble);
            stream.MixInto(out.data(), kFrame);
        }
        Report("ms of reserve after a hiccup of the network", most);
        Report("seconds until it is back under 90 ms", steps / 50.);
    }

    const Samples talk_ = Talk();
};

}  // namespace bench
