#pragma once
#include "assets/download/online_asset_entry.h"
#include "assets/kinds/base_asset.h"

namespace assets {

/// Reads the hands of the configuration entry "hands". What is wrong with one is logged under its id.
struct HandsConfig {
    /// A hand has to be a skeleton; one that is a picture is skipped.
    static bool IsUsable(const engine::Json& item, const std::string& id);
    /// The animations that the server names, by gesture. The others are found by their names in the skeleton.
    static std::map<HandGesture, std::string> ReadAnimations(const std::string& id, const engine::Json& animations);
};

}  // namespace assets
