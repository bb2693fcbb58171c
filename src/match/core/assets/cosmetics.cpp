#include "match/core/assets/cosmetics.h"

#include "assets/images/remote_image.h"
#include "match/core/assets/asset_table.h"
#include "match/core/texts/locale_provider.h"

using assets::RemoteImage;
using engine::Sprite;
using engine::Task;

namespace match {

Task<Sprite> Cosmetics::Chair(std::string url) {
    return RemoteImage::LoadOr(std::move(url), Sprite::Named("chair_default"));
}
Task<Sprite> Cosmetics::Speaker(std::string url) { return RemoteImage::Load(url); }
Task<Sprite> Cosmetics::AvatarFrame(std::string url) { return RemoteImage::Load(url); }
Task<Sprite> Cosmetics::TableItem(std::string url) {
    return RemoteImage::Load(LocaleProvider::IsForeignLanguage() ? "" : url);
}

Task<assets::CosmeticVisual> Cosmetics::Grave(std::string identifier) {
    auto load = RemoteImage::Load(identifier);
    if (auto sprite = co_await load) co_return assets::CosmeticVisual{.Id = identifier, .Sprite = sprite};
    const engine::Json& graves = AssetTable::Group("GraveItem");
    const engine::Json& grave = graves[graves.Has(identifier) ? identifier : "headstone"];
    co_return assets::CosmeticVisual{identifier, SpriteIn(grave, "sprite"), SkeletonIn(grave),
                                     grave.Get("animation", "")};
}

std::string HandSkeletonBinder::Apply(engine::SkeletonGraphic& graphic, const std::string& handId,
                                      assets::HandGesture gesture) {
    auto& hands = foundation::ServiceLocator::Find<assets::HandAssetService>();
    const auto hand = hands.GetReadyOrDefault(handId);
    const std::string animation = hands.GetAnimationName(hand, gesture);
    if (graphic.Data() != hand.SkeletonDataAsset) graphic.SetData(hand.SkeletonDataAsset, animation);
    return animation;
}

}  // namespace match
