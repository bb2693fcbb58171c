// The checkout. Each payment with money is one row of the buyer's record "payments", whose "state" is
//
//     through the store:    paid -> verified (the goods are given) -> consumed, or paid -> refunded
//     through the gateway:  open -> consumed (paid and given in one step), or open -> cancelled
#include <charconv>

#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"
#include "practice/server.h"
#include "practice/shop/sales.h"

namespace practice {
namespace {

constexpr const char* kPayments = "payments";
constexpr int kVideoRewardType = 4;
constexpr std::int64_t kSecondsOfVideoDay = 24 * 60 * 60;

std::string GiftReceiverId(const Call& call) {
    if (!call.request.path.starts_with("/api/player/gift-purchase/")) return "";
    const std::string id = call.Text("zolvane_id");
    if (id.empty()) throw Refusal(400, "invalid_receiver", "گیرندهٔ هدیه معلوم نیست");
    return id;
}

Sale SaleTo(Call& call, Package package) {
    return {call.server, std::move(package), call.player, ReceiverOf(call.server, call.player, GiftReceiverId(call))};
}

// Coins and gems

Json BuyWithoutCash(Call& call) {
    const Sale sale = SaleTo(call, PackageWithId(call.server, call.body.Get<std::int64_t>("shop_package", 0)));
    const Package& package = sale.package;
    if (package.CostsMoney() && package.price > 0) throw Refusal(400, "needs_payment", "این بسته پولی است");
    CheckSale(sale);
    if (call.players.Amount(call.player, package.currency) < package.price)
        throw Refusal(400, "insufficient_" + package.currency, "موجودی کافی نیست");
    if (package.price > 0) call.players.Take(call.player, package.currency, package.price);
    CompleteSale(sale);
    return Json::Object();
}

// Payments

/// Returns the new payment's token.
std::string AddPayment(Server& server, std::int64_t player, const Package& package, Json payment) {
    if (!package.CostsMoney()) throw Refusal(400, "not_for_money", "این بسته پولی نیست");
    const std::string token = std::to_string(server.random());
    payment.Set("package", package.id);
    payment.Set("sku", package.sku);
    payment.Set("price", package.price);
    payment.Set("begun_at", server.Now() / 1000);
    Json payments = server.store.Get(player, kPayments);
    payments.Set(token, std::move(payment));
    server.store.Set(player, kPayments, payments);
    return token;
}

void SetPaymentState(Store& store, std::int64_t player, const std::string& token, const std::string& state) {
    Json payments = store.Get(player, kPayments), payment = payments[token];
    payment.Set("state", state);
    payments.Set(token, std::move(payment));
    store.Set(player, kPayments, payments);
}

// The store. Its account is the player's.

Json UnconsumedPurchases(Call& call) {
    Json purchases = Json::Array();
    const Json payments = call.store.Get(call.player, kPayments);
    if (payments.IsNull()) return purchases;
    for (auto& [token, payment] : payments.Members())
        if (payment["state"] == "paid" || payment["state"] == "verified")
            purchases.Add({{"sku", payment["sku"]}, {"token", token}, {"payload", payment["payload"]}});
    return purchases;
}

Json UnconsumedPurchaseOf(Call& call, const std::string& sku) {
    const Json purchases = UnconsumedPurchases(call);
    for (auto& purchase : purchases.Items())
        if (purchase["sku"] == sku) return purchase;
    return {};
}

Json StoreProduct(Call& call) {
    const Package package = PackageWithSku(call.server, call.Query("sku"));
    return {{"sku", package.sku}, {"title", package.name}, {"price", package.price}};
}

Json PayInStore(Call& call) {
    const Package package = PackageWithSku(call.server, call.Text("sku"));
    if (!UnconsumedPurchaseOf(call, package.sku).IsNull()) throw Refusal(409, "already_owned");
    AddPayment(call.server, call.player, package, {{"state", "paid"}, {"payload", call.body.Get("payload", "")}});
    return UnconsumedPurchaseOf(call, package.sku);
}

Json ConsumeInStore(Call& call) {
    const Json purchase = UnconsumedPurchaseOf(call, call.Text("sku"));
    if (purchase.IsNull()) throw Refusal(404, "not_owned");
    SetPaymentState(call.store, call.player, purchase["token"].String(), "consumed");
    return purchase;
}

/// True the first time that it is asked about this player and subject.
bool IsFirstPurchaseOf(Call& call, const std::string& subject) {
    const std::string key = "first purchase " + subject;
    const bool isFirst = call.store.Get(call.player, key).IsNull();
    call.store.Set(call.player, key, true);
    return isFirst;
}

/// Offers and the starter pack have endpoints of their own.
bool IsSoldAt(const std::string& path, PackageType type) {
    const bool isOffer = path.ends_with("/advanced-offer-payment/"),
               isStarter = path.ends_with("/starter-pack-payment/");
    return isOffer == (type == PackageType::AdvancedOffer) && isStarter == (type == PackageType::StarterPack);
}

Answer VerifyPayment(Call& call) {
    const std::string token = call.Text("transaction_id"), sku = call.Text("shop_package_sku");
    const Json payment = call.store.Get(call.player, kPayments)[token];
    if (payment["sku"] != sku) throw Refusal(400, "invalid_transaction", "چنین پرداختی ثبت نشده");
    if (payment["state"] == "verified") throw Refusal(400, "you_should_consume");
    if (payment["state"] == "consumed") throw Refusal(400, "you_have_consumed_before");
    if (payment["state"] != "paid") throw Refusal(400, "invalid_transaction", "این پرداخت انجام نشده یا برگشت خورده");
    if (!IsSoldAt(call.request.path, PackageWithSku(call.server, sku).type))
        throw Refusal(400, "invalid_transaction", "این بسته از راه دیگری فروخته می‌شود");
    try {
        call.store.InTransaction([&] {
            Sale sale = SaleTo(call, PackageWithSku(call.server, sku));
            sale.paidAt = payment["begun_at"].Int();
            CompleteSale(sale);
        });
    } catch (const Refusal& refusal) {
        SetPaymentState(call.store, call.player, token, "refunded");
        return {refusal.Body(), refusal.status};  // not thrown, so that the refund stays
    }
    SetPaymentState(call.store, call.player, token, "verified");
    auto isFirstOfKind = [&](const std::string& kind) {
        return sku.find(kind) != sku.npos && IsFirstPurchaseOf(call, kind);
    };
    return Json{{"updated_wallet", call.players.Wallet(call.player)},
                {"first_purchase", IsFirstPurchaseOf(call, "package " + sku)},
                {"coin_first_purchase", isFirstOfKind("coin")},
                {"gem_first_purchase", isFirstOfKind("gem")}};
}

// The web gateway

std::int64_t NumberIn(const std::string& text) {
    std::int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

/// The game's own link within a return link. Only plain characters pass, so it is safe inside a page.
std::string GameLinkIn(const std::string& returnLink) {
    constexpr std::string_view kPunctuation = ":/?!=_-.";
    auto isPlain = [&](unsigned char c) { return std::isalnum(c) || kPunctuation.find(c) != kPunctuation.npos; };
    const std::string link = returnLink.substr(std::min(returnLink.find("gloamtide://"), returnLink.size()));
    if (link.empty() || !std::ranges::all_of(link, isPlain))
        throw Refusal(400, "invalid_link", "پیوند بازگشت درست نیست");
    return link;
}

std::string EscapedForPage(const std::string& text) {
    std::string escaped;
    for (char c : text)
        escaped += std::string_view("<>&\"{").find(c) == text.npos ? std::string(1, c) : fmt::format("&#{:d};", c);
    return escaped;
}

Answer GatewayPage(const std::string& file, const std::map<std::string, std::string>& values) {
    std::string page = engine::Resources::Text("practice/" + file);
    for (auto& [name, value] : values)
        for (auto at = page.find(name); at != page.npos; at = page.find(name, at))
            page.replace(at, name.size(), EscapedForPage(value));
    return {page, "text/html; charset=utf-8"};
}

/// Returns the path of the order's page.
std::string OpenOrder(Server& server, std::int64_t player, std::int64_t package, const std::string& giftedTo,
                      const std::string& paidLink, const std::string& failedLink) {
    if (!server.players.Exists(player)) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
    const Json order{{"state", "open"},
                     {"gifted_to", giftedTo},
                     {"paid_link", GameLinkIn(paidLink)},
                     {"failed_link", GameLinkIn(failedLink)}};
    return fmt::format("/gateway/{}/{}", player, AddPayment(server, player, PackageWithId(server, package), order));
}

Answer OrderPage(Server& server, const Json& order, const std::string& path) {
    return GatewayPage("gateway_page.html", {{"{name}", PackageWithId(server, order["package"].Int()).name},
                                             {"{price}", order["price"].Text()},
                                             {"{order}", path}});
}

Json OrderOf(Store& store, std::int64_t player, const std::string& token) {
    const Json order = store.Get(player, kPayments)[token];
    if (!order.Has("paid_link")) throw Refusal(404, "not_found", "چنین سفارشی نیست");
    return order;
}

/// A link that is opened again leads to the same order, so that it can't be paid twice.
Answer OpenPayLink(Call& call) {
    const std::int64_t player = NumberIn(call.Query("userId"));
    const std::string key = "pay link " + call.Query("token") + call.Query("deepLink");
    std::string path = call.store.Get(player, key).Or(std::string());
    if (path.empty()) {
        // A store build that has switched to the fallback market still names the store's product.
        const std::string product = call.Query("packageId");
        const std::int64_t id = engine::IsDigits(product) ? NumberIn(product) : PackageWithSku(call.server, product).id;
        path = OpenOrder(call.server, player, id, call.Query("gifted_to"), call.Query("deepLink"),
                         call.Query("errorDeepLink"));
        call.store.Set(player, key, path);
    }
    return OrderPage(call.server, OrderOf(call.store, player, path.substr(path.rfind('/') + 1)), path);
}

Json OpenSandboxOrder(Call& call) {
    const std::string paidLink = call.Text("deep_link") + "?status=ok";
    const std::string path = OpenOrder(call.server, call.player, call.body.Get<std::int64_t>("package_id", 0), "",
                                       paidLink, call.Text("error_deep_link"));
    return {{"pay_link", call.server.Address() + path}};
}

Answer ShowOrder(Call& call) {
    return OrderPage(call.server, OrderOf(call.store, call.Id(), call.path["token"]), call.request.path);
}

/// False when the sale is refused; no money is taken then.
bool TrySellOrder(Call& call, const Json& order) {
    try {
        call.store.InTransaction([&] {
            CompleteSale({call.server, PackageWithId(call.server, order["package"].Int()), call.Id(),
                          ReceiverOf(call.server, call.Id(), order["gifted_to"].String())});
        });
        return true;
    } catch (const Refusal&) {
        return false;
    }
}

/// The first choice on an order's page holds. Each one leads back to the game.
Answer CloseOrder(Call& call) {
    const std::string& token = call.path["token"];
    const Json order = OrderOf(call.store, call.Id(), token);
    bool isPaid = order["state"] == "consumed";
    if (order["state"] == "open") {
        isPaid = call.path["choice"] == "paid" && TrySellOrder(call, order);
        SetPaymentState(call.store, call.Id(), token, isPaid ? "consumed" : "cancelled");
    }
    return GatewayPage("share_page.html", {{"{link}", order[isPaid ? "paid_link" : "failed_link"].String()}});
}

// Videos

/// The videos of the player's current day, which begins with the first of them: {"count", "until"}.
Json VideosWatched(Call& call) {
    const Json watched = call.store.Get(call.player, "videos");
    const std::int64_t now = call.server.Now() / 1000;
    if (now < watched.Get<std::int64_t>("until", 0)) return watched;
    return {{"count", 0}, {"until", now + kSecondsOfVideoDay}};
}

std::int64_t VideosLeft(Call& call) {
    return call.server.Data("shop.json").Get("videos_per_day", 3) - VideosWatched(call)["count"].Int();
}

/// Those of the shop's sections, and those of the video buttons.
Json::List VideoRewards(const Server& server) {
    Json::List rewards;
    for (auto& section : server.Data("shop.json")["sections"].Items())
        if (section["ad_rewards"].IsList())
            std::ranges::copy(section["ad_rewards"].Items(), std::back_inserter(rewards));
    for (auto& package : server.Data("rewards.json")["packages"].Items())
        if (package["type"] == kVideoRewardType) rewards.push_back(package);
    return rewards;
}

Json CanWatchVideo(Call& call) {
    if (VideosLeft(call) <= 0) return {{"next_ads_video_time", VideosWatched(call)["until"]}};
    const Json::List rewards = VideoRewards(call.server);
    return {{"ads_count", VideosLeft(call)}, {"id", rewards.empty() ? Json(-1) : rewards[0]["id"]}};
}

Json ClaimVideo(Call& call) {
    const Json::List rewards = VideoRewards(call.server);
    const auto reward = std::ranges::find(rewards, Json(call.Id()), [](const Json& r) { return r["id"]; });
    if (reward == rewards.end()) throw Refusal(404, "not_found", "چنین جایزه‌ای نیست");
    if (VideosLeft(call) <= 0) throw Refusal(400, "player_usage_limit", "ویدیوهای امروز تمام شده");
    Json watched = VideosWatched(call);
    watched.Set("count", watched["count"].Int() + 1);
    call.store.Set(call.player, "videos", watched);
    for (auto& item : (*reward)["items"].Items())
        call.players.Give(call.player, engine::Lower(item["currency"]["name"].String()), item["amount"].Int());
    return {{"wallet", call.players.Wallet(call.player)}};
}

}  // namespace

void ShopPurchases(Server& on) {
    // Without money a package's own rules hold, whichever of the paths is taken.
    for (const std::string base : {"/api/player/", "/api/player/gift-purchase/"}) {
        on.Post(base + "purchase_with_out_cash/", BuyWithoutCash);
        on.Post(base + "advanced_offer_purchase_without_cash/", BuyWithoutCash);
        for (const char* kind : {"payment/", "advanced-offer-payment/", "starter-pack-payment/"})
            on.Post(base + "verify/" + kind, VerifyPayment);
    }

    on.Get("/store/product/", StoreProduct);
    on.Get("/store/purchases/", UnconsumedPurchases);
    on.Post("/store/pay/", PayInStore);
    on.Post("/store/consume/", ConsumeInStore);

    on.Get("/api/v2/zarinpal/pay", OpenPayLink, Access::Anyone);
    on.Get("/pay", OpenPayLink, Access::Anyone);  // the fallback market's
    on.Post("/api/zarinpal/sandbox/pay/", OpenSandboxOrder);
    on.Get("/gateway/{id}/{token}", ShowOrder, Access::Anyone);
    on.Get("/gateway/{id}/{token}/{choice}", CloseOrder, Access::Anyone);

    on.Get("/api/reward/package/can_watch_video/", CanWatchVideo);
    on.Get("/api/reward/package/{id}/claim_watch_video/", ClaimVideo);
}

}  // namespace practice
