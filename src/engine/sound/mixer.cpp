/*
 * Sums clips and streams into stereo frames and passes the result back for echo cancellation. Add,
 * on the main thread, puts a channel into a free slot; Mix, on the audio thread, lets MixChannel
 * add each channel to the buffer, then limits the sum and records it in `played`. The pointer in
 * playing_ decides who may touch a channel: while it is set, the audio thread uses the channel,
 * and once it is null, the main thread may free it.
 */
#include "engine/sound/mixer.h"

#include <numbers>

namespace engine {
namespace {

constexpr std::size_t kRampFrames = 256;  // frames over which a change of volume is spread, so that it makes no click
constexpr float kClipsWhileTalking = 0.2f, kLoopsWhileRecording = 0.1f;
constexpr float kFadeSeconds = 0.5f, kFadeAtFirstWordSeconds = 0.1f;

/// Cubic interpolation between a clip's samples.
struct Curve {
    const SoundClip& clip;
    bool loop;
    float At(std::int64_t frame, int channel) const {
        if (frame < 0 || (!loop && frame >= std::int64_t(clip.frames))) return 0;
        // Positions count on through the repeats of a loop, so they are wrapped to the frames kept
        // in memory.
        const std::size_t at = std::size_t(frame) % clip.kept;
        return clip.samples[at * std::size_t(clip.channels) + std::size_t(channel)] * (1 / 32768.f);
    }
    float At(double position, int channel) const {
        auto frame = std::int64_t(position);
        float t = float(position - double(frame)), b = At(frame, channel);
        // A whole position needs no neighbours. Position 2.25 reads frames 1 to 4 and blends with
        // t = 0.25.
        if (t == 0) return b;
        float a = At(frame - 1, channel), c = At(frame + 1, channel), d = At(frame + 2, channel);
        return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    }
};

}  // namespace

std::vector<float> PlayedSound::Read() {
    const std::size_t written = written_.load(std::memory_order_acquire);
    std::vector<float> samples;
    // Skips what has been overwritten: with room for 100 samples, 300 written and 50 read, it goes
    // on at 200. The inner minimum keeps the unsigned difference from going below zero at the
    // start.
    for (read_ = std::max(read_, written - std::min(written, kMaxSamples)); read_ < written; ++read_)
        samples.push_back(ring_[read_ % kMaxSamples].load(std::memory_order_relaxed));
    return samples;
}

void PlayedSound::Write(const float* stereo, std::size_t frames) {
    const std::size_t written = written_.load(std::memory_order_relaxed);
    for (std::size_t i = 0; i < frames; ++i)
        ring_[(written + i) % kMaxSamples].store((stereo[2 * i] + stereo[2 * i + 1]) / 2, std::memory_order_relaxed);
    // Published after the samples, with release, so that a reader who sees the new count sees them
    // too.
    written_.store(written + frames, std::memory_order_release);
}

bool Mixer::Add(std::shared_ptr<Channel> channel) {
    std::size_t free = kMaxChannels;
    // Goes through all slots even after finding a free one, because this is where ended channels
    // are let go, on the main thread.
    for (std::size_t i = 0; i < kMaxChannels; ++i) {
        if (playing_[i].load(std::memory_order_acquire)) continue;
        kept_[i] = nullptr;
        free = i;
    }
    if (free == kMaxChannels) return false;
    kept_[free] = std::move(channel);
    // The pointer comes last: as soon as it is visible, the audio thread may use the channel, so
    // kept_ must hold it already.
    playing_[free].store(kept_[free].get(), std::memory_order_release);
    return true;
}

bool Mixer::Add(std::shared_ptr<SoundStream> stream) {
    auto channel = std::make_shared<Channel>();
    channel->stream = std::move(stream);
    return Add(std::move(channel));
}

void Mixer::Mix(float* to, std::size_t frames) {
    std::fill(to, to + 2 * frames, 0.f);
    const float seconds = float(frames) / float(rate_), step = seconds / kFadeSeconds;
    // Moves towards the goal by a limited step. For a block of 0.01 seconds clips fall by up to
    // 0.1 when talk begins, but rise by only 0.02 afterwards.
    clips_ = std::clamp(isTalking ? kClipsWhileTalking : 1, clips_ - seconds / kFadeAtFirstWordSeconds, clips_ + step);
    loops_ = std::clamp(isRecording ? kLoopsWhileRecording : 1, loops_ - step, loops_ + step);
    for (auto& slot : playing_) {
        Channel* channel = slot.load(std::memory_order_acquire);
        if (!channel) continue;
        for (std::size_t at = 0; at < frames; at += kRampFrames)
            if (!MixChannel(*channel, to + 2 * at, std::min(kRampFrames, frames - at))) {
                slot.store(nullptr, std::memory_order_release);
                break;
            }
    }
    limiter_.Process(to, frames);
    played.Write(to, frames);
}

/// False when the channel is over.
bool Mixer::MixChannel(Channel& c, float* to, std::size_t frames) {
    if (c.stream) return c.stream->MixInto(to, frames);
    double seconds = double(frames) / rate_;
    float stop = c.stop.load(std::memory_order_relaxed);
    // Stopped before its first sound, perhaps still in its delay, so there is nothing to fade out.
    if (stop >= 0 && !c.started_) return false;
    if (c.delay > 0) {
        // A delay may end within a piece: at a rate of 48000, 0.001 seconds skip 48 of 256 frames
        // and the clip begins at the 49th.
        auto skipped = std::min(frames, std::size_t(std::lround(c.delay * rate_)));
        c.delay = skipped < frames ? 0 : c.delay - seconds;
        to += 2 * skipped;
        frames -= skipped;
        if (frames == 0) return true;
    }
    SoundClip& clip = *c.clip;
    const double step = c.pitch * clip.rate / rate_;
    // The interpolation reads two frames ahead. While they are missing the position stands still,
    // so the clip comes later but loses nothing.
    if (!clip.IsReady(c.position_ + step * double(frames) + 3)) return true;  // still being read

    // A stop of 0 brings the level to 0 at once, and the gain still slides down over this piece.
    if (c.cutAfter > 0 && c.played_ >= c.cutAfter && stop < 0) stop = 0;
    c.played_ += seconds;
    if (!c.started_) c.level_ = c.fade > 0 ? 0 : 1;
    if (stop >= 0)
        c.level_ = stop > seconds ? std::max(0., c.level_ - seconds / stop) : 0;
    else if (c.level_ < 1)
        c.level_ = std::min(1., c.level_ + seconds / c.fade);
    // An equal-power fade, so that a cross-fade keeps its loudness.
    float target = c.volume.load(std::memory_order_relaxed) * float(std::sin(c.level_ * std::numbers::pi / 2)) *
                   (c.loop ? loops_ : clips_);
    // Without a fade the first piece starts at full gain, so the clip's attack isn't softened.
    if (!std::exchange(c.started_, true)) c.gain_ = c.fade > 0 ? 0 : target;

    Curve curve{clip, c.loop};
    float slope = (target - c.gain_) / float(frames);
    for (std::size_t i = 0; i < frames; ++i, to += 2) {
        float gain = c.gain_ + slope * float(i + 1), left = curve.At(c.position_, 0);
        to[0] += gain * left;
        to[1] += gain * (clip.channels > 1 ? curve.At(c.position_, 1) : left);
        c.position_ += step;
        if (!c.loop && c.position_ >= double(clip.frames)) return false;
    }
    // Keeps one frame before the position, which the next interpolation still needs.
    clip.Release(c.position_ - 1);
    c.gain_ = target;
    return !(stop >= 0 && c.level_ <= 0);
}

}  // namespace engine
