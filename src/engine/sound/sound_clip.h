#pragma once
#include <atomic>
#include <memory>
#include <string>

namespace engine {

/// A sound in memory. It can be played while the rest of it is still being read.
struct SoundClip {
    int channels = 1, rate = 48000;  // 1 or 2 channels
    std::size_t frames = 0;
    std::unique_ptr<std::int16_t[]> samples;
    std::atomic<std::size_t> ready = 0;  // frames that have been read

    double Seconds() const { return double(frames) / rate; }
    /// Starts to read a wav, ogg, mp3 or flac file in the background. Throws when it isn't one.
    static std::shared_ptr<SoundClip> Open(const std::string& path);
    static double Seconds(const std::string& path);  // throws too
};

}  // namespace engine
