#include "engine/sound/headset.h"

#include <SDL.h>

#include "engine/sound/sound_card.h"

namespace engine {
namespace {

constexpr int kCapture = 1;           // SDL's `iscapture`
constexpr int kCaptureSamples = 512;  // 11 ms

class SdlMicrophone final : public Microphone {
public:
    SdlMicrophone(SDL_AudioDeviceID device, int& openCount) : device_(device), openCount_(openCount) {
        ++openCount_;
        SDL_PauseAudioDevice(device_, 0);
    }
    ~SdlMicrophone() override {
        SDL_CloseAudioDevice(device_);
        --openCount_;
    }

    std::vector<float> Read() override {
        std::vector<float> samples(SDL_GetQueuedAudioSize(device_) / sizeof(float));
        const auto bytes = SDL_DequeueAudio(device_, samples.data(), Uint32(samples.size() * sizeof(float)));
        samples.resize(bytes / sizeof(float));
        return samples;
    }
    bool IsUnplugged() const override { return SDL_GetAudioDeviceStatus(device_) == SDL_AUDIO_STOPPED; }

private:
    SDL_AudioDeviceID device_;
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
        const auto device = SDL_OpenAudioDevice(nullptr, kCapture, &wanted, nullptr, 0);
        return device ? std::make_unique<SdlMicrophone>(device, openMicrophones_) : nullptr;
    }
    void Play(std::shared_ptr<SoundStream> stream) override {
        std::erase_if(streams_, [](auto& known) { return known->IsClosed(); });
        if (auto* mixer = SoundCardMixer(); mixer && mixer->Add(stream)) streams_.push_back(std::move(stream));
    }
    bool IsInUse() override { return openMicrophones_ > 0 || !std::ranges::all_of(streams_, &SoundStream::IsClosed); }

private:
    int openMicrophones_ = 0;
    std::vector<std::shared_ptr<SoundStream>> streams_;
};

Headset* replacement = nullptr;

}  // namespace

Headset& Headset::Get() {
    static SdlHeadset system;
    return replacement ? *replacement : system;
}

void Headset::Use(Headset* headset) { replacement = headset; }

}  // namespace engine
