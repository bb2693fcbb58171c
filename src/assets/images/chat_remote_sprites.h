#pragma once
#include "assets/images/remote_image.h"
#include "assets/images/remote_image_loader.h"
#include "net/cache/image_load_manager.h"

namespace assets {

/// The pictures of the chats by their URL. The remote image lane keeps them for the run, so scrolling back downloads
/// nothing twice.
struct ChatRemoteSprites {
    static engine::Sprite TryGetReady(const std::string& url) { return RemoteImage::TryGetReady(url); }
    /// An empty sprite after a failure, which is logged and not remembered: the next load tries again.
    static engine::Task<engine::Sprite> Load(const std::string& url) {
        foundation::ServiceLocator::Find<RemoteImageLoader>().AllowRetry(url);
        return foundation::ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(url);
    }
};

}  // namespace assets
