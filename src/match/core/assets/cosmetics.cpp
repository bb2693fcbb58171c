/*
 * Turns the cosmetic items players own into things that can be drawn: downloaded pictures, graves
 * and animated hands. Pictures are loaded by address, and chairs and graves have a built-in
 * replacement for when that yields nothing. The resolvers find a player's item in the game model
 * first, and the binder puts a hand's skeleton on a graphic and tells the caller which animation
 * name to use.
 */
#include "match/core/assets/cosmetics.h"

#include "assets/images/remote_image.h"
#include "assets/kinds/hand_view_model.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/kernel/strings.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"

using assets::RemoteImage;
using engine::Sprite;
using engine::Task;

namespace match {

/// A downloaded picture that stretches like the default it replaces.
static Sprite CreateSpriteWithNineSliced(const Sprite& usual, Sprite picture) {
    // Only the borders and the scale are taken over; the image stays the downloaded one. The
    // picture is a copy, so the loaded original keeps its own borders.
    picture.left = usual.left;
    picture.bottom = usual.bottom;
    picture.right = usual.right;
    picture.top = usual.top;
    picture.pixelsPerUnit = usual.pixelsPerUnit;
    return picture;
}

Task<Sprite> Cosmetics::Chair(std::string url) {
    const Sprite usual = Sprite::Named("chair_default");
    const Sprite picture = co_await RemoteImage::Load(url);
    co_return picture ? CreateSpriteWithNineSliced(usual, picture) : usual;
}
Task<Sprite> Cosmetics::Speaker(std::string url) { return RemoteImage::Load(url); }
Task<Sprite> Cosmetics::AvatarFrame(std::string url) { return RemoteImage::Load(url); }
Task<Sprite> Cosmetics::TableItem(std::string url) {
    // In a foreign language the address is replaced by an empty one, so the player's item isn't
    // requested.
    return RemoteImage::Load(LocaleProvider::IsForeignLanguage() ? "" : url);
}
Task<Sprite> Cosmetics::Sponsor(std::string url) { return RemoteImage::Load(url); }

Sprite Cosmetics::ShopItem(const std::string& name) {
    return assets::GetLoader("local").GetAssetOfType(assets::AssetKind::ShopItem, engine::Lower(name)).Sprite;
}

Task<assets::CosmeticVisual> Cosmetics::Grave(std::string identifier) {
    // The identifier is tried as an address first, then as a key of the table, and last comes
    // "headstone". The result keeps the given identifier even when it shows the headstone.
    if (auto sprite = co_await RemoteImage::Load(identifier))
        co_return assets::CosmeticVisual{.Id = identifier, .Sprite = sprite};
    const engine::Json& graves = AssetTable::Group("GraveItem");
    const engine::Json& grave = graves[graves.Has(identifier) ? identifier : "headstone"];
    co_return assets::CosmeticVisual{identifier, SpriteIn(grave, "sprite"), SkeletonIn(grave),
                                     grave.Get("animation", "")};
}

/// Empty for who has no seat.
static std::string ItemUrlOf(const GameModel& gameModel, int playerLogicalId, CosmeticItemsType kind) {
    const auto player = gameModel.Players.find(playerLogicalId);
    return player == gameModel.Players.end() ? "" : player->second.ItemUrl(kind);
}

std::string HandItemResolver::GetHandUrl(const GameModel& gameModel, int playerLogicalId) {
    return ItemUrlOf(gameModel, playerLogicalId, CosmeticItemsType::HandItem);
}

Task<assets::CosmeticVisual> PlayerEliminationAssetResolver::Resolve(const GameModel& gameModel, int playerLogicalId) {
    return Cosmetics::Grave(ItemUrlOf(gameModel, playerLogicalId, CosmeticItemsType::GraveItem));
}

static assets::HandViewModel GetModel(const std::string& handId, assets::HandGesture gesture) {
    auto& hands = foundation::ServiceLocator::Find<assets::HandAssetService>();
    const auto hand = hands.GetReadyOrDefault(handId);
    return {.gesture = gesture,
            .sprite = hand.Sprite,
            .skeleton = hand.SkeletonDataAsset,
            .animationName = hands.GetAnimationName(hand, gesture),
            .spineMaterial = hand.Material};
}

std::string HandSkeletonBinder::Apply(engine::SkeletonGraphic& graphic, const std::string& handId,
                                      assets::HandGesture gesture) {
    const assets::HandViewModel hand = GetModel(handId, gesture);
    // The data and material are set only when the skeleton differs, so another gesture of the same
    // hand doesn't set up the graphic again. The caller gets the name to play in either case.
    if (graphic.Data() != hand.skeleton) {
        graphic.SetData(hand.skeleton, hand.animationName);
        graphic.material = hand.spineMaterial;
    }
    // Searched after SetData, so that the new skeleton's names count. A request for "idle" returns
    // "Idle" if the skeleton spells it so; without a match the requested name is returned as it
    // is.
    const std::string spelled = FindAnimation(graphic, hand.animationName);
    return spelled.empty() ? hand.animationName : spelled;
}

std::string HandSkeletonBinder::FindAnimation(const engine::SkeletonGraphic& graphic, const std::string& name) {
    if (!graphic.Data()) return "";
    for (auto& animation : graphic.Data()->animations)
        if (engine::EqualsIgnoringCase(animation.name, name)) return animation.name;
    return "";
}

}  // namespace match
