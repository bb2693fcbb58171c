#pragma once
#include "assets/images/image_downloader.h"
#include "engine/view/graphics.h"

namespace growth {

/// Replaces the image's picture once the download has succeeded, and says whether it did. Until then, and after a
/// failure, the image keeps its own.
inline engine::Task<bool> DownloadInto(engine::Image& image, std::string url,
                                       assets::ImageDownloader::Error onError = {}) {
    if (url.empty()) co_return false;
    const engine::Sprite picture = co_await assets::ImageDownloader::Load(url, onError);
    if (picture) image.sprite = picture;
    co_return bool(picture);
}

}  // namespace growth
