#include "engine/sound/sound_card.h"

#include <SDL.h>
#include <dlfcn.h>

namespace engine {
namespace {

/// On a machine without a sound card ALSA writes a dozen lines about it.
void IgnoreAlsaError(const char*, int, const char*, int, const char*, ...) {}
void MuteAlsa() {
    void* library = dlopen("libasound.so.2", RTLD_LAZY);
    if (void* set = library ? dlsym(library, "snd_lib_error_set_handler") : nullptr)
        reinterpret_cast<int (*)(decltype(&IgnoreAlsaError))>(set)(IgnoreAlsaError);
}

Mixer* OpenSoundCard() {
    auto mixer = std::make_unique<Mixer>(SoundStream::kRate);
    SDL_AudioSpec wanted{};
    wanted.freq = SoundStream::kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.userdata = mixer.get();
    wanted.callback = [](void* mixer, Uint8* to, int bytes) {
        static_cast<Mixer*>(mixer)->Mix(reinterpret_cast<float*>(to), std::size_t(bytes) / (2 * sizeof(float)));
    };
    MuteAlsa();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
    const auto card = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!card) return nullptr;
    SDL_PauseAudioDevice(card, 0);
    return mixer.release();
}

}  // namespace

Mixer* SoundCardMixer() {
    static Mixer* const mixer = OpenSoundCard();  // never destroyed: the audio thread may outlive the program's rest
    return mixer;
}

}  // namespace engine
