#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace net {

/// The device's cache of pictures, which a higher layer registers. Without one, pictures are downloaded each time.
struct PictureCache : foundation::Service {
    /// From the cache, else by download; an empty sprite when that fails.
    virtual engine::Task<engine::Sprite> Load(const std::string& url) = 0;
    virtual bool Contains(const std::string& url) = 0;
};

/// Pictures by their URL:
///
///     engine::Sprite banner = co_await images.TryDownloadImageFromURL(offer.image);   // empty after a failure
///     images.SetImage(offer.image, {this, &OfferView::ShowBanner}, {this, &OfferView::HideBanner});
class ImageLoadManager final : public engine::Object, public foundation::Service {
public:
    using Texture = std::shared_ptr<const engine::Texture>;

    engine::Task<engine::Sprite> TryDownloadImageFromURL(std::string imageUrl);
    void SetImage(const std::string& imageUrl, engine::Callback<void(Texture)> doneCallback,
                  engine::Callback<void()> onFail = {}) {
        Load(imageUrl, std::move(doneCallback), std::move(onFail)).Forget();
    }
    /// Whether the picture is cached, so that it can be shown without the network.
    static bool IsTextureInCachedFromUrl(const std::string& url);
    static std::string GetHashNameFromUrl(const std::string& url);

private:
    engine::Task<> Load(std::string url, engine::Callback<void(Texture)> done, engine::Callback<void()> fail);
};

}  // namespace net
