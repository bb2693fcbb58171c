#pragma once
#include <atomic>
#include <memory>
#include <string>

namespace engine {

/// A sound in memory. It can be played while the rest of it is still being read. A long one is a stream, which keeps
/// only the seconds around what is heard: one channel plays it, from its start.
class SoundClip {
public:
    static constexpr double kLongestWhole = 10;  // seconds

    int channels = 1, rate = 48000;  // 1 or 2 channels
    std::size_t frames = 0;
    std::size_t kept = 0;  // frames in `samples`, where frame i is at i % kept
    std::unique_ptr<std::int16_t[]> samples;
    std::atomic<std::size_t> ready = 0;  // frames that have been read; a looping stream counts on in its repeats

    ~SoundClip();
    double Seconds() const { return double(frames) / rate; }
    bool IsStream() const { return kept < frames; }
    std::size_t Bytes() const { return kept * std::size_t(channels) * sizeof(std::int16_t); }

    // On the audio thread
    /// Whether all frames before this one, or before the end, can be played.
    bool IsReady(double frame) const;
    /// The frames of a stream before this one make room for later ones.
    void Release(double frame);

    enum class Use { Once, Loop };
    /// Starts to read a wav, ogg, mp3 or flac file in the background. Throws when it isn't one.
    static std::shared_ptr<SoundClip> Open(const std::string& path, Use use = Use::Once);
    static double Seconds(const std::string& path);  // throws too

private:
    class Reader;
    struct File;
    std::size_t NextBlock() const;
    void ReadBlock(std::vector<float>& block);

    std::unique_ptr<File> file_;  // until all is read
    bool repeats_ = false;        // a stream that goes on from its start
    std::atomic<std::size_t> released_ = 0;
};

}  // namespace engine
