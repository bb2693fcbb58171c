#pragma once
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "ui/loading/loading_overlay.h"

/// What the older shop and the special offers have in common.
namespace shop::older {

enum class Overlay { Hidden, Shown };

/// The loading overlay for as long as it lives, if that is asked for.
class OptionalLoading {
public:
    explicit OptionalLoading(Overlay overlay) {
        if (overlay == Overlay::Shown) loading_.emplace(engine::Texts::Get("busy.shop"));
    }

private:
    std::optional<ui::Loading> loading_;
};

/// A text of the table older_shop.
inline std::string OlderShopText(const std::string& key, std::vector<std::string> arguments = {}) {
    return engine::Texts::Get("older_shop." + key, std::move(arguments));
}

/// Days, hours, minutes and seconds: "۰۱:۰۲:۰۳:۰۴". Never below zero.
std::string CountdownText(std::int64_t seconds);
bool NameContains(const std::string& name, std::string_view lowerCaseWord);
/// Whether the build's market is among these.
bool IsSoldHere(const std::vector<int>& markets);

void ShowPurchaseFailed();
void ShowPurchaseSuccessful();
void ShowLimitedOfferInfo();

}  // namespace shop::older
