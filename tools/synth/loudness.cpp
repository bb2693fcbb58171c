/*
 * Measures loudness by filtering the samples, summing their power in hundredths of a second and
 * averaging that over longer moments. Measure runs Weigh once, then Moments twice: long blocks
 * give the loudness without pauses, short ones the loudest moment.
 */
#include "loudness.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>
#include <vector>

namespace synth {
namespace {

constexpr std::size_t kRate = 48000;
constexpr double kSilence = 1e-12;

class Filter {
public:
    constexpr Filter(std::array<double, 3> forward, std::array<double, 2> back) : forward_(forward), back_(back) {}
    double operator()(double in) {
        const double out = forward_[0] * in + kept_[0];
        // Needs the kept_[1] of the sample before, so it must come ahead of the next line.
        kept_[0] = forward_[1] * in - back_[0] * out + kept_[1];
        kept_[1] = forward_[2] * in - back_[1] * out;
        return out;
    }

private:
    std::array<double, 3> forward_;
    std::array<double, 2> back_, kept_{};
};

// These numbers fit 48 kHz only. Filters keep state, so Weigh copies them afresh for each side.
constexpr Filter kHead{{1.53512485958697, -2.69169618940638, 1.19839281085285}, {-1.69065929318241, 0.73248077421585}};
constexpr Filter kDepths{{1, -2, 1}, {-1.99004745483398, 0.99007225036621}};
constexpr Filter kLoudspeaker{{0.954774, -1.909548, 0.954774}, {-1.907502, 0.911594}};  // cuts below 500 Hz

/// The power of each hundredth of a second, as an ear weighs it.
std::vector<double> Weigh(std::span<const float> stereo, Ear ear) {
    constexpr std::size_t kFrames = kRate / 100;
    const std::size_t frames = stereo.size() / 2;
    // The extra slot takes the frames left over, and gives even an empty sound one slot.
    std::vector<double> power(frames / kFrames + 1);
    for (std::size_t side = 0; side < 2; ++side) {
        Filter head = kHead, depths = kDepths, loudspeaker = kLoudspeaker;
        for (std::size_t i = 0; i < frames; ++i) {
            double in = stereo[2 * i + side];
            // Both sides get the same mono mix and both are counted.
            if (ear == Ear::Phone) in = loudspeaker((double(stereo[2 * i]) + double(stereo[2 * i + 1])) / 2);
            const double weighed = depths(head(in));
            power[i / kFrames] += weighed * weighed / kFrames;
        }
    }
    return power;
}

double Lufs(double power) { return 10 * std::log10(power + kSilence) - 0.691; }

/// The mean powers of all moments of this length, in hundredths of a second.
std::vector<double> Moments(const std::vector<double>& power, std::size_t length, std::size_t step) {
    std::vector<double> moments;
    // A sound shorter than the length gives one moment, still divided by the full length, as if
    // silence followed. So the result is never empty.
    for (std::size_t end = std::min(length, power.size()); end <= power.size(); end += step) {
        const auto last = power.begin() + std::ptrdiff_t(end), first = last - std::ptrdiff_t(std::min(length, end));
        moments.push_back(std::accumulate(first, last, 0.) / double(length));
    }
    return moments;
}

double MeanAbove(const std::vector<double>& moments, double gate) {
    double sum = 0;
    int count = 0;
    for (double moment : moments) {
        if (Lufs(moment) < gate) continue;
        sum += moment;
        ++count;
    }
    return Lufs(count ? sum / count : 0);
}

}  // namespace

Loudness Measure(std::span<const float> stereo, Ear ear) {
    const std::vector<double> power = Weigh(stereo, ear);
    const std::vector<double> blocks = Moments(power, 40, 10);
    const std::vector<double> shortOnes = Moments(power, 20, 1);
    // Blocks under -70 are dropped first; if the rest average -20, those under -30 go too.
    return {MeanAbove(blocks, MeanAbove(blocks, -70) - 10), Lufs(*std::ranges::max_element(shortOnes))};
}

}  // namespace synth
