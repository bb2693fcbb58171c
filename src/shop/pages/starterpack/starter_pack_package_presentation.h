#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/pages/starterpack/starter_pack_art.h"
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace shop {

/// What the card and the detail popup of a package both show: name, price, state and countdown, in the colours of its
/// theme.
class StarterPackPackagePresentation final : public engine::Component {
public:
    static const engine::TypeOf<StarterPackPackagePresentation> type;
    /// `onTimerEnd` runs when the time of a package that could be bought runs out on the screen.
    void Setup(const StarterPackPackage& package, engine::Callback<void()> onTimerEnd);

    engine::Ref<engine::Button> purchaseButton;

private:
    void ShowArt(const StarterPackPackageArtConfig& art);
    void ShowPrice(const StarterPackPackagePricing& pricing);
    void ShowTimeLeft(foundation::TimeSpan left);
    engine::Task<> CountDown(foundation::DateTime finish, engine::Callback<void()> onEnd);

    bool isDetail = false;
    engine::Ref<engine::Image> packageBackground, timerBackground, timerIcon, bannerLine, giftBox;
    engine::Ref<engine::Image> discountSection, lineOnPrice, purchaseButtonImage;
    engine::Ref<engine::Label> packageNameText, bannerText, days, hours, minutes;
    engine::Ref<engine::Label> daysDetailText, hoursDetailText, minutesDetailText;
    engine::Ref<engine::Label> discountText, realPriceText, realPriceCurrencyNameText, finalPriceText;
    engine::Ref<engine::Node> realPriceSection, soldOutSection, alreadyPurchased;
    std::optional<engine::Task<>> countdown_;
};

}  // namespace shop
