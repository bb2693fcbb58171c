#pragma once
#include "engine/sound/mixer.h"

namespace engine {

/// The mixer that feeds the sound card, which the first call opens. Null without a sound card.
Mixer* SoundCardMixer();

}  // namespace engine
