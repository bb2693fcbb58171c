#include "assets/avatars/avatar_image.h"

#include "engine/kernel/resources.h"

namespace assets {

Gender GetGender(const std::string& avatarId) {
    for (auto woman : {"2", "4", "6", "8", "10", "12", "13", "15", "17", "19", "21", "23"}) if (avatarId == woman) return Gender::Woman;
    return Gender::Man;
}

void AvatarImage::SetAvatarIcon(engine::Image& image, const std::string& avatarId) {
    const bool isNumber = !avatarId.empty() && avatarId.find_first_not_of("0123456789") == avatarId.npos;
    const bool known = isNumber && !engine::Resources::Find("art/avatar_" + avatarId + ".png").empty();
    image.sprite = engine::Sprite::Named("avatar_" + (known ? avatarId : "1"));
}

}  // namespace assets
