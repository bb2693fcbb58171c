#pragma once
#include "foundation/services/service_locator.h"

namespace match {

struct ReduvOdVipCost {
    int Amount = 0;
    std::string CurrencyName;  // in lower case; empty when it is unknown
};

/// What the match types say about tagging. The lobby, which holds them, provides both.
struct ReduvOdVipCostProvider : foundation::Service {
    virtual ReduvOdVipCost GetTagAsSpecialCost(const std::string& matchType) = 0;
};
struct ReduvOdVipFeatureFlag : foundation::Service {
    virtual bool IsEnabled(const std::string& matchType) = 0;
};

}  // namespace match
