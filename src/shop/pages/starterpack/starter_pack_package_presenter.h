#pragma once
#include "shop/pages/starterpack/starter_pack_package_presentation.h"

namespace shop {

/// One of a package's goods on a card, with the amount of a currency.
class StarterPackItemPresenter : public engine::Component {
public:
    static const engine::TypeOf<StarterPackItemPresenter> type;
    void Setup(const StarterPackItem& item);
    void ShowPlusSign() { plusSign->SetActive(true); }
    /// For a thing that stands alone in its row.
    void ShowPlusSignAbove();

private:
    engine::Ref<engine::Node> itemParent, plusSign;
    engine::Ref<engine::Label> amount;
};

/// The same in the detail popup: larger, and on a plate in the package's colours.
class StarterPackRewardPresenter final : public StarterPackItemPresenter {
public:
    static const engine::TypeOf<StarterPackRewardPresenter> type;
    void Setup(const StarterPackItem& item, const StarterPackPackageArtConfig& art);

private:
    engine::Ref<engine::Image> detailPopupItemsBackground;
};

/// One package as a card of the list, with its goods in a row.
class StarterPackPackagePresenter final : public engine::Component {
public:
    struct Actions {
        engine::Callback<void()> onClickToPurchase, onClickOnPackageDetail, onTimerEnd;
    };

    static const engine::TypeOf<StarterPackPackagePresenter> type;
    void Setup(const StarterPackPackage& package, Actions actions);

    engine::Ref<engine::Button> detailButton;

private:
    engine::Ref<StarterPackPackagePresentation> starterPackPackagePresentation;
    engine::Ref<engine::Image> packageItemContainer;
    engine::Ref<engine::Node> starterPackItemsParent;
};

}  // namespace shop
