#pragma once
#include "practice/server.h"

namespace practice {

/// One player's uses of the items of resources/practice/match_items.json in one match.
class MatchItemAccount {
public:
    struct Price {
        std::int64_t item = 0;
        std::string currency;
        std::int64_t amount = 0;
    };
    MatchItemAccount(Server& server, std::int64_t player, const std::string& match);

    /// The emote's coupon if the player holds one, else its first cost. Nothing when the emote is unknown, used up or
    /// too dear.
    std::optional<Price> PriceOfEmote(const std::string& name) const;
    /// Takes a price from PriceOfEmote. The client's report of this use is then free.
    void Charge(const Price& price);
    /// The client's report of a use. It pays for one that no game server has charged, or throws a Refusal.
    Json Report(std::int64_t itemId, std::int64_t currencyId);

private:
    std::int64_t Count(const std::string& what, std::int64_t item) const;
    void AddToCount(const std::string& what, std::int64_t item, int change);
    /// All ways to pay for the next use, the coupon first. Empty when the item is used up.
    std::vector<Json> CostsOf(const Json& item) const;

    Server& server_;
    std::int64_t player_;
    Json counts_;  // only the newest match's are kept
};

void MatchItems(Server& on);

}  // namespace practice
