/*
 * Chooses the template from which a view is built. Cards are found by the exact class of their
 * package, parts of the page by a text within their class name, and the containers that hold these
 * tables by their own C++ type. The constructors fill the tables, and a search without a match
 * gives null.
 */
#include "shop/package/views/view_configs.h"

#include "engine/kernel/strings.h"
#include "shop/package/model/shop_package_model.h"

namespace shop {

// The whole name must match, in the same case. A new class of package needs a line here as well as
// an entry in viewConfigs.
std::type_index PackageTypeNamed(const std::string& name) {
    if (engine::IsBlank(name)) throw std::logic_error("viewConfigIdentifier is null or empty.");
    if (name == "CurrencyShopPackageModel") return typeid(CurrencyShopPackageModel);
    if (name == "DailyShopPackageModel") return typeid(DailyShopPackageModel);
    if (name == "LimitedShopPackageModel") return typeid(LimitedShopPackageModel);
    throw std::logic_error("No type found with name '" + name + "' inheriting from ShopPackageModel.");
}

std::type_index ShopPackageVornViewConfig::GetIdentifier() const { return PackageTypeNamed(viewConfigIdentifier); }

ShopPackageVornViewConfigContainer::ShopPackageVornViewConfigContainer()
    : viewConfigs{{{"ShopCard_Currency"}, "CurrencyShopPackageModel"},
                  {{"ShopCard_Daily"}, "DailyShopPackageModel"},
                  {{"ShopCard_Limited"}, "LimitedShopPackageModel"}} {}

const ShopPackageVornViewConfig* ShopPackageVornViewConfigContainer::GetViewConfig(
    std::type_index shopPackageType) const {
    // Names are turned into classes during the search, so an unknown identifier throws here once
    // the loop reaches it. The pointer given out leads into viewConfigs and holds only while that
    // list stays unchanged.
    for (auto& config : viewConfigs)
        if (config.GetIdentifier() == shopPackageType) return &config;
    VornViewConfigContainerProvider::LogMissingConfig(shopPackageType.name());
    return nullptr;
}

const VornViewConfig* VornShopSectionViewConfigContainer::GetViewConfig(const std::string& className) const {
    // A longer name fits too: "shop::DailyShopSection" contains "DailyShopSection". An empty text
    // would fit every class.
    for (auto& [config, type] : shopSectionViewBinding)
        if (className.find(type) != className.npos) return &config;
    return nullptr;
}

// The container for sections must stand before the one for subsections. The latter derives from
// the former, so GetContainer would otherwise return it to those who ask for sections.
VornViewConfigContainerProvider::VornViewConfigContainerProvider()
    : vornViewConfigContainers{
          std::make_shared<VornShopSectionViewConfigContainer>(
              std::vector<ShopSectionViewBinding>{{{"CurrencyShopSectionVornView"}, "CurrencyShopSection"},
                                                  {{"DailyShopSectionVornView"}, "DailyShopSection"},
                                                  {{"LimitedShopSectionVornView"}, "LimitedShopSection"},
                                                  {{"ShopComingSoonSectionVornView"}, "ShopComingSoonSection"}}),
          std::make_shared<VornShopSubSectionViewConfigContainer>(
              std::vector<ShopSectionViewBinding>{{{"CurrencyShopSubSectionVornView"}, "CurrencyShopSubSection"},
                                                  {{"DailyShopSubSectionVornView"}, "DailyShopSubSection"}}),
          std::make_shared<SupportSectionVornViewConfigContainer>()} {}

void VornViewConfigContainerProvider::LogMissingConfig(const std::string& typeName) {
    engine::errorLog("[VornViewConfigProvider] No View Config found for " + typeName);
}

}  // namespace shop
