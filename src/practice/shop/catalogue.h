#pragma once
#include <optional>

#include "practice/call.h"

namespace practice {

/// The "type" of a package.
enum class PackageType {
    Shop,  // coins and gems
    Avatar,
    Sticker,
    SpecialOffer,
    LimitedAsset,
    StarterPack,
    AdvancedOffer,  // a limited offer
    SeasonPass,
    Token,
    InGame,
    Decorative,
    TableItem
};

/// The turn of a limited offer that runs now, or the last or first one. Times are Unix seconds.
struct OfferTurn {
    std::int64_t number = 0;  // from 0, without end
    std::int64_t start = 0, end = 0;
    std::optional<std::int64_t> nextStart;
};

/// One entry of "packages" in resources/practice/shop.json.
struct Package {
    int id = 0;
    PackageType type = PackageType::Shop;
    std::string name, sku;
    std::string currency;    // of the price: "coin", "gem" or "toman"
    std::int64_t price = 0;  // what the buyer pays
    bool giftable = false;
    Json entry;  // as it stands in the file, for keys of a feature's own

    bool CostsMoney() const { return currency == "toman"; }
};

/// For files that list packages in the same form.
Package ReadPackage(const Json& entry);

/// What the shop sells. The schedules of offers and of the rotation count from the first request to the shop.
class Catalogue {
public:
    /// As it is now, or as it was at some time in Unix seconds.
    explicit Catalogue(Server& server, std::optional<std::int64_t> time = std::nullopt)
        : server_(server), time_(time) {}

    std::vector<Package> All() const;
    std::vector<Package> OfType(PackageType type) const;
    std::optional<Package> Find(std::int64_t id) const;

    /// The package as clients read it. Its "items" are what `Players::Reward` takes.
    Json Document(const Package& package) const;

    /// Today's share of the avatars, stickers, tokens, chairs and table items.
    std::vector<Package> Rotation() const;
    std::int64_t NextRotation() const;  // Unix seconds

    // For packages with an "offer"
    OfferTurn TurnOf(const Package& package) const;
    std::optional<std::int64_t> Stock(const Package& package) const;         // left in this turn, for all players
    std::int64_t Bought(const Package& package, std::int64_t player) const;  // in this turn; without an offer: ever
    bool HasBoughtTheirShare(const Package& package, std::int64_t player) const;

    /// Throws the Refusal "coming_soon", "expired", "out_of_stock" or "player_usage_limit".
    void RequireOnSale(const Package& package, std::int64_t player) const;
    /// Counts a sale against the stock and the player's limit.
    void CountSale(const Package& package, std::int64_t player);

private:
    std::int64_t Seconds() const;
    std::int64_t OpenedAt() const;
    std::string SalesKey(const Package& package) const;

    Server& server_;
    std::optional<std::int64_t> time_;
};

}  // namespace practice
