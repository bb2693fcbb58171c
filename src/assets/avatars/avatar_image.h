#pragma once
#include "engine/view/graphics.h"

/// The portraits that players choose from and are seen by.
namespace assets {

enum class Gender { Man, Woman };
Gender GetGender(const std::string& avatarId);

struct AvatarImage {
    /// Shows a player's portrait; one that the build doesn't have shows as the first.
    static void SetAvatarIcon(engine::Image& image, const std::string& avatarId);
};

}  // namespace assets
