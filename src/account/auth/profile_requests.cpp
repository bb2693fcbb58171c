#include "account/auth/profile_requests.h"

#include "account/auth/lenient_reader.h"
#include "account/user/user_model.h"

namespace account {

void FromJsonValue(const engine::Json& from, OtherUserProfileResponseData& to) {
    if (!from.IsMap()) throw engine::JsonError("this is no player");
    const LenientReader read{from};
    to.structure = {.ID = read.Int("id"),
                    .ZolvaneID = read.Text("zolvane_id"),
                    .AvatarId = read.In("avatar").Text("current"),
                    .ProfileName = read.Text("profile_name"),
                    .CupCount = read.Int("cup"),
                    .CityWins = read.Int("city_wins"),
                    .VavuzWins = read.Int("vavuz_wins"),
                    .IsSearchable = true,
                    .ProfileTheme = ProfileThemeReader::ReadThemeNameFrom(from)};
}

}  // namespace account
