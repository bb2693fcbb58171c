/*
 * Holds the narrator session of the current match and forwards lines to it; without a session or a
 * key, the bundled clips come back unchanged.
 */
#include "assets/sound_packs/sound_pack_playback.h"

namespace assets {

void SoundPackPlayback::BeginMatch() {
    current_ = engine::Make<SoundPackMatchSession>(foundation::ServiceLocator::Find<SoundPackService>());
    current_->Start();
}

Clips SoundPackPlayback::ClipsFor(const std::string& key, Clips bundled) const {
    return current_ && !key.empty() ? current_->ClipsFor(key, std::move(bundled)) : bundled;
}

}  // namespace assets
