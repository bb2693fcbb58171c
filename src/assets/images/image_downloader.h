#pragma once
#include "assets/images/remote_image.h"

namespace assets {

/// Loads a picture for a caller that has no image to put it into.
struct ImageDownloader {
    using Error = engine::Callback<void(std::string)>;
    /// An empty sprite after a failure; `onError` gets the reason.
    static engine::Task<engine::Sprite> Load(std::string url, Error onError = {});
};

}  // namespace assets
