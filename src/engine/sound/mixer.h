#pragma once
#include "engine/sound/limiter.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_stream.h"

namespace engine {

/// One playing clip or stream. After Mixer::Add the main thread sets only the atomic members; the audio thread owns the
/// rest.
struct Channel {
    std::shared_ptr<SoundClip> clip;
    std::shared_ptr<SoundStream> stream;                  // in place of a clip and of all that follows
    double pitch = 1, delay = 0, fade = 0, cutAfter = 0;  // seconds, as in Sound::How
    bool loop = false;
    std::atomic<float> volume = 1;
    std::atomic<float> stop = -1;  // from 0 on: fades out in so many seconds

private:
    friend class Mixer;
    double position_ = 0;  // frames of the clip; they count on in the repeats of a loop
    double level_ = 0, played_ = 0;
    float gain_ = 0;
    bool started_ = false;
};

/// The sound that has left the mixer, in mono, for the echo cancellation of a microphone. A lock-free ring: the audio
/// thread writes, the main thread reads.
class PlayedSound {
public:
    /// What was played since the last call, but no more than kMaxSamples.
    std::vector<float> Read();
    void Write(const float* stereo, std::size_t frames);

private:
    static constexpr std::size_t kMaxSamples = SoundStream::kRate / 2;
    std::array<std::atomic<float>, kMaxSamples> ring_{};
    std::atomic<std::size_t> written_ = 0;  // samples since the start
    std::size_t read_ = 0;
};

/// Mixes all channels. Lock-free: the main thread and the audio thread share only atomic variables.
class Mixer {
public:
    explicit Mixer(int rate) : rate_(rate) {}
    /// On the main thread. False when too many play already.
    bool Add(std::shared_ptr<Channel> channel);
    bool Add(std::shared_ptr<SoundStream> stream);  // at the mixer's rate
    /// Their echo would take words out of the voice: loops are hardly heard while the microphone is open, and clips are
    /// softer while somebody talks into it.
    std::atomic<bool> isRecording = false, isTalking = false;
    PlayedSound played;

    /// On the audio thread: gives the next frames of left and right.
    void Mix(float* to, std::size_t frames);

private:
    bool MixChannel(Channel& channel, float* to, std::size_t frames);
    static constexpr std::size_t kMaxChannels = 128;
    int rate_;
    float clips_ = 1, loops_ = 1;  // their part of the volume
    Limiter limiter_;              // many sounds at once are louder than the device can play
    std::array<std::atomic<Channel*>, kMaxChannels> playing_{};  // cleared by the audio thread at a channel's end
    std::array<std::shared_ptr<Channel>, kMaxChannels> kept_;    // the main thread's, so that it frees them
};

}  // namespace engine
