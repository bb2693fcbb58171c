/*
 * Keeps one player's currency amounts and loans, and builds the entries that responses show for
 * them. The constructor reads both maps from the store and settles the loans that have run out;
 * Add and Lend change the copies in memory and write both back through Save. A currency counts as
 * lent while it has an end time in loans_, and Owns and EntryOf go by that mark.
 */
#include "practice/wardrobe/holdings.h"

#include "practice/server.h"

namespace practice {
namespace {

constexpr auto kCurrenciesFile = "currencies.json";
constexpr auto kAmountsKey = "wallet";
constexpr auto kLoansKey = "loans";

Json WithPicture(const Server& server, Json currency) {
    // A currency without a picture goes out without the two image fields.
    if (!currency.Has("picture")) return currency;
    currency.Set("image", {{"id", currency["name"]}});
    currency.Set("image_url", server.Address() + "/pictures/" + currency["picture"].String() + ".png");
    return currency;
}

}  // namespace

Json CurrencyNamed(const Server& server, const std::string& name) {
    for (auto& currency : server.Data(kCurrenciesFile).Items())
        if (currency["name"].String() == name) return WithPicture(server, currency);
    return {};
}

Holdings::Holdings(Server& server, std::int64_t player)
    : server_(server), player_(player), amounts_(server.store.Get(player, kAmountsKey)), loans_(Json::Object()) {
    // Only running loans are copied into loans_. For one that has ended the amount drops to 0, in
    // memory until the next Save.
    const Json stored = server.store.Get(player, kLoansKey);
    if (!stored.IsMap()) return;
    for (auto& [currency, end] : stored.Members()) {
        if (end.Int() > server.Now())
            loans_.Set(currency, end);
        else
            amounts_.Set(currency, 0);
    }
}

std::int64_t Holdings::Amount(const std::string& currency) const { return amounts_.Get<std::int64_t>(currency, 0); }

void Holdings::Add(const std::string& currency, std::int64_t amount) {
    amounts_.Set(currency, Amount(currency) + amount);
    // Only a gain clears the loan; spending leaves its end time in place.
    if (amount > 0) loans_.Remove(currency);
    Save();
}

void Holdings::Lend(const std::string& currency, std::int64_t amount, std::int64_t seconds) {
    // This must come before the amount grows, or a first loan would already look owned. A running
    // loan is extended from its end, not from now: with 10 seconds left, 60 more make 70.
    if (!Owns(currency)) loans_.Set(currency, loans_.Get(currency, server_.Now()) + seconds * 1000);
    amounts_.Set(currency, Amount(currency) + amount);
    Save();
}

void Holdings::Save() {
    server_.store.Set(player_, kAmountsKey, amounts_);
    server_.store.Set(player_, kLoansKey, loans_);
}

Json Holdings::EntryOf(const Json& currency, std::int64_t amount) const {
    Json entry{{"id", currency["id"]}, {"currency", WithPicture(server_, currency)}, {"amount", amount}};
    if (const Json& end = loans_[currency["name"].String()]; !end.IsNull())
        entry.Set("expires_at", Timestamp(end.Int()));
    return entry;
}

Json Holdings::Listed() const {
    Json list = Json::Array();
    for (auto& currency : server_.Data(kCurrenciesFile).Items()) {
        const auto amount = Amount(currency["name"].String());
        // Countable currencies are listed even at 0, the others only when held.
        if (amount || KindOfCurrency(currency) == HoldingKind::Countable) list.Add(EntryOf(currency, amount));
    }
    return list;
}

Json Holdings::ListedWithDefaults() const {
    Json list = Listed();
    // A default that is held is already in the list, so only those with no amount are added, as 1.
    for (auto& currency : server_.Data(kCurrenciesFile).Items())
        if (currency.Get("is_default", false) && !Amount(currency["name"].String())) list.Add(EntryOf(currency, 1));
    return list;
}

}  // namespace practice
