/*
 * Sends synthetic speech through the voice cleaner, the mixer and the sound stream, and prints
 * levels, losses and delays. A Speech object makes one recording when it is built, and the four
 * tests that Run calls work from it: cleaning alone, cleaning beside the game's sound, an answer
 * after another's voice, and a stream with a gap. Between the methods sound travels as mono
 * samples at kRate. Game and Clean play the room: they give the cleaner both what is recorded and
 * what the loudspeakers play.
 */
#pragma once
#include <sndfile.h>

#include <numbers>

#include "engine/kernel/resources.h"
#include "engine/sound/mixer.h"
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
        speech.AnswerAnother();
        speech.StumbleInRooms();
    }

private:
    using Samples = std::vector<float>;
    static constexpr int kRate = engine::SoundStream::kRate;
    // In samples: 20 ms, a sixtieth of a second and 40 ms. At a rate of 48,000, for example, that
    // is 960, 800 and 1920.
    static constexpr std::size_t kFrame = kRate / 50, kCall = kRate / 60, kEchoDelay = kRate / 25;
    static constexpr float kEcho = 0.4f;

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
            // The place in the file that output sample i falls on. From a file at half of kRate, i
            // = 5 gives 2.5, so samples 2 and 3 count half each.
            const double place = double(i) * info.samplerate / kRate;
            // Channels alternate in the buffer, so this is the frame's first channel, the one that
            // is kept. Its neighbour is held to the last sample.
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
        // The text stands three times within single quotes, so it mustn't hold one itself. The
        // program espeak-ng has to be installed, or this throws.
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
        // Not zero, so that the logarithm and the division in EatenPercent stay finite for
        // silence.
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

    // Starts with a new cleaner, so nothing learnt from one recording reaches the next. `played`
    // must be as long as `recorded`; a rest shorter than kCall is dropped.
    static Samples Clean(const Samples& recorded, const Samples& played) {
        engine::VoiceCleaner cleaner;
        Samples cleaned;
        for (std::size_t at = 0; at + kCall <= recorded.size(); at += kCall)
            for (float sample :
                 cleaner.Clean(std::span(recorded).subspan(at, kCall), std::span(played).subspan(at, kCall)))
                cleaned.push_back(sample);
        return cleaned;
    }

    // Silence as the played sound leaves no echo to cancel, so what differs between the two runs
    // is the talker's level: a factor of 1 for 0 dB, and 10^(-20 / 20) = 0.1 for -20 dB.
    void CompareTalkers() {
        constexpr std::size_t kFirstWords = 2 * kRate;
        const Samples silence(talk_.size());
        for (int decibels : {0, -20}) {
            const Samples clean = Clean(Times(talk_, std::pow(10, decibels / 20.)), silence);
            const std::string talker = "a talker at " + std::to_string(decibels) + " dB arrives with LUFS";
            Report(talker, Loudness(clean));
            Report(talker + ", in the first 2 seconds", Loudness({clean.begin(), clean.begin() + kFirstWords}));
        }
    }

    /// The game beside an open microphone: music, and each of the clips, one after another.
    struct Game {
        explicit Game(std::vector<std::string> clips) : clips_(std::move(clips)) {
            mixer_.isRecording = true;
            music_ = Add("music_day.ogg", true);
        }
        /// Talks over it, and gives what arrives.
        Samples Hear(const Samples& talk) {
            // Each round mixes 20 ms of the game, adds its echo to the talk and cleans the sum.
            // `played` counts the progress, so a Game serves one talk: a second of the same length
            // would end at once.
            Samples cleaned, recorded(kFrame), stereo(2 * kFrame);
            while (played.size() + kFrame <= talk.size()) {
                // Taken before Play, which appends kFrame samples, so that the subspan from here
                // is just the sound of this round.
                const std::size_t at = played.size();
                Play(stereo);
                // The echo is what was played 40 ms before, at 0.4 of its strength; the first 40
                // ms have none, as nothing came before them.
                for (std::size_t i = 0; i < kFrame; ++i)
                    recorded[i] = talk[at + i] + (at + i < kEchoDelay ? 0 : kEcho * played[at + i - kEchoDelay]);
                for (float sample : cleaner_.Clean(recorded, std::span(played).subspan(at)))
                    cleaned.push_back(sample);
                // Reaches the mixer from the next round on, since this one is already mixed.
                mixer_.isTalking = cleaner_.IsTalking();
            }
            return cleaned;
        }
        Samples played;

    private:
        std::shared_ptr<engine::SoundClip> Add(const std::string& clip, bool loops) {
            constexpr float kMusicUnderVoices = 0.3f;
            auto channel = std::make_shared<engine::Channel>();
            channel->clip =
                engine::SoundClip::Open(engine::Resources::Find("sounds/" + clip).string(),
                                        loops ? engine::SoundClip::Use::Loop : engine::SoundClip::Use::Once);
            channel->loop = loops;
            if (loops) channel->volume = kMusicUnderVoices;
            mixer_.Add(channel);
            return channel->clip;
        }
        void Play(Samples& stereo) {
            // The next clip starts half a second after the last one ends: 2 seconds of sound begun
            // at 0 are followed at 2.5. ends_ is 0 at first, so the first clip starts at once, and
            // the list begins again after its last.
            if (!clips_.empty() && played.size() >= ends_) {
                clip_ = Add(clips_[next_++ % clips_.size()], false);
                ends_ = played.size() + clip_->frames + kRate / 2;
            }
            // Nothing holds these rounds to real time, so they wait for the clips to be ready;
            // otherwise the mix could lack sound that a player would hear.
            while (!music_->IsReady(double(played.size() + 2 * kFrame)) || (clip_ && clip_->ready < clip_->frames))
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            mixer_.Mix(stereo.data(), kFrame);
            for (std::size_t i = 0; i < kFrame; ++i)
                played.push_back((stereo[2 * i] + stereo[2 * i + 1]) / 2);
        }
        std::vector<std::string> clips_;
        engine::Mixer mixer_{kRate};
        engine::VoiceCleaner cleaner_;
        std::shared_ptr<engine::SoundClip> music_, clip_;
        std::size_t next_ = 0, ends_ = 0;
    };

    void TalkOverTheGame() {
        const std::pair<const char*, std::vector<std::string>> games[] = {
            {"music", {}},
            {"emotes", {"emote_boom.wav", "emote_splat.wav", "emote_love.wav", "emote_punch.wav", "emote_pop.wav"}},
            {"the narrator", {"narrator/fa/EndOfNight.ogg", "narrator/fa/AskMayor.ogg", "narrator/fa/StartNight.ogg"}}};
        for (auto& [name, clips] : games) {
            Game listened(clips);
            const Samples echo = listened.Hear(Samples(talk_.size()));
            Report("a silent player hears " + std::string(name) + " with LUFS", Loudness(listened.played));
            Report("its echo arrives with LUFS", Loudness(echo));
            for (int decibels : {0, -10}) {
                const Samples talk = Times(talk_, std::pow(10, decibels / 20.));
                Report("% of a talker at " + std::to_string(decibels) + " dB that it eats",
                       EatenPercent(Clean(talk, Samples(talk.size())), Game(clips).Hear(talk)));
            }
        }
    }
    static Samples EchoOf(const Samples& played) {
        Samples echo(played.size());
        for (std::size_t i = kEchoDelay; i < echo.size(); ++i)
            echo[i] = kEcho * played[i - kEchoDelay];
        return echo;
    }

    /// Another's voice comes from the loudspeakers, and then a soft talker answers.
    void AnswerAnother() {
        const auto half = std::ptrdiff_t(talk_.size() / 2);
        Samples played = talk_;
        // Silence from the middle on, so just the tail of the echo, 40 ms, reaches into the
        // answer.
        std::fill(played.begin() + half, played.end(), 0.f);
        Samples recorded = EchoOf(played);
        std::transform(recorded.begin() + half, recorded.end(), talk_.begin(), recorded.begin() + half,
                       [](float echo, float voice) { return echo + 0.1f * voice; });
        const Samples clean = Clean(recorded, played);
        Report("echo of another's voice arrives with LUFS", Loudness({clean.begin(), clean.begin() + half}));
        Report("the first 2 seconds of an answer at -20 dB",
               Loudness({clean.begin() + half, clean.begin() + half + 2 * kRate}));
    }

    /// How many spoken frames are much quieter than without the music. The gain control shifts all alike.
    static double EatenPercent(const Samples& alone, const Samples& overMusic) {
        std::vector<double> losses;
        for (std::size_t at = 5 * kRate; at + kFrame <= overMusic.size(); at += kFrame) {
            const double power = PowerOf(std::span(alone).subspan(at, kFrame));
            // Below a power of 1e-4, which is -40 dB, a frame counts as a pause.
            if (power > 1e-4)
                losses.push_back(10 * std::log10(power / PowerOf(std::span(overMusic).subspan(at, kFrame))));
        }
        std::ranges::sort(losses);
        // The median stands for the shift by the gain control. With losses of 3, 3, 4 and 20 dB it
        // is 4, so what lies above 14 is eaten: one in four, 25%. One spoken frame at least must
        // exist.
        const double usual = losses[losses.size() / 2];
        const auto eaten = std::ranges::count_if(losses, [&](double loss) { return loss > usual + 10; });
        return 100. * double(eaten) / double(losses.size());
    }

    void StumbleInRooms() {
        for (int decibels : {-80, -10}) {
            const double noise = std::sqrt(PowerOf(talk_)) * std::pow(10, decibels / 20.);
            std::mt19937 random(1);
            // The smoothing leaves 0.1 / 1.9 of the variance, so 4.4 comes out as about 4.4 *
            // 0.229 = 1.01, and `noise` alone sets the level.
            std::normal_distribution<double> hiss(0, 4.4);
            Samples room = talk_;
            double smooth = 0;
            for (float& sample : room) {
                smooth += 0.1 * (hiss(random) - smooth);
                sample += float(noise * smooth);
            }
            std::printf("  with a room's noise at %d dB:\n", decibels);
            StumbleOnce(Clean(room, Samples(room.size())));
        }
    }

    /// 20 ms a step; for 8 of them nothing arrives, then all at once.
    static void StumbleOnce(const Samples& heard) {
        engine::SoundStream stream;
        std::array<float, 2 * kFrame> out;
        constexpr std::size_t kStumble = 100, kLost = 8;
        std::size_t late = 0;
        double most = 0;
        int steps = 0;
        for (std::size_t step = 0; (step + 1) * kFrame < heard.size(); ++step) {
            // Steps 100 to 107 write nothing. Step 108 finds late = 8 and writes frames 100 to 107
            // in order, then its own.
            if (step >= kStumble && step < kStumble + kLost) {
                ++late;
            } else {
                for (; late > 0; --late)
                    stream.Write(std::span(heard).subspan((step - late) * kFrame, kFrame));
                stream.Write(std::span(heard).subspan(step * kFrame, kFrame));
            }
            const double reserve = double(stream.Buffered()) * 1000 / kRate;
            most = std::max(most, reserve);
            // The last step with over 90 ms counts, measured from the start of the gap; if none is
            // over, the result is 0.
            if (step > kStumble && reserve > 90) steps = int(step - kStumble);
            stream.MixInto(out.data(), kFrame);
        }
        Report("ms of reserve after a hiccup of the network", most);
        Report("seconds until it is back under 90 ms", steps / 50.);
    }

    const Samples talk_ = Talk();
};

}  // namespace bench
