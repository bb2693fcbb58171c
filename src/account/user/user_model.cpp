#include "account/user/user_model.h"

#include "account/user/user_data.h"
#include "ui/util/player_golden_name.h"

namespace account {

using engine::Json;

UserModel GenerateUserModel(const Json& player) {
    const auto data = player.IsMap() ? engine::FromJson<UserData>(player) : UserData();
    return {.id = data.Id,
            .identification = UserIdentification{data.MobileNumber},
            .profile = UserProfile{data.ZolvaneId, data.ProfileName,
                                   ProfileThemeReader::ReadThemeName(data.ProfileTheme), data.VisibleNameTheme},
            .cosmetic = UserCosmetic{data.Avatar.Current, data.Nameplate, data.Frame},
            .progression = UserProgression{data.Cup, data.Xp},
            .leadsClan = data.ClanRole == "owner"};
}

std::string ProfileThemeReader::ReadThemeName(const Json& profileTheme) {
    return ui::PlayerGoldenNameThemeReader::ReadThemeName(profileTheme);
}

}  // namespace account
