#pragma once
#include "assets/images/image_binding.h"

namespace assets {

/// Pictures by their URL, in images and raw images. A spinner shows until the picture is there. One that has failed is
/// loaded again by itself, which the callback for a failure doesn't hear.
///
///     RemoteImage::SetRemoteImage(*banner, offer.image);
///     RemoteImage::SetRemoteImage(*banner, offer.image, {}, {this, &Offer::Close});  // with a callback for a failure
///     engine::Sprite icon = co_await RemoteImage::Load(reward.icon);                 // empty after a failure
struct RemoteImage {
    using Applied = ImageBinding::Applied;
    using Failed = engine::Callback<void()>;

    static void SetRemoteImage(engine::Graphic& image, const std::string& url, Applied onApplied = {},
                               Failed onFailed = {});
    /// The same for a picture that the caller is loading already.
    static void SetSpriteWhenLoaded(engine::Graphic& image, engine::Task<engine::Sprite> sprite, Applied onApplied = {},
                                    Failed onFailed = {});
    /// The image keeps its own picture until then, and after a failure.
    static void ReplaceWhenLoaded(engine::Graphic& image, engine::Task<engine::Sprite> sprite);
    static void ReplaceWhenLoaded(engine::Graphic& image, const std::string& url);
    /// The picture that is coming if there is one, otherwise `sprite`.
    static void SetSprite(engine::Graphic& image, const engine::Sprite& sprite,
                          std::optional<engine::Task<engine::Sprite>> coming, Applied onApplied = {});
    /// Puts a picture there at once; a load under way is dropped.
    static void SetSpriteNow(engine::Graphic& image, const engine::Sprite& sprite);
    static void CancelRemoteImage(engine::Graphic& image);
    static void FadeIn(engine::Graphic& image) { ImageBinding::For(image).FadeIn(); }

    static engine::Sprite TryGetReady(const std::string& url);
    static engine::Task<engine::Sprite> Load(std::string url);  // never throws
    static engine::Task<engine::Sprite> LoadOr(std::string url, engine::Sprite fallback);
    static void Prefetch(const std::string& url) { Load(url).Forget(); }
};

}  // namespace assets
