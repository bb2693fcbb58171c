/*
 * Describes the reply as nested records that are read from JSON. The top one holds the used items,
 * each with its purchase number, and the cost with what remains in the wallet. Where FIELDS has a
 * pair, its second part is the key to read in place of the member's name.
 */
#pragma once
#include "engine/kernel/record.h"

/// The main server's receipt for one use of an item.
namespace matchside {

struct MatchItemCurrency {
    int id = 0, type = 0, priority = 0;
    std::string name, image;
    FIELDS(kLenient, id, type, name, priority, image)
};

struct MatchItemCost {
    int Id = 0;
    MatchItemCurrency Currency;
    int PriceAmount = 0, Index = 0;  // the price step, from 1
    FIELDS(kLenient, kSnakeCase, Id, Currency, (PriceAmount, "amount"), Index)
};

struct MatchTypeForMatchItem {
    int Id = 0;
    std::string Name;
    FIELDS(kLenient, kSnakeCase, Id, Name)
};

// MatchTypes is a list although its key, "match_type", is singular.
struct MatchItemDto {
    struct MatchItemTypeDto {
        int Id = 0;
        std::string Uuid, Name;
        FIELDS(kLenient, kSnakeCase, Id, Uuid, Name)
    };
    int Id = 0, Amount = 0;
    MatchItemTypeDto Type;
    std::vector<MatchTypeForMatchItem> MatchTypes;
    std::vector<MatchItemCost> Costs;
    std::string Uuid, Name;
    // Kept as raw JSON, so entries of differing shapes can stand side by side.
    std::vector<engine::Json> Configs;
    std::optional<MatchItemCurrency> ConsumableMatchItemToken;  // its coupon
    FIELDS(kLenient, kSnakeCase, Id, Type, (MatchTypes, "match_type"), Costs, Uuid, Name, Amount, Configs,
           (ConsumableMatchItemToken, "token_currency"))
};

struct SingleMatchItemPurchasingData {
    MatchItemDto Item;
    int PurchaseNumber = 0;  // of this item, in this match
    FIELDS(kLenient, kSnakeCase, Item, PurchaseNumber)
};

// Its keys are matched by kIgnoreCase, while the records that contain it use kSnakeCase.
struct CountableCurrency {
    int ID = 0, Type = 0, Amount = 0;
    std::string Name;
    FIELDS(kLenient, kIgnoreCase, ID, Type, Name, Amount)
};

struct PurchaseCostData {
    int WalletAmount = 0;  // what is left
    CountableCurrency Currency;
    FIELDS(kLenient, kSnakeCase, WalletAmount, Currency)
};

// A reply has the form {"items": [{"item": {...}, "purchase_number": 2}], "purchase_cost":
// {"wallet_amount": 150, "currency": {...}}}.
struct MatchItemPurchasingData {
    std::vector<SingleMatchItemPurchasingData> MatchItemsPurchasingDto;
    PurchaseCostData PurchaseCost;
    FIELDS(kLenient, kSnakeCase, (MatchItemsPurchasingDto, "items"), PurchaseCost)
};

}  // namespace matchside
