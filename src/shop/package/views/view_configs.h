#pragma once
#include <string>
#include <typeindex>
#include <vector>

#include "engine/kernel/node.h"
#include "shop/package/model/shop_package_model.h"

namespace shop {

/// Where a view is built: `ViewPlacement{&grid}`.
struct ViewPlacement {
    engine::Ref<engine::Node> container;
};

/// Names the template of a view.
struct VornViewConfig {
    std::string ViewPrefab;
};

/// The card of one class of package.
struct ShopPackageVornViewConfig : VornViewConfig {
    std::string viewConfigIdentifier;  // the name of the class: "DailyShopPackageModel"
    std::type_index GetIdentifier() const;
};

/// For packages of any class.
struct CurrencyVornViewConfig : VornViewConfig {
    static std::type_index GetIdentifier() { return typeid(ShopPackageModel); }
};

/// The class of package with that name. Throws for a blank or an unknown name.
std::type_index PackageTypeNamed(const std::string& name);

struct VornViewConfigContainer : Polymorphic {};

struct ShopPackageVornViewConfigContainer : VornViewConfigContainer {
    /// The shop's own cards.
    ShopPackageVornViewConfigContainer();
    /// Null, and an error in the log, for a class that has no card.
    const ShopPackageVornViewConfig* GetViewConfig(std::type_index shopPackageType) const;

    std::vector<ShopPackageVornViewConfig> viewConfigs;
};

/// The template of a part of the page: it serves the classes whose names contain the text.
struct ShopSectionViewBinding {
    VornViewConfig vornViewConfig;
    std::string shopSectionViewType;
};
struct VornShopSectionViewConfigContainer : VornViewConfigContainer {
    explicit VornShopSectionViewConfigContainer(std::vector<ShopSectionViewBinding> bindings)
        : shopSectionViewBinding(std::move(bindings)) {}
    /// The first that fits, or null.
    const VornViewConfig* GetViewConfig(const std::string& className) const;
    std::vector<ShopSectionViewBinding> shopSectionViewBinding;
};
struct VornShopSubSectionViewConfigContainer : VornShopSectionViewConfigContainer {
    using VornShopSectionViewConfigContainer::VornShopSectionViewConfigContainer;
};
/// The two elements of a package that sells a supporter tier.
struct SupportSectionVornViewConfigContainer : VornViewConfigContainer {
    VornViewConfig ribbonViewConfig{"Shop_Support_Ribbon"}, supportBadgeViewConfig{"Shop_Support_Badge"};
};

/// Finds containers of configs by their class.
struct VornViewConfigContainerProvider {
    /// With the shop's own containers.
    VornViewConfigContainerProvider();
    /// The first that is a T; else null, and an error in the log.
    template <class T> const T* GetContainer() const {
        for (auto& container : vornViewConfigContainers)
            if (auto* found = container->As<T>()) return found;
        LogMissingConfig(typeid(T).name());
        return nullptr;
    }
    static void LogMissingConfig(const std::string& typeName);

    std::vector<std::shared_ptr<const VornViewConfigContainer>> vornViewConfigContainers;
};

}  // namespace shop
