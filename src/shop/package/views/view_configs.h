#pragma once
#include <string>
#include <typeindex>
#include <vector>

#include "engine/kernel/node.h"
#include "shop/util/polymorphic.h"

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

/// Finds containers of configs by their class.
struct VornViewConfigContainerProvider {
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
