/*
 * Serves the shop in the older form: coins, gems and the rotation, limited assets, advanced offers
 * with the player's purchase counts, and special offers. Handlers take packages from the
 * catalogue, let it build the basic document, and then add or replace fields for each page.
 * Schedules, stock and counts also come from the catalogue, so these pages agree with what it
 * allows to be sold. A listener counts each player's finished matches, and the special offers read
 * that count.
 */
#include "practice/shop/older_shelves.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "practice/addresses.h"
#include "practice/server.h"
#include "practice/shop/catalogue.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

// Sent as the limit of an advanced offer that has no stock limit.
constexpr int kEndlessStock = 30000;
// Package 12 in turn 3 gets 12 * 10000 + 3 = 120003. The turn wraps at 10000, so it can't run into
// the ids of the next package.
constexpr std::int64_t kTurnsPerSchedule = 10000;  // a schedule's id is made of its package and its turn
constexpr const char* kMatchesForOffers = "matches for offers";

const Json& FirstItemOf(const Package& package) { return package.entry["items"][0]; }

/// The older form names the price's currency in each item.
Json OlderDocument(Server& server, const Package& package) {
    // A currency other than coin or gem is shown as Toman.
    const char* unit = package.currency == "coin" ? "Coin" : package.currency == "gem" ? "Gem" : "Toman";
    Json document = Catalogue(server).Document(package), items = document["items"];
    for (auto& item : items.MutableItems())
        item.Set("unit", {{"name", unit}});
    document.Set("items", items);
    document.Set("market", server.Data("shop.json")["markets"]);
    document.Set("type_display_value", package.name);

    const std::string picture = FirstItemOf(package).Get("picture", "shop_"), badge = package.entry.Get("badge", "");
    // Keeps what follows the first underscore: "coin_3" gives "3", and the default "shop_" gives
    // an empty id. Without an underscore, npos + 1 wraps to 0 and the whole name stays.
    document.Set("image", {{"id", picture.substr(picture.find('_') + 1)}});
    document.Set("badge", {{"name", badge == "popular" ? "Most Popular" : badge == "best" ? "Best Selling" : ""}});
    return document;
}

/// The older page sells coins and gems only for money, and knows no loans.
Json OlderPackages(Call& call) {
    const Catalogue catalogue(call.server);
    Json shop = Json::Array();
    for (auto& package : catalogue.OfType(PackageType::Shop))
        if (package.CostsMoney()) shop.Add(OlderDocument(call.server, package));
    // Splits today's packages of one type by whether the caller already owns them. The first item
    // alone decides both ownership and whether the package is a loan.
    auto rotationOf = [&](PackageType type) {
        Json selected = Json::Array(), purchased = Json::Array();
        for (auto& package : catalogue.Rotation()) {
            if (package.type != type || FirstItemOf(package).Has("loan")) continue;
            const bool isOwned = Holdings(call.server, call.player).Owns(FirstItemOf(package)["name"].String());
            (isOwned ? purchased : selected).Add({{"package", OlderDocument(call.server, package)}});
        }
        return Json{{"selected", selected}, {"purchased", purchased}};
    };
    return {{"shop", shop},
            {"rotation", {{"avatar", rotationOf(PackageType::Avatar)}, {"sticker", rotationOf(PackageType::Sticker)}}}};
}

Json LimitedAssets(Call& call) {
    const Catalogue catalogue(call.server);
    Json offers = Json::Array();
    // Offers outside their time are listed too; the client gets start and end to tell them apart.
    // A count of -1 stands for no stock limit.
    for (auto& package : catalogue.OfType(PackageType::LimitedAsset)) {
        Json& offer = offers.Add(OlderDocument(call.server, package));
        offer.Set("start_time", catalogue.TurnOf(package).start);
        offer.Set("expired_at", catalogue.TurnOf(package).end);
        offer.Set("count", catalogue.Stock(package).value_or(-1));
    }
    return offers;
}

// Advanced offers

/// "۱۲۰ الماس", a line for each item.
std::string ContentsText(const Package& package) {
    const std::pair<const char*, const char*> words[]{
        {"coupon", "کوپن"}, {"avatar", "آواتار"},          {"sticker", "استیکر"},        {"coin", "سکه"},
        {"gem", "الماس"},   {"decorative", "آیتم تزئینی"}, {"table-item", "آیتم رومیزی"}};
    std::vector<std::string> lines;
    // Lines follow the order of the table, not of the items. Names are matched by part, so all
    // items with "gem" in their name add up in one line, an item without an amount counts as 1,
    // and an item that matches no word is left out.
    for (auto& [part, word] : words) {
        std::int64_t amount = 0;
        for (auto& item : package.entry["items"].Items())
            if (item["name"].String().find(part) != std::string::npos) amount += item.Get<std::int64_t>("amount", 1);
        if (amount > 0) lines.push_back(engine::utf8::PersianDigits(std::to_string(amount)) + " " + word);
    }
    return engine::Join(lines, "\n");
}

// The document must be the catalogue's own, because OlderDocument replaces the badge and its text,
// which the ribbon needs.
Json CardDesign(const Package& package, const Json& document) {
    const Json& info = package.entry["offer"]["info"];
    const Json& background =
        document["theme_override"]["visual_context"]["fa"]["images"]["package_background_image_url"];
    const Json& ribbon = document["badge"]["image"]["badge_text"];
    return {{"theme_info",
             {{"use_default_theme", background.IsNull()},
              {"default_theme_id", package.id % 2},
              {"background", {{"image_url", background}}}}},
            {"title_info", {{"title", package.name}}},
            {"reward_info",
             {{"has_amount", true},
              {"amount_text", ContentsText(package)},
              {"reward_image", {{"image_url", document["items"][0]["image_url"]}}}}},
            {"period_info",
             {{"next_period_title", "تا دور بعد"},
              {"next_period_not_declared_text", "به‌زودی اعلام می‌شود"}}},
            {"payment_info",
             {{"discount_percentage", document["discount"]}, {"price_before_discount", document["display_price"]}}},
            {"time_limit_info", {{"check_out_store_text", "باز هم سر بزن"}}},
            {"ribbon_info", {{"show_offer_ribbon", !ribbon.IsNull()}, {"offer_ribbon_text", ribbon}}},
            {"help_info",
             {{"show_help_button", true},
              {"overwrite_help_texts", !info.IsNull()},
              {"info_title_text", package.name},
              {"info_description_text", info}}},
            {"supporter_info", {{"show_supporter_badge", true}}}};
}

std::int64_t ScheduleIdOf(const Catalogue& catalogue, const Package& package) {
    // The id changes with every turn, and AdvancedOffer and AdvancedOfferRecords must both take it
    // from here, so that a purchase count can be matched to its offer.
    return package.id * kTurnsPerSchedule + catalogue.TurnOf(package).number % kTurnsPerSchedule;
}

Json AdvancedOffer(Call& call, const Package& package) {
    const Catalogue catalogue(call.server);
    Json document = OlderDocument(call.server, package);
    // These three replace what OlderDocument and the catalogue have set: the picture id gives way
    // to the card design, the list price to the price to pay, and the badge's display name to the
    // key from the file.
    document.Set("image", CardDesign(package, catalogue.Document(package)));
    document.Set("display_price", package.price);
    document.Set("badge", package.entry["badge"]);
    const OfferTurn turn = catalogue.TurnOf(package);
    Json offer{{"id", ScheduleIdOf(catalogue, package)},
               {"start_offer_at", std::to_string(turn.start)},
               {"end_offer_at", std::to_string(turn.end)},
               {"total_use_limit", catalogue.Stock(package).value_or(kEndlessStock)},
               {"per_player_use_limit", package.entry["offer"]["per_player"]},
               {"advanced_offer_shop_package", document}};
    // Left out for an offer that does not repeat.
    if (turn.nextStart) offer.Set("next_offer_time", std::to_string(*turn.nextStart));
    if (const auto turns = package.entry["offer"].Get("turns", 0); turns > 0)
        offer.Set("offer_turn", {{"total_offers", turns}, {"turn", turn.number % turns + 1}});
    return offer;
}

Json AdvancedOffers(Call& call) {
    const Catalogue catalogue(call.server);
    Json offers = Json::Array();
    for (auto& package : catalogue.OfType(PackageType::AdvancedOffer))
        offers.Add(AdvancedOffer(call, package));
    return offers;
}

Json AdvancedOfferRecords(Call& call) {
    const Catalogue catalogue(call.server);
    Json records = Json::Array();
    for (auto& package : catalogue.OfType(PackageType::AdvancedOffer))
        if (const auto count = catalogue.Bought(package, call.player); count > 0)
            records.Add({{"advanced_offer_schedule_id", ScheduleIdOf(catalogue, package)}, {"count", count}});
    return records;
}

// Special offers

Json SpecialOfferDocument(Call& call, const Package& package) {
    const Catalogue catalogue(call.server);
    Json document = catalogue.Document(package);
    document.Set("type_display_value", package.name);
    const Json image{{"offer_id", std::to_string(ScheduleIdOf(catalogue, package))},
                     {"icon_title", package.entry["icon_title"]},
                     {"popup_description", package.entry["offer"]["info"]},
                     {"popup_avatar_banner_url", "{http}/pictures/" + package.entry.Get("picture", "gift") + ".png"}};
    // The document had its addresses filled in before this image was added, so the image needs its
    // own pass.
    document.Set("image", WithAddresses(image, call.server));
    return document;
}

/// Only for players who have played "after_matches" matches.
Json OccasionalOffers(Call& call) {
    const Catalogue catalogue(call.server);
    const auto matches = call.store.Get(call.player, kMatchesForOffers).Or(0);
    const std::int64_t now = call.server.Now() / 1000;
    Json offers = Json::Array();
    for (auto& package : catalogue.OfType(PackageType::SpecialOffer)) {
        // Without "after_matches" the threshold is 0 and new players see the offer too.
        if (matches < package.entry.Get("after_matches", 0)) continue;
        const OfferTurn turn = catalogue.TurnOf(package);
        // Unlike the limited and advanced offers, these are hidden outside their time, and also
        // once the player has bought their share in this turn. The end itself is already too late,
        // as in RequireOnSale.
        if (now < turn.start || now >= turn.end || catalogue.HasBoughtTheirShare(package, call.player)) continue;
        offers.Add(SpecialOfferDocument(call, package)).Set("expired_at", turn.end);
    }
    return offers;
}

}  // namespace

void OlderShopShelves(Server& on) {
    on.Get("/api/shop/package/shop/", OlderPackages);
    on.Get("/api/shop/package/shop/limited", LimitedAssets);
    on.Get("/api/shop/package/shop/advanced-offer", AdvancedOffers);
    on.Get("/api/player/advanced-offer-record", AdvancedOfferRecords);
    on.Get("/v1/api/shop/package/occasional/", OccasionalOffers);
    // The listener keeps a reference to the server, which must therefore live as long as the
    // listener may be called. A player without a record starts from 0, so the first finished match
    // stores 1.
    on.matchListeners.push_back([&on](const FinishedMatch& match) {
        on.store.Set(match.player, kMatchesForOffers, on.store.Get(match.player, kMatchesForOffers).Or(0) + 1);
    });
}

}  // namespace practice
