/*
 * Turns hand skeletons into visuals and finds the animation for a gesture. The name comes from the
 * bundled asset or the catalogue, and failing that from a search through the skeleton's own
 * animations. Bundled and downloaded hands both pass through ToVisual, which sets the like
 * animation.
 */
#include "assets/kinds/hand_asset_service.h"

#include "assets/kinds/hands_config.h"
#include "assets/loaders/local_asset_loader.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

/// What a gesture's animation may be called when the catalogue doesn't say.
const std::map<HandGesture, std::vector<std::string>> kAliases{{HandGesture::Like, {"like"}},
                                                               {HandGesture::Dislike, {"dislike"}},
                                                               {HandGesture::Vote, {"ray", "vote", "hand"}},
                                                               {HandGesture::Challenge, {"challenge", "challange"}}};

BaseAsset BundledHand(const std::string& id) {
    return foundation::ServiceLocator::Find<LocalAssetLoader>().GetAssetOfType(AssetKind::Hand, id);
}

std::string FindByAlias(const engine::SkeletonData& skeleton, HandGesture gesture) {
    const auto animations = skeleton.Animations();
    // Aliases go in order of preference, whatever the order in the skeleton: for Vote, animations
    // "hand" and "Ray" give "Ray". Without a match the first animation is taken, and a skeleton
    // with none gives an empty name. A new gesture needs an entry in kAliases, as at() throws
    // without one.
    for (auto& alias : kAliases.at(gesture))
        for (auto& animation : animations)
            if (engine::Lower(animation) == alias) return animation;
    return animations.empty() ? "" : animations.front();
}

}  // namespace

HandAssetService::HandAssetService()
    : CosmeticService({.list = "hands", .label = "Hand", .cacheFolder = "HandCache", .logTag = "HandsConfig"}) {}

CosmeticVisual HandAssetService::BuiltIn(const std::string& id) const { return ToVisual(id, BundledHand(id)); }

CosmeticVisual HandAssetService::ToVisual(const std::string&, const BaseAsset& asset) const {
    if (!asset.SkeletonDataAsset) return {};
    CosmeticVisual hand = CosmeticVisual::Of(asset);
    // The lookup goes by the asset's own id, which Of has put into the visual, and not by the
    // parameter.
    hand.Animation = GetAnimationName(hand, HandGesture::Like);
    return hand;
}

CosmeticVisual HandAssetService::GetReadyOrDefault(const std::string& id) {
    if (auto hand = TryGetReady(id)) return hand;
    // Nobody awaits this task; a later call picks up the finished hand through TryGetReady.
    if (CanRetry(id)) Load(id).Forget();  // does nothing for a while after a failure
    return BuiltIn(DefaultId);
}

bool HandAssetService::Accepts(const engine::Json& item, const std::string& id) const {
    return HandsConfig::IsUsable(item, id);
}

bool HandAssetService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    if (!CosmeticService::ReadItem(item, id, to)) return false;
    catalogGestures_[id] = HandsConfig::ReadAnimations(id, item["content"]["animations"]);
    return true;
}

std::string HandAssetService::NamedAnimation(const std::string& id, HandGesture gesture) const {
    // A bundled hand answers alone, even with an empty name, because its art also wins over the
    // catalogue's.
    if (const BaseAsset bundled = BundledHand(id)) return bundled.Hand.GetAnimationName(gesture);
    if (!catalogGestures_.contains(id)) return "";
    // On a copy, operator[] can give an empty name for an unlisted gesture without changing the
    // member.
    Gestures gestures = catalogGestures_.at(id);
    return gestures[gesture];
}

std::string HandAssetService::GetAnimationName(const CosmeticVisual& hand, HandGesture gesture) const {
    if (!hand.IsSpine()) return "";
    if (const std::string named = NamedAnimation(hand.Id, gesture); !named.empty()) {
        if (hand.SkeletonDataAsset->Has(named)) return named;
        const std::string warning = "[HandSource] " + hand.Id + ": the catalog names animation \"" + named + "\" for " +
                                    engine::EnumName(gesture) + ", which the skeleton does not have";
        // ToVisual comes here again and again for the same hand, so the text is remembered to log
        // it once.
        if (warned_.insert(warning).second) foundation::LogWarning(warning);
    }
    return FindByAlias(*hand.SkeletonDataAsset, gesture);
}

}  // namespace assets
