#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace account {

struct ProfileAvatar {
    std::string Current;
    FIELDS(kSnakeCase, Current)
};

struct ProfileMaturityLevel {
    std::optional<int> Id, Index, StartMaturity, NextLevelStartMaturity;
    FIELDS(kSnakeCase, Id, Index, StartMaturity, NextLevelStartMaturity)
};

struct ProfileClan {
    std::string Tag, Role;
    std::optional<int> Id;
    FIELDS(kSnakeCase, Tag, Id, Role)
};

/// The public profile of any player.
struct ProfileResponse {
    int Id = 0, Xp = 0, Cup = 0;
    std::string ZolvaneId, GameAppId, ProfileName, ProfileTheme;
    ProfileAvatar Avatar;
    int CityWins = 0, CityLoses = 0, VavuzWins = 0, VavuzLoses = 0, ZodiacWins = 0, ZodiacLoses = 0;
    ProfileMaturityLevel MaturityLevel;
    ProfileClan Clan;
    std::optional<int> SeasonPassSubscriptionType;
    FIELDS(kSnakeCase, kLenient, Id, ZolvaneId, (GameAppId, "app_id"), Avatar, ProfileName, Xp, Cup, CityWins,
           CityLoses, VavuzWins, VavuzLoses, ZodiacWins, ZodiacLoses, MaturityLevel, Clan, SeasonPassSubscriptionType)
    void AfterRead(const engine::Json& from);
};
using ProfileTask = engine::Task<std::optional<ProfileResponse>>;  // nothing when the request fails

struct PlayerProfileGetterRequestService : foundation::Service {
    virtual ProfileTask SendRequest(std::string profileId) = 0;
};

/// What the server says of an ID that somebody has typed.
struct ProfileLookup {
    std::optional<ProfileResponse> Profile;
    bool WasAnswered = false;  // without an answer the ID may be right
};

/// Looks a player up by the ID that players give each other, such as "ZUV-00101".
struct PlayerProfileGetterWithOrganizationIdRequestService : foundation::Service {
    virtual engine::Task<ProfileLookup> SendRequest(std::string organizationId) = 0;
};

struct PlayerProfileGetterRequesterImplementation final : engine::Object, PlayerProfileGetterRequestService {
    ProfileTask SendRequest(std::string profileId) override;
};

struct PlayerProfileGetterWithOrganizationIdRequesterImplementation final
    : engine::Object,
      PlayerProfileGetterWithOrganizationIdRequestService {
    engine::Task<ProfileLookup> SendRequest(std::string organizationId) override;
};

}  // namespace account
