/*
 * Awaits RemoteImage::Load and turns an empty result into an error text, still returning the empty
 * sprite.
 */
#include "assets/images/image_downloader.h"

namespace assets {

engine::Task<engine::Sprite> ImageDownloader::Load(std::string url, Error onError) {
    auto sprite = co_await RemoteImage::Load(url);
    if (!sprite) onError(url.empty() ? "URL is null or empty." : "Could not load " + url);
    co_return sprite;
}

}  // namespace assets
