/*
 * Fills the two places on a package card that tell which supporter tier it sells: a ribbon and a
 * badge. Each is built from a prefab into its container, and its picture is loaded in the
 * background, so Setup returns before the pictures are there. Texts, pictures and panels come from
 * the SupporterTiers service, and without it nothing is built or opened.
 */
#include "shop/pages/support/support_section.h"

#include "engine/kernel/template.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"

namespace shop {

using foundation::ServiceLocator;

namespace {

engine::Task<> SetSupportPicture(engine::Image& image, engine::Task<ImageAsset> load) {
    const ImageAsset picture = co_await load;
    // Without an icon the prefab's own sprite stays.
    if (picture.Icon) image.sprite = picture.Icon;
}

/// A card is reused, so the place may still hold the element of an earlier package.
engine::Node& BuildSupportElement(const VornViewConfig& config, const ViewPlacement& placement) {
    placement.container->DestroyChildren();
    return engine::Templates::Build(config.ViewPrefab, *placement.container);
}

}  // namespace

void SupportSectionViewSetuperImplementation::Setup(const std::string& supportType,
                                                    const ViewPlacement& purchaseTypePlacement,
                                                    const ViewPlacement& supportTypePlacement) {
    auto* tiers = ServiceLocator::TryFind<SupporterTiers>();
    if (!tiers) return;

    const SupportSectionVornViewConfigContainer configs;
    engine::Node& ribbon = BuildSupportElement(configs.ribbonViewConfig, purchaseTypePlacement);
    const auto label = tiers->FindTierLabel(supportType);
    ribbon.FindBelow<engine::Label>()->SetText(label.value_or(""));
    // A support type without a tier name hides the whole ribbon, while the badge is still built.
    ribbon.SetActive(label.has_value());
    SetSupportPicture(*ribbon.Find<engine::Image>(), tiers->GetRibbonAsset(supportType)).Forget();

    engine::Node& badge = BuildSupportElement(configs.supportBadgeViewConfig, supportTypePlacement);
    SetSupportPicture(*badge.Find<engine::Image>(), tiers->GetBadgeAsset(supportType)).Forget();
    // The service is looked up at the click, so the handler holds no pointer to it.
    badge.Find<engine::Button>()->clicked.Add(this,
                                              [] { ServiceLocator::Find<SupporterTiers>().PresentSupportInfoPanel(); });
}

void SupporterPanelOpenerImplementation::OpenSupporterPanel() {
    if (auto* tiers = ServiceLocator::TryFind<SupporterTiers>()) tiers->PresentSubmitSupporterPanel();
}

}  // namespace shop
