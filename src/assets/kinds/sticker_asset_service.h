#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

enum class StickerKind { Unknown, Picture, Spine };

/// The pictures and short animations that players send each other.
class StickerAssetService final : public CosmeticService {
public:
    static constexpr const char* MissingStickerId = "Default";
    StickerAssetService();

    CosmeticVisual Missing() const override { return BuiltIn(MissingStickerId); }
    /// Also of one that is not downloaded yet.
    StickerKind KindOf(const std::string& id) const;
    bool IsOnline(const std::string& id) const { return FindEntry(id) != nullptr; }
    /// All that can be sent: the build's, then the catalogue's.
    std::vector<std::string> AllIds() const;

private:
    CosmeticVisual BuiltIn(const std::string& id) const override;
};

}  // namespace assets
