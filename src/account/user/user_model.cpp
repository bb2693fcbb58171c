#include "account/user/user_model.h"

#include "account/user/user_data.h"

namespace account {

using engine::Json;

UserModel GenerateUserModel(const Json& player) {
    const auto data = player.IsMap() ? engine::FromJson<UserData>(player) : UserData();
    return {.id = data.Id,
            .identification = UserIdentification{data.MobileNumber},
            .profile = UserProfile{data.ZolvaneId, data.ProfileName,
                                   ProfileThemeReader::ReadThemeName(data.ProfileTheme), data.VisibleNameTheme},
            .cosmetic = UserCosmetic{data.Avatar.Current, data.Nameplate, data.Frame},
            .progression = UserProgression{data.Cup, data.Xp}};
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
