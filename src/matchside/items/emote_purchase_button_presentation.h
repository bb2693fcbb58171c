#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "inventory/wallet/inventory_wallet_container.h"

namespace matchside {

/// An emote with its price, in an emote menu.
class EmotePurchaseButtonPresentation final : public engine::Component {
public:
    static const engine::TypeOf<EmotePurchaseButtonPresentation> type;
    engine::Ref<engine::Button> button;

    /// The emote's icon appears once its animation is downloaded. A coupon shows its own art in place of
    /// `currencyFallback`.
    void SetupEmote(const std::string& emoteName, const inventory::Currency& price,
                    const engine::Sprite& currencyFallback);

private:
    engine::Ref<engine::Image> emoteImage;
    engine::Ref<engine::Label> currencyAmountText;
    engine::Ref<engine::Image> currencyImage;
};

}  // namespace matchside
