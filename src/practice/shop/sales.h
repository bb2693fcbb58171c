#pragma once
#include "practice/shop/catalogue.h"

namespace practice {

struct Sale {
    Server& server;
    Package package;
    std::int64_t buyer = 0;
    std::int64_t receiver = 0;             // the buyer, unless it is a gift
    std::optional<std::int64_t> paidAt{};  // in Unix seconds, if that was before now: what was on sale then is sold

    bool IsGift() const { return receiver != buyer; }
};

/// A feature's part in the checkout, whichever way the player pays. Write one at namespace scope:
///
///     const Seller kTickets{{.packages = TicketPackages, .delivered = [](const Sale& sale) {
///         if (sale.package.type == PackageType::SeasonPass) Activate(sale.server, sale.receiver);
///     }}};
///
/// `check` and `delivered` hear of every sale, so they pick their own by the package's type or id.
struct Seller {
    struct Hooks {
        /// Packages that are not in shop.json. Their `entry` may be null, or have "items" in that file's form.
        std::vector<Package> (*packages)(Server&) = nullptr;
        /// Throws a Refusal to stop the sale. It may be asked more than once, and changes nothing.
        void (*check)(const Sale&) = nullptr;
        /// Once for each sale, in its transaction, after the items were given or the gift was sent.
        void (*delivered)(const Sale&) = nullptr;
    };
    explicit Seller(Hooks hooks);
};

// From shop.json or from a seller. They refuse with 404 when there is none.
Package PackageWithId(Server& server, std::int64_t id);
Package PackageWithSku(Server& server, const std::string& sku);

/// The player with this public ID; the buyer when it is empty.
std::int64_t ReceiverOf(Server& server, std::int64_t buyer, const std::string& zolvaneId);
/// Whether the package holds only things of which one is enough, and the receiver has them all.
bool OwnsEverything(const Sale& sale);
/// Throws the Refusal that stands against this sale, the price aside.
void CheckSale(const Sale& sale);
/// Checks the sale, counts it and hands the goods over. The caller takes the price.
void CompleteSale(const Sale& sale);

/// The record of a player that lists the gifts that were sent to them, oldest first:
/// [{"id", "shop_package": as clients read it, "from": a player's id, "claimed": false, "sent_at": Unix seconds}]
inline const std::string kReceivedGifts = "received gifts";
/// Only adds to that list. Claiming a gift is `Players::Reward` with its "shop_package".
void SendGift(Server& server, std::int64_t from, std::int64_t to, const Package& package);

/// The routes that sell: for coins and gems, for videos, through the store and through the web gateway.
void ShopPurchases(Server& on);

}  // namespace practice
