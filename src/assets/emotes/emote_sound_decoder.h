#pragma once
#include "engine/kernel/task.h"

namespace assets {

/// Makes the sound of a downloaded emote playable, as a file in the cache folder "EmoteSounds".
struct EmoteSoundDecoder {
    /// Gives the file's path, which is a clip for `engine::Sound`; empty when the bytes are no sound.
    static engine::Task<std::string> Decode(std::string key, std::string data, std::string fileName);
};

}  // namespace assets
