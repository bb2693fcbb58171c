/*
 * Turns the JSON lists of the build into entries, and entries into assets with their pictures and
 * skeletons. The lists that the configuration marks as in use are read once and joined, and an
 * entry keeps its raw JSON until Convert reads the fields and loads the art. Questions about kind
 * and gender are answered from the entry alone, so a caller can filter entries without loading
 * pictures. A name that matches no enum value throws, while a missing one gets a default.
 */
#include "assets/loaders/dynamic_asset.h"

#include "assets/loaders/asset_manager_config.h"
#include "engine/kernel/resources.h"
#include "foundation/util/utility.h"

namespace assets {
namespace {

std::vector<DynamicAsset> ReadLists() {
    std::vector<DynamicAsset> all;
    const AssetManagerConfig config;
    for (auto& [kind, folder, isInUse] : config.lists) {
        // Skipped before its text is requested, so a list that is not in use costs no reading or
        // parsing.
        if (!isInUse) continue;
        const auto list = engine::Json::Parse(engine::Resources::Text("assets/" + folder + ".json"));
        std::ranges::move(DynamicAsset::Parse(list, kind), std::back_inserter(all));
    }
    return all;
}

template <class E> E EnumNamed(const std::string& name) {
    if (auto value = engine::EnumValue<E>(name)) return *value;
    throw std::runtime_error("'" + name + "' is no " + engine::TypeName(typeid(E)));
}

// Just a missing name gets the fallback. A misspelt one reaches EnumNamed and throws, so a typo
// doesn't pass for the default.
template <class E> E EnumOr(const engine::Json& name, E fallback) {
    return name.IsNull() ? fallback : EnumNamed<E>(name.String());
}

/// A skeleton of the build with other pictures in its attachments, so that many assets share one set of bones.
std::shared_ptr<const engine::SkeletonData> BuildWithPictures(const std::string& skeleton,
                                                              const engine::Json& pictures) {
    engine::SkeletonData::Files files{.name = skeleton,
                                      .skeleton = engine::Resources::Text("skeletons/" + skeleton + ".json")};
    for (auto& [attachment, picture] : pictures.Members()) {
        const auto texture = engine::Sprite::Named(picture.String()).texture;
        const std::string page = attachment + ".png";
        const std::string size = fmt::format("{},{}", texture->Width(), texture->Height());
        // Each picture becomes an atlas page with a single region that covers it. An attachment
        // "head" with a texture of 64 by 32 gives the page "head.png" of size "64,32" and the
        // region "head" with the bounds "0,0,64,32".
        files.atlas += page + "\nsize: " + size + "\n" + attachment + "\nbounds: 0,0," + size + "\n\n";
        files.pictures.push_back({page, texture});
    }
    return engine::SkeletonData::Build(files);
}

std::shared_ptr<const engine::SkeletonData> LoadSkeleton(const engine::Json& definition) {
    if (!definition.Has("skeleton")) return nullptr;
    const std::string& name = definition["skeleton"].String();
    return definition.Has("pictures") ? BuildWithPictures(name, definition["pictures"])
                                      : engine::SkeletonData::Named(name);
}

}  // namespace

const std::vector<DynamicAsset>& DynamicAsset::All() {
    static const std::vector<DynamicAsset> all = ReadLists();
    return all;
}

std::vector<DynamicAsset> DynamicAsset::Parse(const engine::Json& list, AssetKind kind) {
    std::vector<DynamicAsset> entries;
    for (auto& [id, definition] : list.Members())
        entries.push_back({id, EnumOr(definition["kind"], kind), definition});
    return entries;
}

// Sprite and Spine ask what art the entry has, whatever its kind: a ShopItem with a "sprite"
// counts as a Sprite too, and an entry with both fields matches both.
bool DynamicAsset::Is(AssetKind wanted) const {
    if (wanted == AssetKind::Sprite) return definition.Has("sprite");
    if (wanted == AssetKind::Spine) return definition.Has("skeleton");
    return kind == wanted;
}

Gender DynamicAsset::GetGender() const { return EnumOr(definition["gender"], Gender::Man); }

engine::Sprite DynamicAsset::LoadSprite() const {
    return definition.Has("sprite") ? engine::Sprite::Named(definition["sprite"].String()) : engine::Sprite();
}

BaseAsset DynamicAsset::Convert() const {
    // The groups for avatars, cards and stickers are filled for an entry of whatever kind, with
    // defaults where it has no such field.
    BaseAsset asset{.AssetId = uniqueID,
                    .Kind = kind,
                    .Sprite = LoadSprite(),
                    .SkeletonDataAsset = LoadSkeleton(definition),
                    .StartingAnimation = definition.Get("animation", ""),
                    .Avatar = {GetGender()},
                    .Card = {EnumOr(definition["side"], CardSide::Front), definition.Get("shuffleProbability", 1.0)},
                    .Sticker = {.Order = definition.Get("order", 0),
                                .IsActive = definition.Get("isActive", true),
                                .IsDefaultAsset = definition.Get("isDefaultAsset", uniqueID == "Default"),
                                .IsOwned = definition.Get("isOwned", false)}};
    // An entry that names no animation starts with the first of its skeleton. If the skeleton has
    // none either, the name stays empty.
    if (asset.SkeletonDataAsset && asset.StartingAnimation.empty() && !asset.SkeletonDataAsset->animations.empty())
        asset.StartingAnimation = asset.SkeletonDataAsset->animations.front().name;
    if (definition.Has("material")) asset.SpineMaterial = {engine::Color::Parse(definition["material"].String())};
    if (definition.Has("gestures"))
        for (auto& [gesture, animation] : definition["gestures"].Members())
            asset.Hand.Gestures.push_back({EnumNamed<HandGesture>(gesture), animation.String()});
    return asset;
}

void DynamicAsset::GenerateARandomID(int length) { uniqueID = foundation::Utility::GenerateRandomString(length); }

// Keeps the picture's name, not the picture, so that LoadSprite can look it up later. The kind and
// the other fields stay as they were.
void DynamicAsset::SetValues(const engine::Sprite& sprite) {
    uniqueID = sprite.name;
    definition.Set("sprite", sprite.name);
}

}  // namespace assets
