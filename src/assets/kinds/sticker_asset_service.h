#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

enum class StickerKind { Unknown, Picture, Spine };

/// The pictures and little scenes that players send each other. Those of the build are in configuration/stickers.json.
class StickerAssetService final : public CosmeticService {
public:
    StickerAssetService();
    StickerKind KindOf(const std::string& id) const;  // also of one that isn't there yet
    /// All that there are: the build's, then the catalogue's.
    std::vector<std::string> AllIds() const;

private:
    CosmeticVisual BuiltIn(const std::string& id) const override;
    engine::Json builtIn_;  // their pictures are loaded when they are first asked for
};

}  // namespace assets
