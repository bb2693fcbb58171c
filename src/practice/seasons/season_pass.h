#pragma once
#include "practice/call.h"

namespace practice {

/// One player's place in the season that runs now.
struct SeasonStatus {
    std::int64_t score = 0;
    int plan = 0;  // 0 free, 1 silver, 2 gold
    Json claimed = Json::Array();

    static SeasonStatus Of(Server& server, std::int64_t player);
    void Save(Server& server, std::int64_t player) const;
    Json Document() const { return {{"score", score}, {"subscription_type", plan}, {"claimed_rewards", claimed}}; }
};

bool IsSeasonRunning(const Server& server);

/// Seasons of resources/practice/season.json follow each other without a gap. The first one is some days old when
/// it is first asked for.
void SeasonPass(Server& on);

}  // namespace practice
