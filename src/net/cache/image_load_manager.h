#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace net {

/// Pictures by their address:
///
///     engine::Sprite banner = co_await images.TryDownloadImageFromURL(offer.image);   // empty when it can't be had
///     images.SetImage(offer.image, {this, &OfferView::ShowBanner}, {this, &OfferView::HideBanner});
class ImageLoadManager final : public engine::Object, public foundation::Service {
public:
    using Texture = std::shared_ptr<const engine::Texture>;
    /// Loads the picture behind an address, or an empty one. While it is empty they are just downloaded; whoever keeps
    /// pictures on the device puts a better way here.
    static std::function<engine::Task<engine::Sprite>(std::string url)> source;

    engine::Task<engine::Sprite> TryDownloadImageFromURL(std::string imageUrl);
    void SetImage(const std::string& imageUrl, engine::Callback<void(Texture)> doneCallback,
                  engine::Callback<void()> onFail = {}) {
        Load(imageUrl, std::move(doneCallback), std::move(onFail)).Forget();
    }
    /// Whether the picture lies on the device, so that it can be shown at once.
    static bool IsTextureInCachedFromUrl(const std::string& url);
    static std::string GetHashNameFromUrl(const std::string& url);

private:
    engine::Task<> Load(std::string url, engine::Callback<void(Texture)> done, engine::Callback<void()> fail);
};

}  // namespace net
