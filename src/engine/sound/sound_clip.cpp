#include "engine/sound/sound_clip.h"

#include <sndfile.h>

#include <condition_variable>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace engine {
namespace {

constexpr double kMaxSeconds = 15 * 60;     // seconds; a broken file may claim any length
constexpr std::size_t kBlockFrames = 8192;  // frames read at a time

struct File {
    explicit File(const std::string& path) : handle(sf_open(path.c_str(), SFM_READ, &info)) {
        if (!handle) throw std::runtime_error("can't read the sound '" + path + "': " + sf_strerror(nullptr));
        bool sound = info.frames > 0 && info.samplerate >= 4000 && info.samplerate <= 200000 && info.channels > 0 &&
                     info.channels <= 8;
        if (sound && double(info.frames) / info.samplerate <= kMaxSeconds) return;
        sf_close(handle);
        throw std::runtime_error("the sound '" + path + "' is empty, too long or of a kind that can't be played");
    }
    ~File() { sf_close(handle); }
    File(const File&) = delete;
    SF_INFO info{};
    SNDFILE* handle;
};

/// Reads clips on a thread of its own, a block at a time, the shortest first: a button doesn't wait for music.
class Reader {
public:
    static Reader& Get() {
        static Reader reader;
        return reader;
    }

    void Add(std::shared_ptr<SoundClip> clip, std::unique_ptr<File> file) {
        {
            std::lock_guard lock(lock_);
            jobs_.push_back({std::move(clip), std::move(file)});
        }
        added_.notify_one();
    }

private:
    struct Job {
        std::shared_ptr<SoundClip> clip;
        std::unique_ptr<File> file;
    };

    void Work(std::stop_token stop) {
        std::unique_lock lock(lock_);
        while (added_.wait(lock, stop, [this] { return !jobs_.empty(); }) && !stop.stop_requested()) {
            auto shortest = std::min_element(jobs_.begin(), jobs_.end(),
                                             [](auto& a, auto& b) { return a.clip->frames < b.clip->frames; });
            Job job = std::move(*shortest);
            jobs_.erase(shortest);
            lock.unlock();
            bool more = job.clip.use_count() > 1 && ReadBlock(job);
            if (!more) job = {};
            lock.lock();
            if (more) jobs_.push_back(std::move(job));
        }
    }

    /// False when the clip is whole.
    bool ReadBlock(Job& job) {
        SoundClip& clip = *job.clip;
        std::size_t at = clip.ready, wanted = std::min(kBlockFrames, clip.frames - at),
                    from = std::size_t(job.file->info.channels);
        block_.resize(kBlockFrames * from);
        auto got =
            std::size_t(std::max<sf_count_t>(sf_readf_float(job.file->handle, block_.data(), sf_count_t(wanted)), 0));
        // A truncated file ends in silence.
        std::fill(block_.begin() + std::ptrdiff_t(got * from), block_.end(), 0.f);
        std::int16_t* to = &clip.samples[at * std::size_t(clip.channels)];
        for (std::size_t i = 0; i < wanted; ++i)
            for (std::size_t c = 0; c < std::size_t(clip.channels); ++c)
                *to++ = std::int16_t(std::lround(std::clamp(block_[i * from + c], -1.f, 1.f) * 32767));
        clip.ready.store(at + wanted, std::memory_order_release);
        return at + wanted < clip.frames;
    }

    std::mutex lock_;
    std::condition_variable_any added_;
    std::vector<Job> jobs_;
    std::vector<float> block_;
    std::jthread worker_{[this](std::stop_token stop) { Work(stop); }};
};

}  // namespace

std::shared_ptr<SoundClip> SoundClip::Open(const std::string& path) {
    auto file = std::make_unique<File>(path);
    auto clip = std::make_shared<SoundClip>();
    clip->channels = std::min(file->info.channels, 2);
    clip->rate = file->info.samplerate;
    clip->frames = std::size_t(file->info.frames);
    clip->samples.reset(new std::int16_t[clip->frames * std::size_t(clip->channels)]);
    Reader::Get().Add(clip, std::move(file));
    return clip;
}

double SoundClip::Seconds(const std::string& path) {
    File file(path);
    return double(file.info.frames) / file.info.samplerate;
}

}  // namespace engine
