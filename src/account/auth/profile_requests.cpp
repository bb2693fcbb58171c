#include "account/auth/profile_requests.h"

#include "account/auth/player_record.h"
#include "account/user/user_model.h"
#include "engine/kernel/strings.h"

namespace account {

void OtherUserProfileResponseData::AfterRead(const engine::Json& from) {
    const auto record = PlayerRecord::Read(from);
    structure = {.ID = record.NumericId,
                 .ZolvaneID = record.ZolvaneId,
                 .AvatarId = record.AvatarId,
                 .ProfileName = record.ProfileName,
                 .CupCount = record.Cup,
                 .CityWins = record.CityWins,
                 .VavuzWins = record.VavuzWins,
                 .IsSearchable = !engine::EqualsIgnoringCase(record.IsSearchable, "false"),
                 .ProfileTheme = ProfileThemeReader::ReadThemeNameFrom(from)};
}

}  // namespace account
