#pragma once
#include <span>

namespace synth {

/// Who listens: someone with headphones, or behind a phone's loudspeaker, which gives mono and little below 500 Hz.
enum class Ear { Headphones, Phone };

/// How loud a 48 kHz stereo sound is, in LUFS (ITU-R BS.1770).
struct Loudness {
    double whole;    // without its pauses
    double loudest;  // the loudest fifth of a second
};
Loudness Measure(std::span<const float> stereo, Ear ear = Ear::Headphones);

}  // namespace synth
