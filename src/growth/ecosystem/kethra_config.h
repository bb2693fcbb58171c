#pragma once
#include "engine/draw/sprite.h"
#include "growth/ecosystem/model.h"

namespace growth::ecosystem {

/// What the build sets for the popup: configuration/kethra.json.
struct KethraConfig {
    struct Entry {
        std::string key, sprite;
        FIELDS(key, sprite)
    };
    std::vector<Entry> gameIcons, currencyIcons;
    std::map<std::string, std::string> texts;  // in place of those of "growth.bridge", by the same keys
    std::string tooltipSprite, tooltipText;
    double tooltipDurationSeconds = 3;
    FIELDS(gameIcons, currencyIcons, texts, tooltipSprite, tooltipText, tooltipDurationSeconds)

    engine::Sprite GameIcon(const std::string& prefix) const { return Lookup(gameIcons, prefix); }
    engine::Sprite CurrencyIcon(const std::string& currency) const { return Lookup(currencyIcons, currency); }

private:
    static engine::Sprite Lookup(const std::vector<Entry>& entries, const std::string& key);
};

/// The built-in texts.
class DefaultTextProvider {
public:
    virtual ~DefaultTextProvider() = default;
    virtual std::string Text(const std::string& key) const;                   // "popupTitle", "footer" and so on
    std::string CurrencyName(const std::string& currency, int amount) const;  // "gem" for one, "gems" for more
    /// What a win in that game brings; empty when it brings nothing.
    std::string WinCaption(const Game& game) const;
    std::string PurchaseCaption(const Game& game) const;
};

/// The build's own texts, where they are not blank.
class ConfigTextProvider final : public DefaultTextProvider {
public:
    explicit ConfigTextProvider(const KethraConfig& config) : texts_(config.texts) {}
    std::string Text(const std::string& key) const override;

private:
    std::map<std::string, std::string> texts_;
};

namespace VornStoreLauncher {
/// Opens the page in this build's store. False, and a warning in the log, when there is none.
bool Open(const StoreLinks& downloadLinks);
}  // namespace VornStoreLauncher

}  // namespace growth::ecosystem
