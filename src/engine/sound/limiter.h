#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

namespace engine {

/// Turns loud moments of a 48 kHz stereo sound down before they come, instead of clipping them. Softer ones pass as
/// they are, kDelay frames later.
class Limiter {
public:
    static constexpr std::size_t kDelay = 96;
    static constexpr float kCeiling = 0.89f;

    void Process(float* stereo, std::size_t frames) {
        for (std::size_t i = 0; i < frames; ++i, stereo += 2) {
            Frame& frame = frames_[at_];
            at_ = (at_ + 1) % kDelay;
            const Frame due = frame;
            frame = {stereo[0], stereo[1], NextGain(std::max(std::abs(stereo[0]), std::abs(stereo[1])))};
            gains_ += double(frame.gain) - double(due.gain);
            const auto gain = float(gains_ / kDelay);
            stereo[0] = gain * due.left;
            stereo[1] = gain * due.right;
        }
    }

private:
    static constexpr float kRecovery = 1.00007f;  // a frame: 30 dB in a second
    struct Frame {
        float left = 0, right = 0, gain = 1;
    };

    /// The gain that this frame allows, held until the frame has left.
    float NextGain(float peak) {
        const float allowed = peak > kCeiling ? kCeiling / peak : 1;
        if (allowed <= gain_) {
            gain_ = allowed;
            held_ = kDelay;
        } else if (held_ > 0) {
            --held_;
        } else {
            gain_ = std::min(allowed, gain_ * kRecovery);
        }
        return gain_;
    }

    std::array<Frame, kDelay> frames_{};
    std::size_t at_ = 0, held_ = 0;
    float gain_ = 1;
    double gains_ = kDelay;  // the sum over all frames: their mean changes without a click
};

}  // namespace engine
