#include "engine/sound/sound_stream.h"

namespace engine {
namespace {

constexpr float kPause = 0.01f;  // no sample of a pause is louder

bool IsPause(std::span<const float> samples) {
    return std::ranges::all_of(samples, [](float sample) { return std::abs(sample) < kPause; });
}

}  // namespace

void SoundStream::Write(std::span<const float> samples) {
    // After a hiccup of the network the reserve is larger than it has to be. It shrinks in the speaker's pauses.
    if (playing_ && Buffered() >= kStartSamples && IsPause(samples)) return;
    const std::size_t at = written_;
    const std::size_t count = std::min(samples.size(), kMaxSamples - Buffered());
    for (std::size_t i = 0; i < count; ++i)
        ring_[(at + i) % kMaxSamples] = samples[i];
    written_ = at + count;
}

bool SoundStream::MixInto(float* to, std::size_t frames) {
    if (closed_) return false;
    const std::size_t buffered = Buffered();
    if (!playing_ && buffered < kStartSamples) return true;
    const std::size_t at = read_;
    const std::size_t count = std::min(frames, buffered);
    for (std::size_t i = 0; i < count; ++i) {
        const float sample = ring_[(at + i) % kMaxSamples];
        to[2 * i] += sample;
        to[2 * i + 1] += sample;
    }
    read_ = at + count;
    playing_ = count == frames;
    return true;
}

}  // namespace engine
