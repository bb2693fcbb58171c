#include "account/user/user_model.h"

#include "account/auth/player_record.h"

namespace account {

using engine::Json;

UserModel GenerateUserModel(const Json& player) {
    const auto record = PlayerRecord::Read(player);
    return {.id = record.NumericId,
            .identification = UserIdentification{record.MobileNumber},
            .profile = UserProfile{record.ZolvaneId, record.ProfileName, ProfileThemeReader::ReadThemeNameFrom(player),
                                   record.VisibleNameTheme},
            .cosmetic = UserCosmetic{record.AvatarId, record.Nameplate, record.Frame},
            .progression = UserProgression{record.Cup, record.Xp}};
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
