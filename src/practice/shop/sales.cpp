#include "practice/shop/sales.h"

#include <set>

#include "practice/server.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

/// Filled before main, and only read afterwards.
std::vector<Seller::Hooks>& Sellers() {
    static std::vector<Seller::Hooks> sellers;
    return sellers;
}

template <class Matches> Package FindForSale(Server& server, Matches matches) {
    std::vector<Package> packages = Catalogue(server).All();
    for (auto& seller : Sellers())
        if (seller.packages) std::ranges::move(seller.packages(server), std::back_inserter(packages));
    const auto found = std::ranges::find_if(packages, matches);
    if (found == packages.end())
        throw Refusal(404, "not_found", "چنین بسته‌ای در فروشگاه نیست");
    return *found;
}

bool HasItems(const Package& package) { return package.entry["items"].Size() > 0; }

/// What is in a gift that its receiver hasn't unwrapped yet.
std::set<std::string> WaitingFor(Server& server, std::int64_t receiver) {
    std::set<std::string> names;
    const Json gifts = server.store.Get(receiver, kReceivedGifts);
    if (!gifts.IsList()) return names;
    for (auto& gift : gifts.Items())
        for (auto& item : gift["claimed"].Bool() ? Json::List() : gift["shop_package"]["items"].Items())
            if (!item.Has("possession_duration")) names.insert(item.Get("name", ""));
    return names;
}

}  // namespace

Seller::Seller(Hooks hooks) { Sellers().push_back(hooks); }

Package PackageWithId(Server& server, std::int64_t id) {
    return FindForSale(server, [&](const Package& package) { return package.id == id; });
}

Package PackageWithSku(Server& server, const std::string& sku) {
    return FindForSale(server, [&](const Package& package) { return !sku.empty() && package.sku == sku; });
}

std::int64_t ReceiverOf(Server& server, std::int64_t buyer, const std::string& zolvaneId) {
    if (zolvaneId.empty()) return buyer;
    const std::int64_t receiver = server.players.WithZolvaneId(zolvaneId);
    if (!receiver || receiver == buyer)
        throw Refusal(400, "invalid_receiver", "به این بازیکن نمی‌شود هدیه داد");
    return receiver;
}

bool OwnsEverything(const Sale& sale) {
    const Holdings holdings(sale.server, sale.receiver);
    const std::set<std::string> waiting = WaitingFor(sale.server, sale.receiver);
    auto isOwned = [&](const Json& item) {
        const std::string name = item.Get("name", "");
        const HoldingKind kind = KindOfCurrency(CurrencyNamed(sale.server, name));
        if (kind == HoldingKind::Countable || kind == HoldingKind::Coupon) return false;
        return holdings.Owns(name) || waiting.contains(name);
    };
    return HasItems(sale.package) && std::ranges::all_of(sale.package.entry["items"].Items(), isOwned);
}

void CheckSale(const Sale& sale) {
    if (sale.IsGift() && !sale.package.giftable)
        throw Refusal(400, "not_giftable", "این بسته را نمی‌شود هدیه داد");
    Catalogue(sale.server, sale.paidAt).RequireOnSale(sale.package, sale.buyer);
    if (OwnsEverything(sale)) throw Refusal(400, "player_usage_limit", "این بسته قبلاً خریده شده");
    for (auto& seller : Sellers())
        if (seller.check) seller.check(sale);
}

void CompleteSale(const Sale& sale) {
    CheckSale(sale);
    Catalogue catalogue(sale.server, sale.paidAt);
    catalogue.CountSale(sale.package, sale.buyer);
    if (HasItems(sale.package) && sale.IsGift())
        SendGift(sale.server, sale.buyer, sale.receiver, sale.package);
    else if (HasItems(sale.package))
        sale.server.players.Reward(sale.receiver, catalogue.Document(sale.package));
    for (auto& seller : Sellers())
        if (seller.delivered) seller.delivered(sale);
}

void SendGift(Server& server, std::int64_t from, std::int64_t to, const Package& package) {
    Json gifts = server.store.Get(to, kReceivedGifts);
    gifts.Add({{"id", gifts.Size() + 1},
               {"shop_package", Catalogue(server).Document(package)},
               {"from", from},
               {"claimed", false},
               {"sent_at", server.Now() / 1000}});
    server.store.Set(to, kReceivedGifts, gifts);
}

}  // namespace practice
