#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/record.h"
#include "foundation/services/service_locator.h"

namespace inventory {

struct CurrencyImage {
    std::string Name;
    std::string Sprite;  // of the game's art
    FIELDS(Name, Sprite)
};

/// The pictures of the currencies, from configuration/CurrenciesImageConfig.json.
class CurrenciesImageConfig final : public engine::Object, public foundation::Service {
public:
    CurrenciesImageConfig();
    /// Of the first entry whose name is a part of `currencyName`, in any case; empty when there is none.
    engine::Sprite FindCurrencySprite(const std::string& currencyName) const;

    const std::vector<CurrencyImage> CurrencyImages;
};

}  // namespace inventory
