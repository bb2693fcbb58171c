#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace account {

/// A level begins with so much experience ("maturity" to the server).
struct XpLevelData {
    int Index = 0, StartXp = 0;
    FIELDS(kSnakeCase, Index, (StartXp, "start_maturity"))
};

/// The table of levels, and how far the signed-in player is.
class XpSystemManager final : public engine::Object, public foundation::Service {
public:
    XpSystemManager();

    /// Fetches the table, and marks "xp" ready in the FeatureInitBufferService. False: the server gave none.
    engine::Task<bool> GetXpLevelDataFromServer();
    void SetXpLevelData(std::vector<XpLevelData> levels) { levels_ = std::move(levels); }
    const XpLevelData* GetXpLevelData(int level) const;  // null when there is none
    /// The level of so much experience; 0 below the first one.
    int FetchCurrentLevel(int xp) const;

    std::optional<int> thisPlayersXp;  // unknown until the player is signed in

private:
    std::vector<XpLevelData> levels_;  // in rising order
};

}  // namespace account
