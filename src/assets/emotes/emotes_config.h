#pragma once
#include "assets/emotes/emote_definition.h"
#include "engine/kernel/json.h"

namespace assets {

/// One emote of the server's catalogue. Any of its links and animation names may be empty.
struct EmoteRemoteEntry {
    std::string Id;
    std::string Version;
    std::string Url;  // of the skeleton's pack
    std::string IconUrl;
    std::string CouponUrl;
    std::optional<int> CouponImageId;
    std::string HitAnimation;
    std::string ThrowAnimation;
    std::string PreAnimation;
    EmoteMotion Motion;
};

struct EmotesConfig {
    /// Reads the configuration entry "emotes". A malformed value is logged and replaced by its default. Of the emotes
    /// with one id, in any letter case, the last one counts.
    static std::vector<EmoteRemoteEntry> Parse(const engine::Json& config);
};

}  // namespace assets
