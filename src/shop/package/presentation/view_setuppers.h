// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "shop/package/model/ports.h"
#include "shop/package/views/shop_package_vorn_view.h"

/// A plainer way to fill a card: at once, and without presenters.
namespace shop {

using ShopPackageViewSetupper = void (*)(const ShopPackageModel& model, ShopPackageVornView& view);

/// Shows the package's name, or hides its view.
void ShopPackageNameAttributeViewSetupper(const ShopPackageModel& model, ShopPackageVornView& view);

struct ShopPackageSetuppersBindingBuilder {
    /// Those of exactly that class.
    std::vector<ShopPackageViewSetupper> BuildSetuppers(std::type_index shopPackageType) const;

    std::map<std::type_index, std::vector<ShopPackageViewSetupper>> mapper{
        {typeid(ShopPackageModel), {ShopPackageNameAttributeViewSetupper}}};
};

class ShopPackageViewManager {
public:
    ShopPackageViewManager(ShopPackageVornViewFactory& viewFactory, ShopPackageSetuppersBindingBuilder bindings,
                           Logger& logger)
        : viewFactory_(&viewFactory), bindings_(std::move(bindings)), logger_(&logger) {}
    /// A setupper that fails is logged, and the next one runs.
    ShopPackageVornView* CreateShopPackageView(const ShopPackageModel& model, const ViewPlacement& placement) const;

private:
    engine::Ref<ShopPackageVornViewFactory> viewFactory_;
    ShopPackageSetuppersBindingBuilder bindings_;
    engine::Ref<Logger> logger_;
};

}  // namespace shop
