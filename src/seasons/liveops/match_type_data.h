#pragma once
#include "engine/kernel/record.h"

namespace seasons {

/// What winners and losers get: "items" of the server's packages.
struct PackageItem {
    std::string packageName, currencyName;
    int amount = 0, type = 0, priority = 0;  // type and priority are the currency's
    FIELDS(kLenient, (packageName, "name"), (currencyName, "currency.name"), amount, (type, "currency.type"),
           (priority, "currency.priority"))
};
struct MatchPackage {
    int id = 0, priority = 0;
    std::string name;
    std::vector<PackageItem> packageItem;
    FIELDS(id, name, priority, (packageItem, "items"))
    const PackageItem* GetItemByCurrencyName(const std::string& currency) const {
        for (auto& item : packageItem)
            if (item.currencyName == currency) return &item;
        return nullptr;
    }
};

/// A kind of match with all its rules, as features show it that bring their own: events.
struct MatchTypeData {
    int id = 0;
    std::string uuid, name;
    int maxPlayer = 0, minPlayer = 0, minXp = 0, maxCoin = 0, maxCup = 0;
    int entryCost = 0, godModeEntryCost = 0;  // the second with a game master at the table
    int godEntryCost = 0, godMinimumCup = 0;  // to be the game master
    int sharedRatio = 0;
    MatchPackage winnerPackage, loserPackage;
    engine::Json config;  // a list, or null
    int tagAsSpecialCost = 0, tagAsSpecialCurrencyId = 0;
};

}  // namespace seasons
