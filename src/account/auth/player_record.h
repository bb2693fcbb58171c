#pragma once
#include "engine/kernel/record.h"

namespace account {

/// The server's object for a player. It is read leniently: one odd value must not keep the player out.
struct PlayerRecord {
    std::string Id, Uuid, Username, MobileNumber, Email, ZolvaneId, AppId, ProfileName;
    std::string AvatarId, Nameplate, Frame, Mode, DateJoined, IsSearchable, CohortName = "NaN";
    int NumericId = 0, SessionNumber = -1, CreatedTime = 0, AgeRange = 0, AdsCount = 0;
    int Cup = 0, Xp = 0, VavuzWins = 0, VavuzLoses = 0, CityWins = 0, CityLoses = 0;
    bool LiveLogging = false, VisibleNameTheme = true;
    FIELDS(kSnakeCase, kLenient, Id, Uuid, Username, MobileNumber, Email, ZolvaneId, AppId, ProfileName,
           (AvatarId, "avatar.current"), Nameplate, Frame, Mode, DateJoined, IsSearchable, (CohortName, "cohort.name"),
           (NumericId, "id"), SessionNumber, CreatedTime, AgeRange, AdsCount, Cup, Xp, VavuzWins, VavuzLoses, CityWins,
           CityLoses, LiveLogging, VisibleNameTheme)

    /// An empty record for anything but an object.
    static PlayerRecord Read(const engine::Json& player) {
        return player.IsMap() ? engine::FromJson<PlayerRecord>(player) : PlayerRecord();
    }
};

}  // namespace account
