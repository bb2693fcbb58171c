#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace account {

struct XpCurrency {
    int Id = 0, Type = 0, Priority = 0;
    std::string Name;
    engine::Json Image;
    FIELDS(kSnakeCase, kLenient, Id, Type, Priority, Name, Image)
};

struct XpItem {
    XpCurrency Currency;
    int Amount = 0;
    std::string Name;
    FIELDS(kSnakeCase, kLenient, Currency, Amount, Name)
};

/// What reaching a level earns.
struct XpReward {
    int Id = 0, Type = 0, Priority = 0, Weight = 0;
    std::string Name, TypeDisplayValue, SupportType;
    bool IsClaimable = false, HasSupporter = false;
    engine::Json Image, ExpiredAt;
    std::vector<XpItem> Items;
    FIELDS(kSnakeCase, kLenient, Id, Type, Priority, Weight, Name, TypeDisplayValue, SupportType, IsClaimable,
           HasSupporter, Image, ExpiredAt, Items)
};

/// A level begins with so much experience ("maturity" to the server).
struct XpLevelData {
    int Index = 0, StartXp = 0, Id = 0;
    std::optional<XpReward> Reward = {};
    FIELDS(kSnakeCase, Index, (StartXp, "start_maturity"), kLenient, Id, Reward)
};

struct XpLevel : XpLevelData {
    std::optional<XpLevelData> NextLevel;
    DERIVED_FIELDS(XpLevelData, kSnakeCase, kLenient, NextLevel)
};

/// The experience in a player's object.
struct PlayerXpData {
    int CurrentXp = 0;
    std::optional<XpLevel> Level = {};
    FIELDS(kLenient, (CurrentXp, "maturity"), (Level, "maturity_level"))
};

/// The table of levels, and how far the signed-in player is.
class XpSystemManager final : public engine::Object, public foundation::Service {
public:
    XpSystemManager();

    /// Fetches the table, and marks "xp" ready in the FeatureInitBufferService. False: the server gave none.
    engine::Task<foundation::LoadOutcome> GetXpLevelDataFromServer();
    void SetXpLevelData(std::vector<XpLevelData> levels) { levels_ = std::move(levels); }
    const XpLevelData* GetXpLevelData(int level) const;  // null when there is none
    /// The level of so much experience; 0 below the first one.
    int FetchCurrentLevel(int xp) const;

    std::optional<PlayerXpData> thisPlayersXp;  // unknown until the player is signed in

private:
    std::vector<XpLevelData> levels_;  // in rising order
};

}  // namespace account
