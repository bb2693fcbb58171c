/*
 * Turns the entries of shop.json into packages, builds the JSON that clients get for them, and
 * decides what is on sale at a given moment. The first call that needs the opening time stores it,
 * and both the daily rotation and the turns of offers are computed from that record, so no timer
 * has to advance them. Sales are counted in the store under a key made of the package and its
 * turn. RequireOnSale has to come before CountSale, since counting checks nothing.
 */
#include "practice/shop/catalogue.h"

#include "practice/addresses.h"
#include "practice/server.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

constexpr std::int64_t kMinute = 60, kDay = 24 * 60 * kMinute;
constexpr std::int64_t kTehranOffset = 210 * kMinute;  // the rotation changes at midnight there
constexpr std::int64_t kAllPlayers = 0;

// Shifting by the offset before dividing moves the day boundary to 20:30 UTC: 73800 + 12600 =
// 86400, which is the first second of day 1.
std::int64_t ShopDayOf(std::int64_t seconds) { return (seconds + kTehranOffset) / kDay; }

Json PictureAddress(const Json& picture) {
    return picture.IsString() ? Json("{http}/pictures/" + picture.String() + ".png") : Json();
}

// Real money has no entry in currencies.json, so its document is built here. Another name that is
// missing there is a mistake in the data and throws.
Json ShopCurrency(const Server& server, const std::string& name) {
    if (name == "toman") return {{"id", 0}, {"type", 0}, {"name", name}, {"monetary_type", "real"}};
    Json currency = CurrencyNamed(server, name);
    if (currency.IsNull()) throw std::invalid_argument("shop.json: '" + name + "' is not in currencies.json");
    currency.Set("monetary_type", "in_app");
    return currency;
}

Json ItemDocument(const Server& server, const Json& item, int priority) {
    const Json currency = ShopCurrency(server, item["name"].String());
    const auto amount = item.Get<std::int64_t>("amount", 1);
    Json document{{"currency", currency},
                  {"name", item["name"]},
                  {"amount", amount},
                  {"display_amount", amount - item.Get<std::int64_t>("bonus", 0)},
                  {"priority", priority},
                  {"image_url", item.Has("picture") ? PictureAddress(item["picture"]) : currency["image_url"]}};
    if (item.Has("loan")) document.Set("possession_duration", item["loan"]);
    return document;
}

Json BadgeDocument(const Json& badges, const std::string& name) {
    const Json& badge = badges[name];
    return {{"id", badge["id"]},
            {"name", name},
            {"image", {{"badge_text", badge["text"]}}},
            {"image_url", PictureAddress(badge["picture"])}};
}

}  // namespace

Package ReadPackage(const Json& entry) {
    return {.id = entry.Get("id", 0),
            .type = PackageType(entry.Get("type", 0)),
            .name = entry.Get("name", ""),
            .sku = entry.Get("sku", ""),
            .currency = entry.Get("currency", "toman"),
            .price = entry.Get<std::int64_t>("price", 0),
            .giftable = entry.Get("giftable", false),
            .entry = entry};
}

std::vector<Package> Catalogue::All() const {
    std::vector<Package> packages;
    for (auto& entry : server_.Data("shop.json")["packages"].Items())
        packages.push_back(ReadPackage(entry));
    return packages;
}

std::vector<Package> Catalogue::OfType(PackageType type) const {
    auto packages = All();
    std::erase_if(packages, [&](const Package& package) { return package.type != type; });
    return packages;
}

std::optional<Package> Catalogue::Find(std::int64_t id) const {
    for (auto& package : All())
        if (package.id == id) return package;
    return std::nullopt;
}

Json Catalogue::Document(const Package& package) const {
    const Json& shop = server_.Data("shop.json");
    const Json& entry = package.entry;
    // Without a "list_price" the package counts as undiscounted, since both prices are then equal.
    const auto listPrice = entry.Get("list_price", package.price);
    Json items = Json::Array();
    for (auto& item : entry["items"].Items())
        items.Add(ItemDocument(server_, item, int(items.Size())));

    Json document{{"id", package.id},
                  {"type", int(package.type)},
                  {"name", package.name},
                  {"priority", entry.Get("priority", package.id)},
                  {"price", package.price},
                  {"display_price", listPrice},
                  {"discount", listPrice ? 100 * (listPrice - package.price) / listPrice : 0},
                  {"price_unit", ShopCurrency(server_, package.currency)},
                  {"items", items},
                  {"sku", package.sku},
                  {"giftable", package.giftable},
                  {"support_type", entry["support_type"]}};
    if (entry.Has("badge")) document.Set("badge", BadgeDocument(shop["badges"], entry["badge"].String()));
    if (entry.Has("theme")) {
        const Json& theme = shop["themes"][entry["theme"].String()];
        document.Set("theme_override", {{"name", entry["theme"]}, {"visual_context", {{"fa", theme}}}});
    }
    return WithAddresses(std::move(document), server_);
}

std::vector<Package> Catalogue::Rotation() const {
    // A catalogue set to a time before the opening would give a negative day, which is held at 0
    // to keep the index valid.
    const auto day = std::size_t(std::max<std::int64_t>(0, ShopDayOf(Seconds()) - ShopDayOf(OpenedAt())));
    const auto perKind = server_.Data("shop.json").Get<std::size_t>("rotation_size", 3);
    std::vector<Package> today;
    using enum PackageType;
    for (auto type : {Avatar, Sticker, Token, Decorative, TableItem}) {
        const auto kind = OfType(type);
        // The smaller of the two counts keeps a package from appearing twice on one day, and an
        // empty kind never reaches the remainder by zero.
        for (std::size_t i = 0; i < std::min(perKind, kind.size()); ++i)
            today.push_back(kind[(day * perKind + i) % kind.size()]);
    }
    return today;
}

// The reverse of ShopDayOf: the start of the next shop day, shifted back to UTC.
std::int64_t Catalogue::NextRotation() const { return (ShopDayOf(Seconds()) + 1) * kDay - kTehranOffset; }

// Between two turns this still returns the one that has ended, and before the first start it
// returns turn 0, so callers must compare the time with start and end themselves. For an offer
// that starts after 10 minutes, comes every 60 and lasts 30, minute 135 gives (135 - 10) / 60 =
// turn 2, from minute 130 to 160, with the next at 190.
OfferTurn Catalogue::TurnOf(const Package& package) const {
    const Json& offer = package.entry["offer"];
    const auto firstStart = OpenedAt() + offer.Get("starts_after_minutes", 0) * kMinute;
    const auto period = offer.Get("every_minutes", 0) * kMinute;
    OfferTurn turn;
    // An offer without a period has one turn, number 0, and no next start.
    turn.number = period ? std::max<std::int64_t>(0, (Seconds() - firstStart) / period) : 0;
    turn.start = firstStart + turn.number * period;
    turn.end = turn.start + offer.Get("lasts_minutes", 0) * kMinute;
    if (period) turn.nextStart = turn.start + period;
    return turn;
}

std::optional<std::int64_t> Catalogue::Stock(const Package& package) const {
    const Json& stock = package.entry["offer"]["stock"];
    // Empty means that there is no limit, which callers must tell apart from 0, sold out.
    if (stock.IsNull()) return std::nullopt;
    return std::max<std::int64_t>(0, stock.Int() - Bought(package, kAllPlayers));
}

std::int64_t Catalogue::Bought(const Package& package, std::int64_t player) const {
    return server_.store.Get(player, SalesKey(package)).Or<std::int64_t>(0);
}

bool Catalogue::HasBoughtTheirShare(const Package& package, std::int64_t player) const {
    const Json& limit = package.entry["offer"]["per_player"];
    return !limit.IsNull() && Bought(package, player) >= limit.Int();
}

void Catalogue::RequireOnSale(const Package& package, std::int64_t player) const {
    using enum PackageType;
    const bool rotates = std::ranges::count(std::array{Avatar, Sticker, Token, Decorative, TableItem}, package.type);
    if (rotates && std::ranges::count(Rotation(), package.id, &Package::id) == 0)
        throw Refusal(400, "expired", "این بسته امروز در فروشگاه نیست");

    const Json& offer = package.entry["offer"];
    if (offer.IsNull()) return;
    const OfferTurn turn = TurnOf(package);
    if (Seconds() < turn.start) throw Refusal(400, "coming_soon", "فروش این بسته هنوز شروع نشده");
    if (Seconds() >= turn.end) throw Refusal(400, "expired", "زمان این بسته تمام شده");
    // An empty optional does not equal 0, so offers without a stock limit pass.
    if (Stock(package) == 0) throw Refusal(400, "out_of_stock", "موجودی این بسته تمام شده");
    if (HasBoughtTheirShare(package, player))
        throw Refusal(400, "player_usage_limit", "سهمت را از این بسته خریده‌ای");
}

void Catalogue::CountSale(const Package& package, std::int64_t player) {
    // Two counters go up: the player's own, which the personal limit reads, and the one under id
    // 0, which the stock reads.
    for (auto buyer : {player, kAllPlayers})
        server_.store.Set(buyer, SalesKey(package), Bought(package, buyer) + 1);
}

// The server's clock is in milliseconds, everything here in seconds.
std::int64_t Catalogue::Seconds() const { return time_.value_or(server_.Now() / 1000); }

// Though const, this writes to the store on the first call. Later calls must find that record, or
// the rotation and the offers would start over.
std::int64_t Catalogue::OpenedAt() const {
    const Json opened = server_.store.Get(kAllPlayers, "shop opened");
    if (!opened.IsNull()) return opened.Int();
    const auto now = Seconds();
    server_.store.Set(kAllPlayers, "shop opened", now);
    return now;
}

std::string Catalogue::SalesKey(const Package& package) const {
    // A new turn means a new key, so stock and personal limits start afresh without a reset.
    // Packages without an offer stay on turn 0 and keep one count.
    const auto turn = package.entry.Has("offer") ? TurnOf(package).number : 0;
    return fmt::format("sales {} turn {}", package.id, turn);
}

}  // namespace practice
