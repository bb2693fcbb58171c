#include "account/user/user_model.h"

#include "account/auth/lenient_reader.h"

namespace account {

using engine::Json;

UserModel GenerateUserModel(const Json& player) {
    const LenientReader read{player};
    return {
        .id = read.Int("id"),
        .identification = UserIdentification{read.Text("mobile_number")},
        .profile = UserProfile{read.Text("zolvane_id"), read.Text("profile_name"),
                               ProfileThemeReader::ReadThemeNameFrom(player), read.Bool("visible_name_theme", true)},
        .cosmetic = UserCosmetic{read.In("avatar").Text("current"), read.Text("nameplate"), read.Text("frame")},
        .progression = UserProgression{read.Int("cup"), read.Int("xp")}};
}

std::string ProfileThemeReader::ReadThemeName(const Json& theme) {
    if (theme.IsString()) return theme.String();
    std::string name;
    if (theme.IsMap()) {
        for (auto member : {"profile_theme", "name", "slug"})
            if (name.empty()) name = ReadThemeName(theme[member]);
    } else if (theme.IsList()) {
        for (auto& item : theme.Items())
            if (name.empty()) name = ReadThemeName(item);
    }
    return name;
}

}  // namespace account
