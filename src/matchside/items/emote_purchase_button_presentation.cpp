/*
 * Fills an emote button with its price, currency art and icon, and lists the names under which its
 * parts are registered.
 */
#include "matchside/items/emote_purchase_button_presentation.h"

#include "inventory/cosmetics/cosmetic_views.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace matchside {

const TypeOf<EmotePurchaseButtonPresentation> EmotePurchaseButtonPresentation::type{
    "Features.MatchItem.EmotePurchaseButtonPresentation",
    {Field("button", &EmotePurchaseButtonPresentation::button),
     Field("emoteImage", &EmotePurchaseButtonPresentation::emoteImage),
     Field("currencyAmountText", &EmotePurchaseButtonPresentation::currencyAmountText),
     Field("currencyImage", &EmotePurchaseButtonPresentation::currencyImage)}};

// Can be called again to show another emote on the same button, as it sets all three parts. The
// price's name selects the currency art, so a coupon passed as the price shows here as well.
void EmotePurchaseButtonPresentation::SetupEmote(const std::string& emoteName, const inventory::Currency& price,
                                                 const Sprite& currencyFallback) {
    currencyAmountText->SetText(ui::NumberText(price.amount));
    inventory::EmoteArt::SetCurrencyImage(*currencyImage, price.name, currencyFallback);
    inventory::EmoteArt::SetSendableEmoteIcon(*emoteImage, emoteName);
}

}  // namespace matchside
