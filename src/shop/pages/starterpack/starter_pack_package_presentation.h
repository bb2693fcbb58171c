#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace shop {

/// The look of one colour theme.
struct StarterPackPackageArtConfig {
    std::string PackageBackground, DetailPopupBackground, GiftBoxSprite;
    engine::Color TimerColor;
};

struct StarterPackPackageArtRepository {
    static StarterPackPackageArtConfig GetConfigByTheme(StarterPackColorTheme theme);
};

/// One of a package's goods on a card, with the amount of a currency.
class StarterPackItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<StarterPackItemPresenter> type;
    void Setup(const StarterPackItem& item);
    void ShowPlusSign() { plusSign->SetActive(true); }

private:
    engine::Ref<engine::Node> itemParent, plusSign;
    engine::Ref<engine::Label> amount;
};
/// The same in the detail popup, from the template of this name.
using StarterPackRewardPresenter = StarterPackItemPresenter;

/// One package, as a card of the list or as the body of its detail popup: name, contents, price, state and countdown.
class StarterPackPackagePresentation final : public engine::Component {
public:
    static const engine::TypeOf<StarterPackPackagePresentation> type;
    /// `onTimerEnd` runs when the time of a package that could be bought runs out on the screen.
    void Setup(const StarterPackPackage& package, engine::Callback<void()> onTimerEnd);

    engine::Ref<engine::Button> purchaseButton;
    engine::Ref<engine::Button> detailButton;  // on a card

private:
    void ShowArt(StarterPackColorTheme theme);
    void ShowPrice(const StarterPackPackagePricing& pricing);
    void ShowItems(const std::vector<StarterPackItem>& items);
    void ShowTimeLeft(foundation::TimeSpan left);
    engine::Task<> CountDown(foundation::DateTime finish, engine::Callback<void()> onEnd);

    bool isDetail = false;
    engine::Ref<engine::Image> packageBackground, giftBox;
    engine::Ref<engine::Label> packageNameText, bannerText, days, hours, minutes;
    engine::Ref<engine::Label> discountText, realPriceText, finalPriceText;
    engine::Ref<engine::Node> discountSection, realPriceSection, soldOutSection, alreadyPurchased, itemsParent;
    std::optional<engine::Task<>> countdown_;
};

}  // namespace shop
