#pragma once
#include "assets/emotes/emote_definition.h"
#include "engine/view/graphics.h"

namespace match {

/// An emote as far as it can be shown now: animated, or as its icon while the animation downloads.
struct EmoteAsset {
    std::string Id;
    assets::EmoteMotion Motion;
    assets::Emote Definition;  // null for an icon
};

struct EmoteAssetContainer {
    /// Answers at once, and starts the downloads that are missing. Nothing for an emote that is not known.
    static std::optional<EmoteAsset> GetAsset(const std::string& id);
};

/// Shows an emote's icon in the image of its node. Until the icon is downloaded, that is a silhouette with a retry
/// badge.
class EmoteIcon final : public engine::Component {
public:
    static const engine::TypeOf<EmoteIcon> type;
    void Show(const std::string& emoteId);

private:
    engine::Task<> SwapWhenLoaded(std::string emoteId);
    void SetIcon(const engine::Sprite& icon);
    std::string shownEmoteId_;
};

}  // namespace match
