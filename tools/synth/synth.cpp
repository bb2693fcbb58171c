/*
 * Computes tones and noises and mixes them in stereo. The instruments return a mono Wave, whose
 * start and end are sloped by Apply. A Mix gathers such waves by time, loudness and place; Make
 * runs a Sound's recipe on a new Mix and then adds the room. Level measures the result and scales
 * it through Amplify, which also limits it. A Mix with a loop keeps its length and wraps added
 * waves around, while one without grows as needed and loses its silent end in Amplify.
 */
#include "synth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>
#include <stdexcept>

#include "engine/sound/limiter.h"

namespace synth {
namespace {

constexpr double kMusicSeconds = 30;  // longer sounds have their level as a whole

constexpr double kTurn = 2 * std::numbers::pi;
// Negative times become 0, because casting a negative number to an unsigned type is undefined.
std::size_t Frames(double seconds) { return std::size_t(std::max(0., seconds) * kRate); }
double Decay(double ring) {
    return std::pow(10, -3 / (ring * kRate));
}  // per sample, so that 60 dB are gone after `ring`

// Both slopes last at least one sample, so nothing is divided by 0; the first sample is muted even
// with a rise of 0. The start follows half a cosine, the end a square: halfway through the fall a
// quarter is left. If the wave is shorter than both slopes, they multiply.
void Apply(Wave& wave, Shape shape) {
    const double rise = std::max(1., shape.rise * kRate), fall = std::max(1., shape.fall * kRate);
    for (std::size_t i = 0; i < wave.size() && double(i) < rise; ++i)
        wave[i] *= float(0.5 - 0.5 * std::cos(double(i) / rise * kTurn / 2));
    for (std::size_t left = 1; left <= wave.size() && double(left) < fall; ++left)
        wave[wave.size() - left] *= float(std::pow(double(left) / fall, 2));
}

/// Lets through what lies around one pitch.
struct Filter {
    // The filter's memory between samples, so every stream needs a Filter of its own.
    double low = 0, band = 0;
    double operator()(double in, double hz, double width) {
        // Too large an f would make the feedback run away, so hz stops at 8000. width is the
        // damping: the smaller it is, the narrower the band.
        double f = 2 * std::sin(std::numbers::pi * std::min(hz, 8000.) / kRate), high = in - low - width * band;
        band += f * high;
        low += f * band;
        // Without this factor a narrower band would come out louder at its centre.
        return band * width;
    }
};

}  // namespace

double Hz(std::string_view note) {
    // Each letter stands at its number of half tones above c: d at 2, a at 9.
    static constexpr std::string_view kNames = "c d ef g a b";
    auto step = kNames.find(note.at(0));
    // The blanks in kNames would be found too, so a blank is refused by itself.
    if (note.size() < 2 || note[0] == ' ' || step == std::string_view::npos)
        throw std::invalid_argument("no note: " + std::string(note));
    int half = int(step) + (note[1] == '#') - (note[1] == 'b');
    // a4 is half tone 9 of octave 4. "f#4" has half = 6, which gives 440 * 2^(-3/12), about 370
    // Hz. The octave is the last character, so it has a single digit.
    return 440 * std::pow(2, (half - 9) / 12. + (note.back() - '4'));
}

Wave Ring(double hz, std::initializer_list<Partial> partials, double rise) {
    double longest = 0;
    for (auto& p : partials)
        longest = std::max(longest, p.ring);
    // The extra tenth takes the longest partial down to -66 dB before its end.
    Wave wave(Frames(longest * 1.1));
    for (auto& p : partials) {
        if (hz * p.ratio > 18000) continue;
        // One complex multiplication per sample both turns and weakens the partial, in place of a
        // sine and a power. It starts on the real axis, so the imaginary part that is heard starts
        // at 0, without a click.
        std::complex<double> turn = std::polar(Decay(p.ring), kTurn * hz * p.ratio / kRate), now = p.gain;
        std::size_t frames = std::min(wave.size(), Frames(p.ring * 1.1));
        for (std::size_t i = 0; i < frames; ++i, now *= turn)
            wave[i] += float(now.imag());
    }
    Apply(wave, {rise, 0.01});
    return wave;
}

Wave Marimba(double hz, double ring) {
    // Low notes ring longer: at 110 Hz twice as long as at 440, at 1760 half as long.
    ring *= std::sqrt(440 / hz);
    return Ring(hz, {{1, 1, ring}, {3.93, 0.2, ring * 0.3}, {9.4, 0.06, ring * 0.1}}, 0.0015);
}
Wave Kalimba(double hz, double ring) {
    ring *= std::sqrt(440 / hz);
    // The two highest partials have fixed times, so the attack is equally short at every pitch.
    return Ring(hz, {{1, 1, ring}, {2, 0.1, ring * 0.6}, {5.9, 0.1, 0.22}, {11.2, 0.03, 0.08}}, 0.002);
}
Wave Glass(double hz, double ring) {
    return Ring(hz, {{1, 1, ring}, {2.76, 0.22, ring * 0.6}, {5.4, 0.1, ring * 0.35}, {8.93, 0.03, ring * 0.2}});
}
Wave Bell(double hz, double ring) {
    return Ring(hz,
                {{0.5, 0.35, ring},
                 {1, 0.8, ring * 0.8},
                 {1.19, 0.3, ring * 0.6},
                 {1.5, 0.18, ring * 0.5},
                 {2, 0.45, ring * 0.5},
                 {2.74, 0.2, ring * 0.3},
                 {3.76, 0.12, ring * 0.2},
                 {5.2, 0.06, ring * 0.12}},
                0.003);
}

Wave Warm(double hz, double seconds, Shape shape) {
    Wave wave(Frames(seconds));
    for (std::size_t i = 0; i < wave.size(); ++i) {
        double t = kTurn * hz * double(i) / kRate;
        wave[i] = float(std::sin(t) + 0.28 * std::sin(2 * t) + 0.16 * std::sin(3 * t) + 0.05 * std::sin(5 * t));
    }
    Apply(wave, shape);
    return wave;
}

// The string is a delay of one period, filled with noise. What comes out is averaged, weakened and
// put back, so the high tones die first and a pitch remains.
Wave Pluck(double hz, double ring, double bright, std::uint32_t seed) {
    Random random{seed * 7919 + 17};
    // Averaging two neighbours delays by half a sample, which is taken off here to keep the pitch
    // true. fade acts once a period: 2 seconds at 100 Hz are 200 rounds of 10^(-3/200), about
    // 0.966 each.
    double period = kRate / hz - 0.5, fade = std::pow(10, -3 / (ring * hz));
    std::vector<double> string(std::size_t(period) + 2);
    double soft = 0;
    for (auto& x : string)
        x = soft += (random(-1, 1) - soft) * (0.15 + 0.75 * bright);
    std::size_t struck = string.size() / 7 + 1;  // where the hammer falls: that overtone is missing
    // Runs backwards, so that string[i - struck] still has its old value.
    for (std::size_t i = string.size(); i-- > struck;)
        string[i] -= 0.8 * string[i - struck];
    Wave wave(Frames(ring * 1.05));
    double before = 0, part = period - std::floor(period);
    for (std::size_t i = 0, n = string.size(), at = 0; i < wave.size(); ++i, at = (at + 1) % n) {
        // The period is seldom a whole number, so the value is read between two samples. The
        // buffer is two longer than the whole part, so neither read hits the place that is written
        // next.
        double old = string[(at + n - std::size_t(period)) % n], older = string[(at + n - std::size_t(period) - 1) % n];
        double now = old + part * (older - old), next = fade * (now + before) / 2;
        before = now;
        string[at] = next;
        wave[i] = float(next);
    }
    Apply(wave, {0.001, 0.05});
    return wave;
}
Wave Santur(double hz, double ring, std::uint32_t seed) {
    // The two strings are about 3 cents apart and beat slowly, some 0.8 times a second at 440 Hz.
    // Their lengths are equal, because they depend on ring alone.
    Wave one = Pluck(hz * 0.9991, ring, 0.6, seed), two = Pluck(hz * 1.0009, ring, 0.75, seed + 1);
    for (std::size_t i = 0; i < one.size(); ++i)
        one[i] = (one[i] + two[i]) * 0.9f;
    return one;
}

Wave Ney(double hz, double seconds, std::uint32_t seed) {
    Wave wave(Frames(seconds));
    Random random{seed * 31 + 5};
    Filter breath;
    double phase = 0;
    for (std::size_t i = 0; i < wave.size(); ++i) {
        // The trembling waits 0.35 seconds and takes another 0.6 to reach its full depth, so short
        // notes stay straight.
        double t = double(i) / kRate, tremble = std::min(1., std::max(0., t - 0.35) / 0.6) * std::sin(kTurn * 4.8 * t);
        double cents = -70 * std::exp(-t / 0.05) + 11 * tremble;
        // The pitch keeps changing, so the phase is summed step by step; computing it from t and
        // the current pitch would bend the tone.
        phase += kTurn * hz * std::pow(2, cents / 1200) / kRate;
        double tone =
            std::sin(phase) + 0.42 * std::sin(2 * phase) + 0.2 * std::sin(3 * phase) + 0.07 * std::sin(4 * phase);
        wave[i] = float(tone * (1 + 0.12 * tremble) + 0.9 * breath(random(-1, 1), hz * 2, 0.5));
    }
    Apply(wave, {0.09, std::min(0.3, seconds / 2)});
    return wave;
}

Wave Pad(double hz, double seconds, Shape shape, double dark) {
    // One turn of the tone as a table; five players read it at slightly different speeds.
    std::array<float, 2049> table{};
    // The table's last entry repeats its first, so table[at + 1] exists and fits even at the end
    // of the turn.
    for (int n = 1; n <= 12 && hz * n < 9000; ++n)
        for (std::size_t i = 0; i < table.size(); ++i)
            table[i] += float(std::sin(kTurn * n * double(i) / 2048) / std::pow(n, dark));
    Wave wave(Frames(seconds));
    double cents[] = {-7, -3, 0, 4, 8};
    for (int player = 0; player < 5; ++player) {
        // The players start about a fifth of a turn apart, so their peaks don't pile up at the
        // beginning.
        double place = 410. * player, step = 2048 * hz * std::pow(2, cents[player] / 1200) / kRate;
        for (auto& x : wave) {
            auto at = std::size_t(place);
            x += 0.25f * (table[at] + float(place - double(at)) * (table[at + 1] - table[at]));
            if ((place += step) >= 2048) place -= 2048;
        }
    }
    Apply(wave, shape);
    return wave;
}

Wave Glide(double from, double to, double seconds, Shape shape, double rich) {
    Wave wave(Frames(seconds));
    double phase = 0;
    for (std::size_t i = 0; i < wave.size(); ++i) {
        // Equal times make equal intervals: from 200 to 800 Hz it passes 400 halfway. Both ends
        // must be above 0.
        phase += kTurn * from * std::pow(to / from, double(i) / double(wave.size())) / kRate;
        wave[i] = float(std::sin(phase) +
                        rich * (0.5 * std::sin(2 * phase) + 0.33 * std::sin(3 * phase) + 0.2 * std::sin(5 * phase)));
    }
    Apply(wave, shape);
    return wave;
}

Wave Noise(double from, double to, double seconds, Shape shape, double width, std::uint32_t seed) {
    Wave wave(Frames(seconds));
    Random random{seed * 2654435761u + 3};
    Filter filter;
    for (std::size_t i = 0; i < wave.size(); ++i) {
        double hz = from * std::pow(to / from, double(i) / double(wave.size()));
        wave[i] = float(filter(random(-1, 1), hz, width));
    }
    Apply(wave, shape);
    return wave;
}

Wave Drum(double hz, double seconds) {
    Wave wave(Frames(seconds));
    double phase = 0;
    for (std::size_t i = 0; i < wave.size(); ++i) {
        double t = double(i) / kRate;
        // Starts at 2.2 times hz and drops within a few hundredths of a second, which gives the
        // stroke its thud.
        phase += kTurn * hz * (1 + 1.2 * std::exp(-t / 0.018)) / kRate;
        wave[i] = float(std::sin(phase) * std::exp(-5 * t / seconds) +
                        0.25 * std::sin(1.59 * phase) * std::exp(-14 * t / seconds));
    }
    Apply(wave, {0.002, 0.05});
    return wave;
}
Wave Tap(double hz, double gain) {
    // The seed comes from the pitch, so taps of the same pitch share the same noise and differ
    // only in loudness.
    Wave wave = Noise(hz, hz * 0.8, 0.05, {0.0005, 0.05}, 0.8, std::uint32_t(hz));
    for (std::size_t i = 0; i < wave.size(); ++i)
        wave[i] *= float(2.5 * gain * std::exp(-double(i) / (0.006 * kRate)));
    return wave;
}

// rate is the one at which the wave is to be read; the result runs at kRate. A rate of 0.994 *
// kRate therefore makes it slightly longer and lower. Each new sample weighs up to 16 old ones by
// a sine over its distance, under a window that reaches 0 at kReach.
Wave Resample(const Wave& wave, double rate) {
    constexpr int kReach = 8;  // samples on either side
    const double step = rate / kRate;
    Wave out(std::size_t(double(wave.size()) / step));
    for (std::size_t i = 0; i < out.size(); ++i) {
        const double place = double(i) * step;
        const auto at = std::int64_t(place);
        // For neighbouring samples this sine differs only in its sign, so one call serves them
        // all.
        const double firstSine = std::sin(std::numbers::pi * (place - double(at)));
        for (std::int64_t from = at - kReach + 1; from <= at + kReach; ++from) {
            if (from < 0 || from >= std::int64_t(wave.size())) continue;
            const double away = std::numbers::pi * (place - double(from));
            const double window = 0.5 + 0.5 * std::cos(away / kReach);
            const double sine = (at - from) % 2 ? -firstSine : firstSine;
            out[i] += float(window * (std::abs(away) < 1e-9 ? 1 : sine / away)) * wave[std::size_t(from)];
        }
    }
    return out;
}

Mix Make(const Sound& sound) {
    Mix mix(sound.loop);
    sound.make(mix);
    if (sound.room.wet > 0) mix.Room(sound.room.wet, sound.room.seconds);
    return mix;
}

// The sides take their size from loop_, so the class has to declare loop_ before them. Without a
// loop they start empty.
Mix::Mix(double loopSeconds) : loop_(Frames(loopSeconds)), left_(loop_), right_(loop_) {}

Mix& Mix::Add(const Wave& wave, double at, double gain, double pan) {
    std::size_t start = Frames(at);
    if (!loop_ && left_.size() < start + wave.size()) {
        left_.resize(start + wave.size());
        right_.resize(start + wave.size());
    }
    // From -1 at the left to 1 at the right, the power of both sides together stays the same. In
    // the middle each side gets exactly gain, at the edge one gets 1.41 times gain and the other
    // nothing.
    double angle = (pan + 1) * kTurn / 8;
    float toLeft = float(gain * std::cos(angle) * std::numbers::sqrt2),
          toRight = float(gain * std::sin(angle) * std::numbers::sqrt2);
    for (std::size_t i = 0; i < wave.size(); ++i) {
        // In a loop of 96 seconds, a wave of 4.2 seconds added at 93 puts its last 1.2 seconds at
        // the beginning.
        std::size_t place = loop_ ? (start + i) % loop_ : start + i;
        left_[place] += toLeft * wave[i];
        right_[place] += toRight * wave[i];
    }
    return *this;
}

// Unlike the other Add it doesn't wrap around but makes the mix longer, so it is meant for mixes
// without a loop.
Mix& Mix::Add(const Mix& other, double at) {
    const std::size_t start = Frames(at), size = std::max(left_.size(), start + other.left_.size());
    left_.resize(size);
    right_.resize(size);
    for (std::size_t i = 0; i < other.left_.size(); ++i) {
        left_[start + i] += other.left_[i];
        right_[start + i] += other.right_[i];
    }
    return *this;
}

// Only shortens: a mix that is short enough already stays as it is, without the fade.
Mix& Mix::Cut(double seconds, double fade) {
    if (Seconds() <= seconds) return *this;
    for (auto* side : {&left_, &right_}) {
        side->resize(Frames(seconds));
        Apply(*side, {0, fade});
    }
    return *this;
}

Mix& Mix::Room(double wet, double seconds) {
    // Eight delays that feed each other; each trip loses loudness, and the high tones first.
    constexpr std::array<std::size_t, 8> kDelays = {1499, 1783, 2011, 2269, 2593, 2927, 3251, 3547};
    std::array<std::vector<float>, 8> lines;
    std::array<float, 8> soft{}, fade;
    for (std::size_t k = 0; k < 8; ++k) {
        lines[k].resize(kDelays[k]);
        // Longer delays lose more on each trip, so that all of them are 60 dB down after the same
        // number of seconds.
        fade[k] = float(std::pow(10, -3 * double(kDelays[k]) / (seconds * kRate)));
    }
    std::size_t frames = left_.size();
    if (!loop_) {
        left_.resize(frames + Frames(seconds));
        right_.resize(left_.size());
    }
    // Copied after the resize, because the loop below also reads the tail, where the input is
    // silent.
    Wave dryLeft = left_, dryRight = right_;
    // A loop goes through twice: the second time the room still rings from the end.
    for (std::size_t i = 0, whole = left_.size(), now = 0; i < (loop_ ? 2 * whole : whole); ++i, now = i % whole) {
        std::array<float, 8> out;
        float sum = 0;
        for (std::size_t k = 0; k < 8; ++k) {
            // Reads what was stored one delay ago, before the same place is written again below.
            soft[k] += 0.55f * (lines[k][i % kDelays[k]] - soft[k]);
            sum += out[k] = soft[k] * fade[k];
        }
        for (std::size_t k = 0; k < 8; ++k)
            lines[k][i % kDelays[k]] = (k % 2 ? dryRight : dryLeft)[now] + out[k] - sum / 4;
        if (loop_ && i < whole) continue;
        left_[now] += float(wet) * (out[0] - out[2] + out[4] - out[6]);
        right_[now] += float(wet) * (out[1] - out[3] + out[5] - out[7]);
    }
    return *this;
}

void Mix::CutDepths() {
    float lowLeft = 0, lowRight = 0;
    for (std::size_t i = 0; i < left_.size(); ++i) {
        lowLeft += 0.0033f * (left_[i] - lowLeft);
        lowRight += 0.0033f * (right_[i] - lowRight);
        // A loop keeps its depths: the followers start at 0 but don't end there, so subtracting
        // them would leave a step where it repeats.
        if (!loop_) {
            left_[i] -= lowLeft;
            right_[i] -= lowRight;
        }
    }
}

// Short sounds are set by their loudest moment, long ones by their whole. If -27 is measured and
// -21 is asked for, Amplify gets 6 decibels, about twice the amplitude.
Mix& Mix::Level(double lufs) {
    if (Seconds() > kMusicSeconds) return Even().LevelWhole(lufs);
    CutDepths();
    return Amplify(lufs - Measure(Interleaved(), Ear::Phone).loudest);
}

Mix& Mix::LevelWhole(double lufs) {
    CutDepths();
    return Amplify(lufs - Measure(Interleaved(), Ear::Phone).whole);
}

Mix& Mix::Amplify(double decibels) {
    const auto gain = float(std::pow(10, decibels / 20));
    for (auto* side : {&left_, &right_})
        for (auto& x : *side)
            x *= gain;
    Limit();
    // A loop must keep its exact length and its open ends, so it is neither trimmed nor faded.
    if (loop_) return *this;
    std::size_t end = left_.size();
    while (end > 0 && std::abs(left_[end - 1]) + std::abs(right_[end - 1]) < 0.0006f)
        --end;
    left_.resize(end);
    right_.resize(end);
    // The fade takes at most a quarter of the sound: 20 ms for long ones, 10 ms for one of 40 ms.
    for (auto* side : {&left_, &right_})
        Apply(*side, {0.0003, std::min(0.02, double(end) / kRate / 4)});
    return *this;
}

// Turns down only what is louder than the average, which is taken over the whole mix before
// anything changes. The loudness is followed quickly upwards, in about 10 ms, and slowly
// downwards, in about 250 ms.
Mix& Mix::Even() {
    const auto power = [&](std::size_t i) { return double(left_[i]) * left_[i] + double(right_[i]) * right_[i]; };
    // Starts just above 0, so that silence doesn't lead to a division by 0.
    double usual = 1e-12;
    for (std::size_t i = 0; i < left_.size(); ++i)
        usual += power(i) / double(left_.size());
    constexpr double kRise = 1 / (0.01 * kRate), kFall = 1 / (0.25 * kRate);
    double now = usual;
    for (std::size_t i = 0; i < left_.size(); ++i) {
        const double in = power(i);
        now += (in - now) * (in > now ? kRise : kFall);
        if (now <= usual) continue;
        // now is a power and gain an amplitude: 8 times the usual power, or 9 dB, gives a gain of
        // 0.5, or -6 dB, and 3 dB are left.
        const auto gain = float(std::pow(now / usual, -1 / 3.));  // three decibels become one
        left_[i] *= gain;
        right_[i] *= gain;
    }
    return *this;
}

Mix& Mix::Limit() {
    engine::Limiter limiter;
    std::vector<float> both = Interleaved();
    const std::size_t size = both.size();
    // The limiter's output comes kDelay frames late, so as many frames are appended to push the
    // end out. They are silent unless the mix is a loop.
    std::vector<float> next(2 * engine::Limiter::kDelay);
    if (loop_) {  // its start hears its end
        // A throwaway copy goes through first, only to leave the limiter in the state it has at
        // the loop's end; both itself stays unlimited until the second pass.
        limiter.Process(std::vector<float>(both).data(), size / 2);
        std::copy_n(both.begin(), std::min(size, next.size()), next.begin());
    }
    both.insert(both.end(), next.begin(), next.end());
    limiter.Process(both.data(), both.size() / 2);
    for (std::size_t i = 0; i < left_.size(); ++i) {
        // Skips the frames that came out before the mix itself did.
        left_[i] = both[next.size() + 2 * i];
        right_[i] = both[next.size() + 2 * i + 1];
    }
    return *this;
}

// Left and right take turns, starting with left. Both sides must be equally long, which is why the
// methods above resize them together.
std::vector<float> Mix::Interleaved() const {
    std::vector<float> both(2 * left_.size());
    for (std::size_t i = 0; i < left_.size(); ++i) {
        both[2 * i] = left_[i];
        both[2 * i + 1] = right_[i];
    }
    return both;
}

}  // namespace synth
