/*
 * Resolves what the popup takes from the build and from the game's data: icons by key, captions,
 * and the store page to open. The caption methods fetch their phrases through the virtual Text, so
 * a build's own wording reaches them too, and it falls back to the built-in text key by key.
 * Opening a store depends on the running build's market and on the game having a link under that
 * market's key.
 */
#include "growth/ecosystem/kethra_config.h"

#include <cmath>

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"

using engine::Texts;

namespace growth::ecosystem {

// The first entry whose key matches, whatever its case, wins. An empty key or no match gives an
// empty sprite, which callers test before they replace a picture.
engine::Sprite KethraConfig::Lookup(const std::vector<Entry>& entries, const std::string& key) {
    if (key.empty()) return {};
    for (auto& entry : entries)
        if (engine::EqualsIgnoringCase(entry.key, key)) return engine::Sprite::Named(entry.sprite);
    return {};
}

std::string DefaultTextProvider::Text(const std::string& key) const { return Texts::Get("growth.bridge." + key); }

// A currency without a text of its own shows its raw name, without the amount.
std::string DefaultTextProvider::CurrencyName(const std::string& currency, int amount) const {
    const std::string key = "growth.currency." + engine::Lower(currency);
    return Texts::Has(key) ? Texts::Get(key, {std::to_string(amount)}) : currency;
}

std::string DefaultTextProvider::WinCaption(const Game& game) const {
    std::vector<std::string> amounts;
    for (auto& item : SumItems(game.WinRewards(), &PackageItem::Currency))
        if (!item.Currency.empty())
            amounts.push_back(fmt::format("{} {}", item.Amount, CurrencyName(item.Currency, item.Amount)));
    return amounts.empty() ? "" : Texts::Fill(Text("winRewardText"), {engine::Join(amounts, Text("and"))});
}

std::string DefaultTextProvider::PurchaseCaption(const Game& game) const {
    // Rounding to whole tenths first keeps stray digits out: 12.34 becomes 123 and reads "12.3",
    // while 5.0 becomes 50 and reads "5". Negative values count as 0.
    const long long tenths = std::llround(std::max(0.0, game.PurchaseRewardPercentage) * 10);
    const std::string decimal = tenths % 10 == 0 ? "" : "." + std::to_string(tenths % 10);
    return Texts::Fill(Text("purchaseRewardText"), {std::to_string(tenths / 10) + decimal});
}

std::string ConfigTextProvider::Text(const std::string& key) const {
    auto own = texts_.find(key);
    return own == texts_.end() || engine::IsBlank(own->second) ? DefaultTextProvider::Text(key) : own->second;
}

bool VornStoreLauncher::Open(const StoreLinks& downloadLinks) {
    using foundation::MarketType;
    static const std::map<MarketType, std::string> kStoreKeys{{MarketType::Bazaar, "cafebazaar"},
                                                              {MarketType::MYKET, "myket"},
                                                              {MarketType::GooglePlay_VAVUZ, "google_play"}};
    const auto market = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>().GetMarketType();
    // Tested before the lookup below, because at() throws for a market that is not in the map.
    if (!kStoreKeys.contains(market)) {
        foundation::LogWarning("[VornStoreLauncher] Market '{}' has no store key.", engine::EnumName(market));
        return false;
    }
    auto link = downloadLinks.find(kStoreKeys.at(market));
    if (link == downloadLinks.end() || link->second.empty()) {
        foundation::LogWarning("[VornStoreLauncher] No usable download link for market '{}'.",
                               engine::EnumName(market));
        return false;
    }
    foundation::ApplicationOpenUrlHelper::OpenUrl(link->second);
    return true;
}

}  // namespace growth::ecosystem
