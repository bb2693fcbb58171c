#pragma once
#include <array>
#include <atomic>
#include <span>
#include <vector>

namespace engine {

/// Mono sound that is played while it arrives, such as a remote voice. A lock-free ring: the main thread writes, the
/// audio thread reads. It waits for a reserve before it starts, and again whenever it has run empty.
class SoundStream {
public:
    static constexpr int kRate = 48000;
    static constexpr std::size_t kStartSamples = kRate * 60 / 1000;
    static constexpr std::size_t kMaxSamples = kRate * 200 / 1000;

    /// Drops the samples that would have to wait longer than kMaxSamples.
    void Write(std::span<const float> samples);
    std::size_t Buffered() const { return written_.load() - read_.load(); }
    bool IsPlaying() const { return playing_; }
    /// Ends the stream at once; what is buffered is not played.
    void Close() { closed_ = true; }
    bool IsClosed() const { return closed_; }

    /// On the audio thread: adds the next frames to left and right. False once the stream is closed.
    bool MixInto(float* to, std::size_t frames);

private:
    bool IsPause(std::span<const float> samples);

    // The main thread's
    float noise_ = 1, voice_ = 0;  // the peaks of the softest and of the loudest writes lately
    std::vector<float> skipped_;   // begins what was left out last; the next write fades in from it, without a click

    std::array<float, kMaxSamples> ring_{};
    std::atomic<std::size_t> written_ = 0, read_ = 0;  // samples since the start
    std::atomic<bool> playing_ = false, closed_ = false;
};

}  // namespace engine
