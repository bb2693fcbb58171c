#include "engine/sound/sound_stream.h"

namespace engine {
namespace {

constexpr float kSilence = 0.01f;  // no sample of a pause in a quiet room is louder
// In a noisy room, a pause is as loud as the noise and far softer than the voice.
constexpr float kOverNoise = 2, kUnderVoice = 0.25f;
constexpr float kNoiseRise = 1.01f, kVoiceFall = 0.999f;  // with each write, so that both follow the room
constexpr std::size_t kJointSamples = SoundStream::kRate / 200;

}  // namespace

void SoundStream::Write(std::span<const float> samples) {
    // After a hiccup of the network the reserve is larger than it has to be. It shrinks in the speaker's pauses.
    const bool isPause = IsPause(samples);
    if (isPause && playing_ && Buffered() >= kStartSamples) {
        if (skipped_.empty())
            skipped_.assign(samples.begin(), samples.begin() + std::min(samples.size(), kJointSamples));
        return;
    }
    const std::size_t at = written_;
    const std::size_t count = std::min(samples.size(), kMaxSamples - Buffered());
    for (std::size_t i = 0; i < count; ++i)
        ring_[(at + i) % kMaxSamples] =
            i < skipped_.size() ? std::lerp(skipped_[i], samples[i], float(i) / float(skipped_.size())) : samples[i];
    written_ = at + count;
    skipped_.clear();
}

bool SoundStream::IsPause(std::span<const float> samples) {
    float peak = 0;
    for (float sample : samples)
        peak = std::max(peak, std::abs(sample));
    noise_ = std::clamp(peak, kSilence / kOverNoise, noise_ * kNoiseRise);
    voice_ = std::max(peak, voice_ * kVoiceFall);
    return peak < kSilence || peak < std::min(noise_ * kOverNoise, voice_ * kUnderVoice);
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
