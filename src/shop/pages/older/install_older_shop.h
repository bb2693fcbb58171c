#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/template.h"
#include "foundation/services/state_service.h"

namespace shop::older {

/// From configuration/shop_page.json.
struct ShopPageSettings final : foundation::StateService<ShopPageSettings> {
    ShopPageSettings();

    bool useOlderPage = false;
    std::vector<std::string> homePlaces;  // the web site's build sells only in time zones with these names
    FIELDS(useOlderPage, homePlaces)
};

/// The home scene, with the older shop page in the redesigned one's place if the settings ask for it.
engine::Template WithChosenShopPage(const engine::Template& scene);

void InstallOlderShop();

}  // namespace shop::older
