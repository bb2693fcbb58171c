#pragma once
#include "foundation/services/state_service.h"
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace engine {
class Image;
}

namespace shop {

/// The look of one colour theme: pictures by their names, and the colours of two groups of texts. What is left out
/// stays as the template has it.
struct StarterPackPackageArtConfig {
    std::string ColorTheme;
    std::string TimerFontMaterial, RealPriceSectionFontMaterial;
    std::string PackageBackground, PackageItemContainer, TimerIcon, TimerDetailBackground, BannerLineSprite;
    std::string GiftBoxSprite, DiscountBackgroundSprite, LineOnPriceSprite, PurchaseButtonSprite;
    std::string DetailPopupBackground, DetailPopupItemsBackground, TimerDetailInfoPopupBackground;
    FIELDS(ColorTheme, TimerFontMaterial, RealPriceSectionFontMaterial, PackageBackground, PackageItemContainer,
           TimerIcon, TimerDetailBackground, BannerLineSprite, GiftBoxSprite, DiscountBackgroundSprite,
           LineOnPriceSprite, PurchaseButtonSprite, DetailPopupBackground, DetailPopupItemsBackground,
           TimerDetailInfoPopupBackground)
};

/// From configuration/starter_pack_art.json.
struct StarterPackPackageArtRepository final : foundation::StateService<StarterPackPackageArtRepository> {
    StarterPackPackageArtRepository();
    /// An empty config for a theme that has none.
    StarterPackPackageArtConfig GetConfigByTheme(StarterPackColorTheme theme) const;
    /// That of the package's own theme, or the grey one when it can't be bought.
    static StarterPackPackageArtConfig ArtOf(const StarterPackPackage& package);
    /// Decodes what the package's card shows on another thread.
    static void PrepareArtOf(const StarterPackPackage& package);

    std::vector<StarterPackPackageArtConfig> starterPackPackageArtConfigs;
    FIELDS(starterPackPackageArtConfigs)
};

/// Puts a picture of a theme in the template's place. It stretches between the same corners.
void SetThemePicture(engine::Image& image, const std::string& name);

}  // namespace shop
