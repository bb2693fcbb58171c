/*
 * Lets the older shop page stand in for the redesigned one. ShopPageSettings holds the choice,
 * which a developer option can flip at run time, and WithChosenShopPage reads it whenever a scene
 * is passed through, so a flip shows only in templates made afterwards. InstallOlderShop
 * separately registers the managers behind the page.
 */
#include "shop/pages/older/install_older_shop.h"

#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "shop/pages/advanced_offer/advanced_limited_offer_manager.h"
#include "shop/pages/older/popup_cosmetic_purchase_preview.h"
#include "shop/pages/older/shop_manager.h"

namespace shop::older {
namespace {

void PutInOlderPage(engine::Json& node) {
    if (node["template"] == "RedesignedShopPage") node.Set("template", "Shop_Page");
    if (!node.Has("children")) return;
    // The children are edited in a local copy, so they must be written back after the loop or the
    // replacements deeper down would be lost.
    engine::Json children = node["children"];
    for (auto& child : children.MutableItems())
        PutInOlderPage(child);
    node.Set("children", std::move(children));
}

void SwitchShopPage() { ShopPageSettings::Get().useOlderPage = !ShopPageSettings::Get().useOlderPage; }

void ShowSamplePurchaseResult() {
    if (auto* popup = foundation::Popups().OpenPopup<Popup_PurchaseResult>()) popup->Setup(true);
}

const devtools::DevelopmentOptionsDefinition kOlderShopOptions{
    "Features.Shop.OlderShopDevOptions",
    {{"Shop", "Switch Shop Page After Next Match", SwitchShopPage},
     {"Shop", "Show Purchase Result", ShowSamplePurchaseResult}}};

}  // namespace

ShopPageSettings::ShopPageSettings() { foundation::FileConfigurer<ShopPageSettings>("shop_page").Configure(*this); }

engine::Template WithChosenShopPage(const engine::Template& scene) {
    // Without the setting the scene comes back untouched; otherwise only a copy of its source is
    // rewritten.
    if (!ShopPageSettings::Get().useOlderPage) return scene;
    engine::Json source = scene.Source();
    PutInOlderPage(source);
    return engine::Template(std::move(source));
}

void InstallOlderShop() { foundation::AddServices<ShopManager, LimitedOfferManager, AdvancedLimitedOfferManager>(); }

}  // namespace shop::older
