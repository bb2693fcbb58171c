#include "shop/pages/starterpack/starter_pack_package_presenter.h"

#include "engine/kernel/template.h"
#include "foundation/util/utility.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;

const engine::TypeOf<StarterPackItemPresenter> StarterPackItemPresenter::type{
    "Features.StarterPack.StarterPackItemPresenter",
    {Field("itemParent", &StarterPackItemPresenter::itemParent), Field("plusSign", &StarterPackItemPresenter::plusSign),
     Field("amount", &StarterPackItemPresenter::amount)}};

const engine::TypeOf<StarterPackRewardPresenter> StarterPackRewardPresenter::type{
    "Features.StarterPack.StarterPackRewardPresenter",
    {engine::Base<StarterPackItemPresenter>(),
     Field("detailPopupItemsBackground", &StarterPackRewardPresenter::detailPopupItemsBackground)}};

const engine::TypeOf<StarterPackPackagePresenter> StarterPackPackagePresenter::type{
    "Features.StarterPack.StarterPackPackagePresenter",
    {Field("starterPackPackagePresentation", &StarterPackPackagePresenter::starterPackPackagePresentation),
     Field("detailButton", &StarterPackPackagePresenter::detailButton),
     Field("packageItemContainer", &StarterPackPackagePresenter::packageItemContainer),
     Field("starterPackItemsParent", &StarterPackPackagePresenter::starterPackItemsParent)}};

void StarterPackItemPresenter::Setup(const StarterPackItem& item) {
    auto* currency = std::get_if<inventory::Currency>(&item);
    amount->GetNode().SetActive(currency);  // other pictures get its room
    if (currency) amount->SetText(ui::NumberText(currency->amount));
    engine::Guarded("starter pack item", [&] { rewards::PresentItem(item, *itemParent); });
}

void StarterPackItemPresenter::ShowPlusSignAbove() {
    constexpr double kAbove = 14;
    engine::Rect& sign = plusSign->rect;
    sign.anchorMin = sign.anchorMax = {0.5, 1};
    sign.position = {0, kAbove};
    ShowPlusSign();
}

void StarterPackRewardPresenter::Setup(const StarterPackItem& item, const StarterPackPackageArtConfig& art) {
    SetThemePicture(*detailPopupItemsBackground, art.DetailPopupItemsBackground);
    StarterPackItemPresenter::Setup(item);
}

void StarterPackPackagePresenter::Setup(const StarterPackPackage& package, Actions actions) {
    starterPackPackagePresentation->Setup(package, actions.onTimerEnd);
    starterPackPackagePresentation->purchaseButton->clicked.Add(actions.onClickToPurchase);
    detailButton->clicked.Add(actions.onClickOnPackageDetail);
    detailButton->interactable = package.IsOnSale(foundation::Utility::GetDateTimeUtc());
    SetThemePicture(*packageItemContainer, StarterPackPackageArtRepository::ArtOf(package).PackageItemContainer);
    for (auto& item : package.items) {
        const bool isFirst = starterPackItemsParent->Children().empty();
        auto& line = engine::Templates::Build<StarterPackItemPresenter>(*starterPackItemsParent);
        line.Setup(item);
        if (!isFirst) line.ShowPlusSign();
    }
}

}  // namespace shop
