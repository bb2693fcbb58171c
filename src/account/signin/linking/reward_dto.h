#pragma once
#include <string>

namespace account {

enum class RewardType { Coin, Gem };

/// What a player gets for linking an address or a number to the account.
struct RewardDto {
    account::RewardType RewardType = account::RewardType::Coin;
    int RewardCount = 0;

    /// The name of the currency, which is also that of its picture.
    std::string Currency() const { return RewardType == account::RewardType::Gem ? "gem" : "coin"; }
};

}  // namespace account
