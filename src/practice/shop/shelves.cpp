#include "practice/shop/shelves.h"

#include "practice/addresses.h"
#include "practice/server.h"
#include "practice/shop/catalogue.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

Json DocumentsOf(const Catalogue& catalogue, const std::vector<Package>& packages) {
    Json documents = Json::Array();
    for (auto& package : packages)
        documents.Add(catalogue.Document(package));
    return documents;
}

std::size_t PackageCount(const Catalogue& catalogue, const std::string& slug) {
    if (slug == "currency-section") return catalogue.OfType(PackageType::Shop).size();
    if (slug == "daily-section") return catalogue.Rotation().size();
    if (slug == "limited-section") return catalogue.OfType(PackageType::AdvancedOffer).size();
    return 0;
}

Json ShopSections(Call& call) {
    const Catalogue catalogue(call.server);
    Json sections = call.server.Data("shop.json")["sections"];
    for (auto& section : sections.MutableItems())
        section.Set("package_count", PackageCount(catalogue, section["slug"].String()));
    return {{"count", sections.Size()},
            {"next", nullptr},
            {"previous", nullptr},
            {"results", WithAddresses(sections, call.server)}};
}

/// The rotation without what this player has taken as often as they may, and used up.
Json RotationalPackages(Call& call) {
    const Catalogue catalogue(call.server);
    const Holdings holdings(call.server, call.player);
    std::vector<Package> packages = catalogue.Rotation();
    std::erase_if(packages, [&](const Package& package) {
        return catalogue.HasBoughtTheirShare(package, call.player) &&
               !holdings.Owns(package.entry["items"][0]["name"].String());
    });
    return {{"packages", DocumentsOf(catalogue, packages)},
            {"info", {{"next_rotation", Timestamp(catalogue.NextRotation() * 1000)}}}};
}

/// The package of a limited offer, with its texts.
Json OfferedPackage(Call& call, const Catalogue& catalogue, const Package& package) {
    const Json& offer = package.entry["offer"];
    Json texts = call.server.Data("shop.json")["offer_texts"];
    texts.Set("package_title", package.name);
    if (offer.Has("info")) {
        texts.Set("info_popup_title", package.name);
        texts.Set("info_popup_description", offer["info"]);
    }
    Json document = catalogue.Document(package);
    document.Set("image", {{"fa", {{"texts", texts}}}});
    return document;
}

Json LimitedOffer(Call& call, const Catalogue& catalogue, const Package& package) {
    const Json& offer = package.entry["offer"];
    const OfferTurn turn = catalogue.TurnOf(package);
    const auto turns = offer.Get("turns", 0);
    Json document{{"start_offer_at", std::to_string(turn.start)},
                  {"end_offer_at", std::to_string(turn.end)},
                  {"per_player_use_limit", offer["per_player"]},
                  {"buy_count", catalogue.Bought(package, call.player)},
                  {"preserve_visible", true},
                  {"position_visible", turns > 0},
                  {"advanced_offer_shop_package", OfferedPackage(call, catalogue, package)}};
    if (auto stock = catalogue.Stock(package)) document.Set("total_use_limit", *stock);
    if (turn.nextStart) document.Set("next_offer_time", std::to_string(*turn.nextStart));
    if (turns > 0) document.Set("offer_turn", {{"total_offers", turns}, {"turn", turn.number % turns + 1}});
    return document;
}

Json LimitedOffers(Call& call) {
    const Catalogue catalogue(call.server);
    Json offers = Json::Array();
    for (auto& package : catalogue.OfType(PackageType::AdvancedOffer))
        offers.Add(LimitedOffer(call, catalogue, package));
    return offers;
}

}  // namespace

void ShopShelves(Server& on) {
    on.Get("/api/shop/configuration/",
           [](Call& call) { return WithAddresses(call.server.Data("shop_configuration.json"), call.server); });
    on.Get("/api/shop/section/", ShopSections);
    on.Get("/api/shop/package/grouped", [](Call& call) {
        const Catalogue catalogue(call.server);
        return DocumentsOf(catalogue, catalogue.OfType(PackageType::Shop));
    });
    on.Get("/api/shop/package/rotational", RotationalPackages);
    on.Get("/api/shop/package/shop/advanced-offer/", LimitedOffers);
}

}  // namespace practice
