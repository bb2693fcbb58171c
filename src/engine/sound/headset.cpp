/*
 * Records from SDL's default microphone and plays streams through the sound card's mixer. Each
 * Read fetches the samples SDL has queued and cleans them with the help of what the mixer played
 * meanwhile. The headset owns the cleaner and the count of open microphones, and lends both to
 * each SdlMicrophone, so it must outlive them. Opening, reading and closing also set the mixer's
 * isRecording and isTalking, by which it lowers other sounds.
 */
#include "engine/sound/headset.h"

#include <SDL.h>

#include "engine/sound/sound_card.h"
#include "engine/sound/voice_cleaner.h"

namespace engine {
namespace {

constexpr int kCapture = 1;           // SDL's `iscapture`
constexpr int kCaptureSamples = 512;  // 11 ms

class SdlMicrophone final : public Microphone {
public:
    SdlMicrophone(SDL_AudioDeviceID device, VoiceCleaner& cleaner, int& openCount)
        : device_(device), cleaner_(cleaner), openCount_(openCount) {
        CountOpen(1);
        cleaner_.Restart();
        ReadPlayed();  // what was played before isn't heard any more
        // SDL opens a device paused. Recording starts only now, after the cleaner and the played
        // sound have been reset.
        SDL_PauseAudioDevice(device_, 0);
    }
    ~SdlMicrophone() override {
        SDL_CloseAudioDevice(device_);
        CountOpen(-1);
    }

    std::vector<float> Read() override {
        std::vector<float> samples(SDL_GetQueuedAudioSize(device_) / sizeof(float));
        const auto bytes = SDL_DequeueAudio(device_, samples.data(), Uint32(samples.size() * sizeof(float)));
        // Keeps only as many samples as SDL really handed over.
        samples.resize(bytes / sizeof(float));
        std::vector<float> clean = cleaner_.Clean(samples, ReadPlayed());
        if (auto* mixer = SoundCardMixer()) mixer->isTalking = cleaner_.IsTalking();
        return clean;
    }
    bool IsUnplugged() const override { return SDL_GetAudioDeviceStatus(device_) == SDL_AUDIO_STOPPED; }

private:
    // isRecording stays set until the last microphone is closed. isTalking is cleared at closing
    // too, since no later Read would do it and clips would stay soft.
    void CountOpen(int change) {
        openCount_ += change;
        auto* mixer = SoundCardMixer();
        if (!mixer) return;
        mixer->isRecording = openCount_ > 0;
        mixer->isTalking = false;
    }
    static std::vector<float> ReadPlayed() {
        auto* mixer = SoundCardMixer();
        return mixer ? mixer->played.Read() : std::vector<float>();
    }
    SDL_AudioDeviceID device_;
    VoiceCleaner& cleaner_;
    int& openCount_;
};

class SdlHeadset final : public Headset {
public:
    bool HasMicrophone() override {
        SoundCardMixer();                                                             // starts SDL's audio
        return SDL_WasInit(SDL_INIT_AUDIO) && SDL_GetNumAudioDevices(kCapture) != 0;  // -1: they can't be listed
    }
    std::unique_ptr<Microphone> OpenMicrophone() override {
        if (!HasMicrophone()) return nullptr;
        const SDL_AudioSpec wanted{
            .freq = SoundStream::kRate, .format = AUDIO_F32SYS, .channels = 1, .samples = kCaptureSamples};
        // Without a callback SDL queues the samples until Read fetches them. The final 0 allows no
        // deviation from `wanted`, so SDL converts where the device differs.
        const auto device = SDL_OpenAudioDevice(nullptr, kCapture, &wanted, nullptr, 0);
        if (!device) return nullptr;
        if (!cleaner_) cleaner_.emplace();
        return std::make_unique<SdlMicrophone>(device, *cleaner_, openMicrophones_);
    }
    void Play(std::shared_ptr<SoundStream> stream) override {
        std::erase_if(streams_, [](auto& known) { return known->IsClosed(); });
        // The mixer gets its own share of the stream before this one is moved away. A stream that
        // it refuses isn't remembered, so it doesn't count as in use.
        if (auto* mixer = SoundCardMixer(); mixer && mixer->Add(stream)) streams_.push_back(std::move(stream));
    }
    bool IsInUse() override { return openMicrophones_ > 0 || !std::ranges::all_of(streams_, &SoundStream::IsClosed); }

private:
    std::optional<VoiceCleaner> cleaner_;  // knows the room's echo from one speech to the next
    int openMicrophones_ = 0;
    std::vector<std::shared_ptr<SoundStream>> streams_;
};

// Not owned: whoever calls Use keeps it alive until it is replaced.
Headset* replacement = nullptr;

}  // namespace

Headset& Headset::Get() {
    static SdlHeadset system;
    return replacement ? *replacement : system;
}

void Headset::Use(Headset* headset) { replacement = headset; }

}  // namespace engine
