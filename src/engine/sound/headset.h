#pragma once
#include "engine/sound/sound_stream.h"

namespace engine {

/// An open microphone. It records, in mono at SoundStream::kRate, until it is destroyed.
class Microphone {
public:
    virtual ~Microphone() = default;
    /// The samples recorded since the last call, without the echo of what the game plays.
    virtual std::vector<float> Read() = 0;
    virtual bool IsUnplugged() const = 0;
};

/// What a conversation needs of the sound card. The default is the system's; tests replace it with a fake.
class Headset {
public:
    virtual ~Headset() = default;
    static Headset& Get();
    static void Use(Headset* headset);  // null: the system's

    virtual bool HasMicrophone() = 0;
    /// Null when there is none, or when it can't be opened.
    virtual std::unique_ptr<Microphone> OpenMicrophone() = 0;
    /// Plays the stream until it is closed, whatever the volumes of music and effects.
    virtual void Play(std::shared_ptr<SoundStream> stream) = 0;
    /// Whether it records or plays now. The game keeps its frame rate then, even in a hidden window.
    virtual bool IsInUse() { return false; }
};

}  // namespace engine
