#pragma once
#include "net/cache/image_load_manager.h"

namespace assets {

/// Pictures by their address.
struct RemoteSpriteSource : net::PictureCache {
    virtual engine::Sprite TryGetReady(const std::string& url) = 0;  // without waiting, or an empty one
    bool Contains(const std::string& url) override { return bool(TryGetReady(url)); }
    /// Forgets that the picture has failed, so that the next load downloads at once.
    virtual void AllowRetry(const std::string& /*url*/) {}
};

}  // namespace assets
