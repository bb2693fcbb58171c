#pragma once
#include "assets/kinds/base_asset.h"

namespace assets {

/// One entry of a list in resources/assets: it describes art of the build without loading it. The README has the form.
struct DynamicAsset {
    std::string uniqueID;
    AssetKind kind = AssetKind::Sprite;
    engine::Json definition;

    /// The entries of all lists, in the order in which an id is looked up. Read at the first call.
    static const std::vector<DynamicAsset>& All();
    /// The entries of one list. One that names no "kind" has the list's.
    static std::vector<DynamicAsset> Parse(const engine::Json& list, AssetKind kind);

    /// Whether it would convert to an asset of that kind.
    bool Is(AssetKind wanted) const;
    Gender GetGender() const;
    engine::Sprite LoadSprite() const;
    /// Loads all its art.
    BaseAsset Convert() const;

    // For tools that write the lists.
    /// Of Latin letters and digits.
    void GenerateARandomID(int length);
    /// Makes it the entry of a picture of the game's art, under the picture's name.
    void SetValues(const engine::Sprite& sprite);
};

}  // namespace assets
