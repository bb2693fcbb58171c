#pragma once
#include <string>

namespace account {

enum class RewardType { Coin, Gem };
/// What a player gets for linking an address or a number to the account.
struct RewardDto {
    account::RewardType RewardType = account::RewardType::Coin;
    int RewardCount = 0;
};
inline std::string PictureOf(const RewardDto& reward) { return reward.RewardType == RewardType::Gem ? "gem" : "coin"; }

}  // namespace account
