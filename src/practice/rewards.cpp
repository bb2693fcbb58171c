#include "practice/features.h"
#include "practice/rewards/prizes.h"

namespace practice {

void Rewards(Server& on) {
    DailyRewards(on);
    LuckyWheel(on);
    GiftCodes(on);
    RewardPackages(on);
    Achievements(on);
}

}  // namespace practice
