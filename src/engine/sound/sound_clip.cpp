/*
 * Decodes sound files with libsndfile into 16-bit samples on one background thread, while the
 * audio thread may already play them. Open reads the header, sizes the buffer and hands the clip
 * to that thread, which fills it block by block while there is room. Two atomic counters link the
 * threads: `ready` tells how far playing may go, `released_` which frames of a stream may be
 * overwritten.
 */
#include "engine/sound/sound_clip.h"

#include <SDL.h>
#include <sndfile.h>

#include <stdexcept>

namespace engine {
namespace {

constexpr double kMaxSeconds = 15 * 60;         // seconds; a broken file may claim any length
constexpr std::size_t kBlockFrames = 8192;      // frames read at a time
constexpr std::size_t kStreamFrames = 1 << 17;  // frames that a stream keeps: over two seconds

/// Wakes the reader. Posting it takes no lock, as the audio thread needs. Never destroyed, as that thread may outlive
/// the program's rest.
SDL_sem* Wakeup() {
    static SDL_sem* const semaphore = SDL_CreateSemaphore(0);
    return semaphore;
}

}  // namespace

struct SoundClip::File {
    explicit File(const std::string& path) : handle(sf_open(path.c_str(), SFM_READ, &info)) {
        if (!handle) throw std::runtime_error("can't read the sound '" + path + "': " + sf_strerror(nullptr));
        bool sound = info.frames > 0 && info.samplerate >= 4000 && info.samplerate <= 200000 && info.channels > 0 &&
                     info.channels <= 8;
        if (sound && double(info.frames) / info.samplerate <= kMaxSeconds) return;
        // The destructor doesn't run when the constructor throws, so the handle is closed by hand.
        sf_close(handle);
        throw std::runtime_error("the sound '" + path + "' is empty, too long or of a kind that can't be played");
    }
    ~File() { sf_close(handle); }
    File(const File&) = delete;
    // Has to stand before `handle`: members are initialised in this order, and zeroing it later
    // would wipe what sf_open filled in.
    SF_INFO info{};
    SNDFILE* handle;
};

/// Reads clips on a thread of its own, a block at a time, the shortest first: a button doesn't wait for music.
class SoundClip::Reader {
public:
    static Reader& Get() {
        static Reader reader;
        return reader;
    }
    ~Reader() {
        // The stop comes before the wake-up: otherwise the worker could find nothing to do and
        // sleep again, and its join would never end.
        worker_.request_stop();
        SDL_SemPost(Wakeup());
    }

    void Add(const std::shared_ptr<SoundClip>& clip) {
        {
            std::lock_guard lock(lock_);
            clips_.push_back(clip);
        }
        SDL_SemPost(Wakeup());
    }

private:
    void Work(std::stop_token stop) {
        std::vector<float> block;
        while (!stop.stop_requested()) {
            // The semaphore counts, so a post between a vain search and the wait isn't lost. The
            // shared pointer keeps the clip alive while it is read outside the lock.
            if (auto clip = FindNext())
                clip->ReadBlock(block);
            else
                SDL_SemWait(Wakeup());
        }
    }

    std::shared_ptr<SoundClip> FindNext() {
        std::lock_guard lock(lock_);
        std::shared_ptr<SoundClip> next;
        std::erase_if(clips_, [&](auto& known) {
            auto clip = known.lock();
            if (!clip || !clip->file_) return true;
            if (clip->NextBlock() > 0 && (!next || clip->frames < next->frames)) next = std::move(clip);
            return false;
        });
        return next;
    }

    std::mutex lock_;
    std::vector<std::weak_ptr<SoundClip>> clips_;
    std::jthread worker_{[this](std::stop_token stop) { Work(stop); }};
};

SoundClip::~SoundClip() = default;

std::shared_ptr<SoundClip> SoundClip::Open(const std::string& path, Use use) {
    auto clip = std::make_shared<SoundClip>();
    clip->file_ = std::make_unique<File>(path);
    const SF_INFO& info = clip->file_->info;
    clip->channels = std::min(info.channels, 2);
    clip->rate = info.samplerate;
    clip->frames = std::size_t(info.frames);
    // 60 s at 48000 Hz are 2880000 frames, of which 131072 are kept: a stream. 12 s at 8000 Hz are
    // 96000, which fit and stay whole.
    clip->kept = clip->Seconds() > kLongestWhole ? std::min(clip->frames, kStreamFrames) : clip->frames;
    clip->repeats_ = clip->IsStream() && use == Use::Loop;
    clip->samples.reset(new std::int16_t[clip->kept * std::size_t(clip->channels)]);
    Reader::Get().Add(clip);
    return clip;
}

double SoundClip::Seconds(const std::string& path) {
    File file(path);
    return double(file.info.frames) / file.info.samplerate;
}

bool SoundClip::IsReady(double frame) const {
    const double end = repeats_ ? frame : std::min(frame, double(frames));
    return double(ready.load(std::memory_order_acquire)) >= end;
}

void SoundClip::Release(double frame) {
    // The reader is woken only when the position passes a multiple of 32768: from 32000 to 33000,
    // but not from 33000 to 34000.
    constexpr std::size_t kWorthWaking = kStreamFrames / 4;
    if (!IsStream() || frame <= 0) return;
    const auto now = std::size_t(frame);
    const std::size_t before = released_.exchange(now, std::memory_order_acq_rel);
    if (now / kWorthWaking != before / kWorthWaking) SDL_SemPost(Wakeup());
}

/// The frames that can be read next in one go; none when there is no room for them.
std::size_t SoundClip::NextBlock() const {
    // A block crosses neither the ring's end nor the file's, so it is read and written in one run.
    // With 131072 frames read and kept, the next 8192 wait until 8192 are released.
    const std::size_t at = ready;
    const std::size_t untilEnd = frames - (repeats_ ? at % frames : at);
    const std::size_t block = std::min({kBlockFrames, untilEnd, kept - at % kept});
    return at + block <= released_.load(std::memory_order_acquire) + kept ? block : 0;
}

void SoundClip::ReadBlock(std::vector<float>& block) {
    const std::size_t at = ready, wanted = NextBlock(), from = std::size_t(file_->info.channels);
    if (at > 0 && at % frames == 0) sf_seek(file_->handle, 0, SEEK_SET);
    block.resize(kBlockFrames * from);
    auto got = std::size_t(std::max<sf_count_t>(sf_readf_float(file_->handle, block.data(), sf_count_t(wanted)), 0));
    // A truncated file ends in silence.
    std::fill(block.begin() + std::ptrdiff_t(got * from), block.end(), 0.f);
    std::int16_t* to = &samples[at % kept * std::size_t(channels)];
    for (std::size_t i = 0; i < wanted; ++i)
        for (std::size_t c = 0; c < std::size_t(channels); ++c)
            *to++ = std::int16_t(std::lround(std::clamp(block[i * from + c], -1.f, 1.f) * 32767));
    // Published after the samples are written, so that whoever acquires the count sees them too.
    // It advances by `wanted` even after a short read, or the clip would never end.
    ready.store(at + wanted, std::memory_order_release);
    if (!repeats_ && at + wanted == frames) file_.reset();
}

}  // namespace engine
