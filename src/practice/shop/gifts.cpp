#include "practice/server.h"
#include "practice/shop/offers.h"
#include "practice/shop/sales.h"

namespace practice {
namespace {

constexpr std::size_t kGiftsPerPage = 10;

/// Only what the recipient owns is refused here. The purchase itself tells of stock, time and limits.
Json CanGift(Call& call) {
    const std::int64_t receiver = ReceiverOf(call.server, call.player, call.Query("zolvane_id"));
    const Sale sale{call.server, PackageWithId(call.server, call.Number("package_id", 0)), call.player, receiver};
    if (!sale.IsGift() || !sale.package.giftable)
        throw Refusal(400, "not_giftable", "این هدیه را نمی‌شود فرستاد");
    if (OwnsEverything(sale)) throw Refusal(400, "already_owned", "این بازیکن این را دارد");
    return {{"can_gift", true}};
}

Json GiftsOfCaller(Call& call) {
    const Json gifts = call.store.Get(call.player, kReceivedGifts);
    return gifts.IsList() ? gifts : Json::Array();
}

Json UnclaimedGifts(Call& call) {
    const std::size_t first = std::size_t(std::max(call.Number("page", 1), 1) - 1) * kGiftsPerPage;
    const Json gifts = GiftsOfCaller(call);
    Json results = Json::Array();
    std::size_t count = 0;
    for (auto& gift : gifts.Items()) {
        if (gift["claimed"].Bool()) continue;
        if (count++ < first || results.Size() == kGiftsPerPage) continue;
        results.Add({{"id", gift["id"]},
                     {"shop_package", gift["shop_package"]},
                     {"from_player", call.players.Card(gift["from"].Int())},
                     {"to_player", call.players.Card(call.player)},
                     {"claimed", false}});
    }
    return {{"count", count}, {"results", results}};
}

/// One gift, or all. Claiming again gives nothing and is no error, so a client that lost the response may retry.
Json ClaimGifts(Call& call, std::optional<std::int64_t> id) {
    Json gifts = GiftsOfCaller(call);
    bool found = !id;
    for (auto& gift : gifts.MutableItems()) {
        if (id && gift["id"].Int() != *id) continue;
        found = true;
        if (!gift["claimed"].Bool()) call.players.Reward(call.player, gift["shop_package"]);
        gift.Set("claimed", true);
    }
    if (!found) throw Refusal(404, "not_found", "چنین هدیه‌ای نداری");
    call.store.Set(call.player, kReceivedGifts, gifts);
    return UnclaimedGifts(call);
}

bool HasThanked(const Sale& sale) {
    const Json gifts = sale.server.store.Get(sale.buyer, kReceivedGifts);
    auto isFromReceiver = [&](const Json& gift) { return gift["from"].Int() == sale.receiver; };
    return gifts.IsList() && std::ranges::any_of(gifts.Items(), isFromReceiver);
}

/// A simulated player thanks for a gift with a small one. Only once, since it may be worth more than the gift.
void ReturnTheFavour(const Sale& sale) {
    if (!sale.IsGift() || !sale.server.players.IsPracticePerson(sale.receiver)) return;
    if (HasThanked(sale)) return;
    const auto thanks = Catalogue(sale.server).Find(sale.server.Data("shop.json").Get("thank_you_package", 0));
    if (thanks) SendGift(sale.server, sale.receiver, sale.buyer, *thanks);
}

const Seller kGiftThanks{{.delivered = ReturnTheFavour}};

}  // namespace

void ShopGifts(Server& on) {
    on.Get("/api/player/gift-purchase/can-gift/", CanGift);
    on.Get("/api/player/gifted-package/", UnclaimedGifts);
    on.Post("/api/player/gifted-package/claim-all/", [](Call& call) { return ClaimGifts(call, std::nullopt); });
    on.Post("/api/player/gifted-package/{id}/claim/", [](Call& call) { return ClaimGifts(call, call.Id()); });
}

}  // namespace practice
