/*
 * Fills a currency counter with its amount, picture and optional button. The Setup that takes a
 * name runs the shorter one first and then hands the image to EmoteArt.
 */
#include "inventory/wallet/wallet_currency_presentation.h"

#include "inventory/cosmetics/cosmetic_views.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace inventory {

const TypeOf<WalletCurrencyPresentation> WalletCurrencyPresentation::type{
    "Features.PlayerAssets.Wallet.WalletCurrencyPresentation",
    {Field("currencyAmountText", &WalletCurrencyPresentation::currencyAmountText),
     Field("currencyImage", &WalletCurrencyPresentation::currencyImage),
     Field("plusButton", &WalletCurrencyPresentation::plusButton)}};

void WalletCurrencyPresentation::Setup(int currencyAmount, const Sprite& picture, std::optional<Plus> plus) {
    if (plus) plusButton->SetClick(this, plus->action);
    plusButton->GetNode().SetActive(plus.has_value());
    currencyAmountText->SetText(ui::NumberText(currencyAmount));
    // A counter can be set up again for another currency, so emote art from an earlier Setup is
    // called off before the new picture goes in.
    EmoteArt::CancelEmoteArt(*currencyImage);
    currencyImage->sprite = picture;
}

void WalletCurrencyPresentation::Setup(int currencyAmount, const std::string& currencyName, const Sprite& picture,
                                       std::optional<Plus> plus) {
    // Must come before SetCurrencyImage, because this Setup cancels emote art and writes the plain
    // picture, which would undo the choice made there.
    Setup(currencyAmount, picture, std::move(plus));
    EmoteArt::SetCurrencyImage(*currencyImage, currencyName, picture);
}

}  // namespace inventory
