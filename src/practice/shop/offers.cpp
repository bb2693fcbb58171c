/*
 * Serves the starter pack and the shop of a match, whose packages come from files of their own but
 * have the same form as those of the shop. The catalogue builds the basic document and counts the
 * sales; the starter pack adds its own prices, banner and countdown. The countdown belongs to the
 * player and begins with the first request for the pack while it is active. The two Seller objects
 * give the packages of these files, and for the starter pack also a check that refuses a sale.
 */
#include "practice/shop/offers.h"

#include "practice/addresses.h"
#include "practice/server.h"
#include "practice/shop/sales.h"

namespace practice {
namespace {

constexpr const char* kStarterPackFile = "starter_pack.json";
constexpr const char* kInGameShopFile = "in_game_shop.json";
constexpr const char* kStarterPackBegan = "starter pack began";  // a player's record, in Unix seconds

std::vector<Package> PackagesIn(const Server& server, const char* file) {
    std::vector<Package> packages;
    for (auto& entry : server.Data(file)["packages"].Items())
        packages.push_back(ReadPackage(entry));
    return packages;
}

// The starter pack. A player's clock starts when they first ask for it.

bool IsStarterPackOn(const Server& server) { return server.Data(kStarterPackFile).Get("active", false); }

std::int64_t StarterSecondsLeft(Server& server, const Package& package, std::int64_t player) {
    constexpr std::int64_t kHour = 3600;
    const std::int64_t now = server.Now() / 1000;
    // A player without a record is treated as starting now and has the full time left. With 48
    // hours, a player who began 10 hours ago has 38 * 3600 = 136800 seconds.
    const auto began = server.store.Get(player, kStarterPackBegan).Or(now);
    return std::max<std::int64_t>(0, began + package.entry.Get("lasts_hours", 0) * kHour - now);
}

Json StarterPackDocument(Call& call, const Package& package) {
    const Catalogue catalogue(call.server);
    const Json& entry = package.entry;
    const auto listPrice = entry.Get("list_price", package.price);
    Json document = catalogue.Document(package);
    // Here "price" is the price before the discount and "final_price" what the buyer pays, unlike
    // in the catalogue's document, where "price" is what they pay.
    document.Set("price", listPrice);
    document.Set("final_price", package.price);
    // A fraction, not the catalogue's whole percent: 200 reduced to 100 gives 0.5. It replaces the
    // value that Document has set.
    document.Set("discount", listPrice ? double(listPrice - package.price) / double(listPrice) : 0.0);
    document.Set("remaining_time", StarterSecondsLeft(call.server, package, call.player));
    document.Set("has_bought", catalogue.Bought(package, call.player) > 0);
    document.Set("badge", {{"image", {{"bannerText", entry["banner"]}}}});
    document.Set("inter_app_banner", entry["inter_app_banner"]);
    document.Set("config", {{"colorTheme", entry["color"]}, {"Banner_URL_Redirection_Link", entry["inter_app_link"]}});
    return WithAddresses(document, call.server);
}

Json StarterPacks(Call& call) {
    Json documents = Json::Array();
    if (!IsStarterPackOn(call.server)) return documents;
    // Written once, so asking again does not restart the clock. While the pack is off, the return
    // above keeps the clock from starting at all.
    if (call.store.Get(call.player, kStarterPackBegan).IsNull())
        call.store.Set(call.player, kStarterPackBegan, call.server.Now() / 1000);
    for (auto& package : PackagesIn(call.server, kStarterPackFile))
        documents.Add(StarterPackDocument(call, package));
    return documents;
}

/// The first pack, in the form of a special offer.
Json StarterPackAsSpecialOffer(Call& call) {
    // Going through StarterPacks means that this route starts the player's clock too.
    const Json packs = StarterPacks(call);
    if (packs.Size() == 0) throw Refusal(404, "not_found", "بستهٔ شروعی در کار نیست");
    Json document = packs[0];
    // This form wants the price to pay in "price", so the swap made in StarterPackDocument is
    // undone.
    document.Set("price", packs[0]["final_price"]);
    document.Set("image", {{"offer_id", packs[0]["sku"]}, {"popup_description", packs[0]["name"]}});
    return document;
}

void CheckStarterPackSale(const Sale& sale) {
    // The key "lasts_hours" marks the packs this check is for; a package without it passes
    // untouched.
    if (!sale.package.entry.Has("lasts_hours")) return;
    if (!IsStarterPackOn(sale.server) || StarterSecondsLeft(sale.server, sale.package, sale.buyer) == 0)
        throw Refusal(400, "expired", "زمان این بسته تمام شده");
    // Starter packs without an "offer" are counted under one lasting key, so a single purchase
    // blocks them for good.
    if (Catalogue(sale.server).Bought(sale.package, sale.buyer) > 0)
        throw Refusal(400, "player_usage_limit", "این بسته را یک بار خریده‌ای");
}

const Seller kStarterPackSeller{
    {.packages = [](Server& server) { return PackagesIn(server, kStarterPackFile); }, .check = CheckStarterPackSale}};

// The shop of a match

Json InGameShop(Call& call) {
    Json packages = Json::Array();
    for (auto& package : PackagesIn(call.server, kInGameShopFile))
        packages.Add(Catalogue(call.server).Document(package));
    return {{"status", call.server.Data(kInGameShopFile)["status"]}, {"packages", packages}};
}

const Seller kInGameSeller{{.packages = [](Server& server) { return PackagesIn(server, kInGameShopFile); }}};

}  // namespace

void ShopOffers(Server& on) {
    on.Get("/api/shop/package/starter", StarterPacks);
    on.Get("/v1/api/shop/package/starter_pack/", StarterPackAsSpecialOffer);
    on.Get("/api/shop/in-game/retrieve/", InGameShop);
}

}  // namespace practice
