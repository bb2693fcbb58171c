#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"

namespace inventory {

/// A counter of one currency: its picture, the amount, and perhaps a button to get more.
class WalletCurrencyPresentation final : public engine::Component {
public:
    static const engine::TypeOf<WalletCurrencyPresentation> type;
    struct Plus {
        engine::Callback<void()> action;
    };

    /// Without `plus` the button is hidden.
    void Setup(int currencyAmount, const engine::Sprite& picture, std::optional<Plus> plus = {});
    /// An emote's coupon shows that emote's art in place of `picture`.
    void Setup(int currencyAmount, const std::string& currencyName, const engine::Sprite& picture,
               std::optional<Plus> plus = {});

private:
    engine::Ref<engine::Label> currencyAmountText;
    engine::Ref<engine::Image> currencyImage;
    engine::Ref<engine::Button> plusButton;
};

}  // namespace inventory
