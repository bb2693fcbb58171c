#include "assets/kinds/hand_asset_service.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

/// What animations are called when the catalogue doesn't say.
const std::map<HandGesture, std::vector<std::string>> kAliases{{HandGesture::Like, {"like"}},
                                                               {HandGesture::Dislike, {"dislike"}},
                                                               {HandGesture::Vote, {"ray", "vote", "hand"}},
                                                               {HandGesture::Challenge, {"challenge", "challange"}}};

}  // namespace

CosmeticVisual HandAssetService::BuiltIn(const std::string& id) const {
    if (id != DefaultId) return {};
    return {.Id = id, .SkeletonDataAsset = engine::SkeletonData::Named("hand"), .Animation = "like"};
}

CosmeticVisual HandAssetService::GetReadyOrDefault(const std::string& id) {
    if (auto hand = TryGetReady(id); hand.IsSpine()) return hand;
    if (CanRetry(id)) Load(id).Forget();  // does nothing for a while after a failure
    return BuiltIn(DefaultId);
}

bool HandAssetService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    if (!CosmeticService::ReadItem(item, id, to)) return false;
    if (to[id].Kind == OnlineContentKind::Picture) {
        foundation::LogWarning("[Cosmetics] " + id + ": a hand must be a Spine zip, not a picture; skipped");
        to.erase(id);
        return false;
    }
    const engine::Json& names = item["content"]["animations"];
    for (auto gesture : engine::EnumAll<HandGesture>())
        for (std::size_t i = 0; names.IsMap() && i < names.Size(); ++i)
            if (auto& [key, name] = names.Members()[i]; engine::Lower(key) == engine::Lower(engine::EnumName(gesture)))
                animations_[{id, gesture}] = CosmeticCatalogJson::Clean(name);
    return true;
}

std::string HandAssetService::GetAnimationName(const CosmeticVisual& hand, HandGesture gesture) const {
    if (!hand.IsSpine()) return "";
    if (auto named = animations_.find({hand.Id, gesture});
        named != animations_.end() && hand.SkeletonDataAsset->Has(named->second))
        return named->second;
    const auto all = hand.SkeletonDataAsset->Animations();
    for (auto& alias : kAliases.at(gesture))
        for (auto& name : all)
            if (engine::Lower(name) == alias) return name;
    return all.empty() ? "" : all.front();
}

}  // namespace assets
