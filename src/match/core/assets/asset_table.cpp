/*
 * Reads the table of match art from a JSON resource and turns its entries into sprites and
 * skeletons. The table is parsed once, on first use, and stays unchanged, so the references handed
 * out remain valid.
 */
#include "match/core/assets/asset_table.h"

#include "engine/draw/prepared_pictures.h"
#include "engine/kernel/resources.h"

namespace match {

const engine::Json& AssetTable::All() {
    static const auto all = engine::Json::Parse(engine::Resources::Text("configuration/match_assets.json"));
    return all;
}

const engine::Json& AssetTable::Entry(const std::string& group, const std::string& member) {
    // Checked first, so that a missing member is reported by name.
    if (!Group(group).Has(member)) throw std::out_of_range("Asset '" + member + "' was not found.");
    return Group(group)[member];
}

void ArtPicture::Prepare() const { engine::PreparePictures({name_}); }

engine::Sprite SpriteIn(const engine::Json& entry, const char* part) {
    return entry.Has(part) ? engine::Sprite::Named(entry[part].String()) : engine::Sprite();
}

std::shared_ptr<const engine::SkeletonData> SkeletonIn(const engine::Json& entry) {
    return entry.Has("skeleton") ? engine::SkeletonData::Named(entry["skeleton"].String()) : nullptr;
}

}  // namespace match
