/*
 * Shortens a few of a match's timings by one factor, and works out a player's rewards from side,
 * survival and role.
 */
#include "practice/match/rules.h"

namespace practice {

MatchRules Hurried(MatchRules rules) {
    // With the defaults, a night_least of 8 becomes 4. Hurrying the result again would divide
    // again.
    for (double* seconds : {&rules.night_least, &rules.cooldown, &rules.pointing, &rules.chaos})
        *seconds /= rules.hurry;
    return rules;
}

match::MatchRewards RewardFor(RoleType role, WinnerSide winner, bool lives) {
    bool won = SideOf(role) == winner;
    match::MatchRewards rewards{.coin = won ? 60 : 15,
                                .cups = won ? 25 : -8,
                                .xpLevel = won ? 50 : 20,
                                .seasonPassToken = won ? 10 : 4,
                                .coEfficient = 1,
                                .star = won ? 1 : 0};
    // Won or lost: a surviving loser gets 15 + 10 = 25 coins.
    if (lives) {
        rewards.coin += 10;
        rewards.xpLevel += 10;
    }
    if (won && IsVavuz(role)) rewards.cups += 5;  // three against seven
    return rewards;
}

}  // namespace practice
