#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// Pictures by their address.
struct RemoteSpriteSource : foundation::Service {
    virtual engine::Sprite TryGetReady(const std::string& url) = 0;         // without waiting, or an empty one
    virtual engine::Task<engine::Sprite> Load(const std::string& url) = 0;  // an empty one when it can't be had
};

}  // namespace assets
