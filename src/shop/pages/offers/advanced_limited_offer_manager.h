#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"

/// Scheduled offers that bring the design of their own popup, as the older shop page reads them.
namespace shop {

/// The design of an offer.
using ALOModel = engine::Json;

struct OfferItem {
    std::string Name, CurrencyId, CurrencyName, CurrencyImageId, UnitName;
    int Amount = 0, CurrencyType = 0;
    double Price = 0, DisplayAmount = 0, DisplayPrice = 0, DisplayDiscount = 0;
    FIELDS(kSnakeCase, Name, Amount, Price, DisplayAmount, DisplayPrice, DisplayDiscount,
           (CurrencyName, "currency.name"), (CurrencyType, "currency.type"), (UnitName, "unit.name"), kLenient,
           (CurrencyId, "currency.id"), (CurrencyImageId, "currency.image.id"))
};

struct AdvancedOfferShopPackage {
    int Id = 0, Priority = 0, Type = 0;
    double Price = 0, Discount = 0, DisplayPrice = 0;
    std::string Name, Badge, Sku, AdjustEventId, SupportType, StartTime, ExpiredAt;
    bool OneOff = false;
    std::optional<int> Count;
    std::vector<OfferItem> Items;
    ALOModel AloModel;
    std::vector<int> Market;  // the stores in which it is sold
    FIELDS(kSnakeCase, Id, Priority, Type, Price, Discount, DisplayPrice, Name, Badge, Sku, AdjustEventId, SupportType,
           StartTime, ExpiredAt, OneOff, Count, Items, (AloModel, "image"), kRequired, Market)
};

struct AdvancedOfferResponse {
    int Id = 0;  // of the schedule
    std::string StartOfferAt, EndOfferAt, NextOfferTime;
    int TotalUseLimit = 0, PerPlayerUseLimit = 0, TotalOffers = 0, Turn = 0;
    shop::AdvancedOfferShopPackage AdvancedOfferShopPackage;
    FIELDS(kSnakeCase, kIgnoreCase, Id, StartOfferAt, EndOfferAt, NextOfferTime, TotalUseLimit, PerPlayerUseLimit,
           (TotalOffers, "offer_turn.total_offers"), (Turn, "offer_turn.turn"), kRequired, AdvancedOfferShopPackage)
};

/// Holds the offers of this build's store, and remembers on the device which of them the player has bought.
class AdvancedLimitedOfferManager final : public engine::Object, public foundation::Service {
public:
    static constexpr const char* BoughtOffersDatabaseId = "BoughtOffers";
    enum class Overlay { Hidden, Shown };

    AdvancedLimitedOfferManager();

    /// False, and nothing changes, when the request fails. A list that can't be read counts as empty.
    engine::Task<bool> GetAllAdvancedLimitedOffersFromServer(Overlay overlay = Overlay::Hidden);
    /// Replaces what the device remembers by the server's records.
    engine::Task<bool> GetAllPurchasedAdvancedLimitedOffersFromServer(Overlay overlay = Overlay::Hidden);

    const std::vector<AdvancedOfferResponse>& GetAdvancedLimitedOffers() const { return *offers_; }
    bool IsThereAnyAdvancedLimitedOffer() const { return !offers_->empty(); }
    static void SaveToBoughtOfferId(const AdvancedOfferResponse& offer);
    static bool IsOfferBought(const AdvancedOfferResponse& offer);

private:
    foundation::PerAccount<std::vector<AdvancedOfferResponse>> offers_;
};

/// For those who design offers: turns a design into its JSON, and back.
struct ALOModelJsonCreator {
    std::string input, output;
    ALOModel aloModel;

    void GenerateJson() { output = engine::ToJson(aloModel).Text(); }
    void ImportJson() { aloModel = engine::FromJson<ALOModel>(engine::Json::Parse(input)); }
};

}  // namespace shop
