#pragma once
#include "assets/sound_packs/sound_pack_match_session.h"

namespace assets {

/// What a match's sound player asks of the narrator packs. Outside a match, every line keeps the clips of the build.
class SoundPackPlayback final : public engine::Object, public foundation::Service {
public:
    void BeginMatch();
    void EndMatch() { current_ = {}; }
    /// `key` is the line's name, and `bundled` its clips in the build. No clips: the line is silent.
    Clips ClipsFor(const std::string& key, Clips bundled) const;

private:
    engine::Own<SoundPackMatchSession> current_;
};

}  // namespace assets
