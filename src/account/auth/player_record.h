#pragma once
#include "engine/kernel/record.h"

namespace account {

/// What the sign-in keeps of the server's object for a player; the user model has its own reader, UserData. It is read
/// leniently: one odd value must not keep the player out.
struct PlayerRecord {
    std::string Id, Uuid, Username, MobileNumber, Email, ZolvaneId, AppId, ProfileName;
    std::string AvatarId, Mode, DateJoined, IsSearchable, CohortName = "NaN";
    int NumericId = 0, SessionNumber = -1, CreatedTime = 0, AgeRange = 0, AdsCount = 0;
    int Cup = 0, VavuzWins = 0, VavuzLoses = 0, CityWins = 0, CityLoses = 0;
    bool LiveLogging = false;
    FIELDS(kSnakeCase, kLenient, Id, Uuid, Username, MobileNumber, Email, ZolvaneId, AppId, ProfileName,
           (AvatarId, "avatar.current"), Mode, DateJoined, IsSearchable, (CohortName, "cohort.name"), (NumericId, "id"),
           SessionNumber, CreatedTime, AgeRange, AdsCount, Cup, VavuzWins, VavuzLoses, CityWins, CityLoses, LiveLogging)

    /// An empty record for anything but an object.
    static PlayerRecord Read(const engine::Json& player) {
        return player.IsMap() ? engine::FromJson<PlayerRecord>(player) : PlayerRecord();
    }
};

}  // namespace account
