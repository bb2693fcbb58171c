/*
 * Fetches the server's pictures for cards, shapes them like a default sprite and keeps them by
 * address. GetAsset answers from the cache or by a download; when that fails, it hands out the
 * default sprite together with a task from TryAgain, which calls GetAsset after each pause until
 * the picture comes.
 */
#include "shop/package/views/asset_containers.h"

#include "assets/images/image_downloader.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"

using namespace engine;

namespace shop {
namespace {

Vec2 PixelsOf(const Texture& texture) { return {double(texture.Width()), double(texture.Height())}; }

/// The whole of `texture`, with the borders and the scale of `model`, and its pivot at the same pixel.
Sprite CreateSpriteWithNineSliced(const Sprite& model, std::shared_ptr<const Texture> texture) {
    // The pivot is a fraction, so it is converted by way of pixels. A pivot of 0.5 on a model 100
    // pixels wide is pixel 50, which on a texture 200 wide becomes 0.25.
    const Vec2 pivotPixel = model.pivot * model.Size() * model.pixelsPerUnit;
    const Vec2 size = PixelsOf(*texture);
    Sprite sprite = model;
    // An empty name marks a downloaded picture; SoldOutBannerVornView::SetBannerImage relies on
    // it.
    sprite.name.clear();
    sprite.texture = std::move(texture);
    sprite.part = {};
    sprite.pivot = {pivotPixel.x / size.x, pivotPixel.y / size.y};
    return sprite;
}

}  // namespace

Task<ImageAsset> RemoteSpriteAssetContainer::GetAsset(std::optional<std::string> imageUrl) {
    if (!imageUrl) co_return ImageAsset{.Icon = defaultSprite_};
    if (auto cached = cachedSprites_.find(*imageUrl); cached != cachedSprites_.end()) co_return cached->second;

    const Sprite picture =
        co_await assets::ImageDownloader::Load(*imageUrl, [](std::string error) { foundation::LogWarning(error); });
    if (!picture && imageUrl->empty()) co_return ImageAsset{.Icon = defaultSprite_};
    if (!picture) {
        // One retry loop serves all who ask for the same address. The entry stays while TryAgain
        // calls back into GetAsset, so a repeated failure starts no second loop.
        if (!awaited_.contains(*imageUrl)) awaited_.emplace(*imageUrl, TryAgain(*imageUrl));
        co_return ImageAsset{*imageUrl, defaultSprite_, awaited_.at(*imageUrl)};
    }
    const ImageAsset asset{*imageUrl, CreateSpriteWithNineSliced(defaultSprite_, picture.texture)};
    cachedSprites_[*imageUrl] = asset;
    co_return asset;
}

Task<ImageAsset> RemoteSpriteAssetContainer::TryAgain(std::string imageUrl) {
    constexpr double kLongestPause = 5 * 60;
    for (foundation::RetryPause pause(kLongestPause);;) {
        co_await pause.Next();
        const ImageAsset asset = co_await GetAsset(imageUrl);
        if (asset.Awaited) continue;
        awaited_.erase(imageUrl);
        co_return asset;
    }
}

}  // namespace shop
