#pragma once

namespace practice {

using engine::Json;
class Server;

/// The "type" of a currency in resources/practice/currencies.json.
enum class HoldingKind { Countable, Avatar, Sticker, Coupon, Decorative, TableItem };
inline HoldingKind KindOfCurrency(const Json& currency) { return HoldingKind(currency.Get("type", 0)); }

/// A currency as responses carry it, with "image" and "image_url". Null for an unknown name.
Json CurrencyNamed(const Server& server, const std::string& name);

/// What one player holds, for good or on loan. Loans that have run out are gone. Use it within one request.
class Holdings {
public:
    Holdings(Server& server, std::int64_t player);

    std::int64_t Amount(const std::string& currency) const;
    /// Whether it is held and is no loan.
    bool Owns(const std::string& currency) const { return Amount(currency) > 0 && !loans_.Has(currency); }
    /// A gain makes a lent currency the player's own.
    void Add(const std::string& currency, std::int64_t amount);
    /// Extends a running loan. What the player owns stays owned.
    void Lend(const std::string& currency, std::int64_t amount, std::int64_t seconds);

    /// [{"id", "currency", "amount", "expires_at"}]. An entry has the id of its currency.
    Json Listed() const;
    /// The same with the default chair, frame and so on, which everybody has.
    Json ListedWithDefaults() const;

private:
    Json EntryOf(const Json& currency, std::int64_t amount) const;
    void Save();

    Server& server_;
    std::int64_t player_;
    Json amounts_;
    Json loans_;  // the end of each, in milliseconds
};

}  // namespace practice
