#include "shop/pages/starterpack/starter_pack_art.h"

#include "engine/draw/prepared_pictures.h"
#include "engine/view/graphics.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/utility.h"

namespace shop {

StarterPackPackageArtRepository::StarterPackPackageArtRepository() {
    foundation::FileConfigurer<StarterPackPackageArtRepository>("starter_pack_art").Configure(*this);
}

StarterPackPackageArtConfig StarterPackPackageArtRepository::GetConfigByTheme(StarterPackColorTheme theme) const {
    const auto found = std::ranges::find(starterPackPackageArtConfigs, engine::EnumName(theme),
                                         &StarterPackPackageArtConfig::ColorTheme);
    return found == starterPackPackageArtConfigs.end() ? StarterPackPackageArtConfig() : *found;
}

StarterPackPackageArtConfig StarterPackPackageArtRepository::ArtOf(const StarterPackPackage& package) {
    const bool isOnSale = package.IsOnSale(foundation::Utility::GetDateTimeUtc());
    return Get().GetConfigByTheme(isOnSale ? package.visual.colorTheme : StarterPackColorTheme::Grey);
}

void StarterPackPackageArtRepository::PrepareArtOf(const StarterPackPackage& package) {
    const StarterPackPackageArtConfig art = ArtOf(package);
    engine::PreparePictures({art.PackageBackground, art.TimerDetailBackground, art.TimerIcon, art.BannerLineSprite,
                             art.GiftBoxSprite, art.DiscountBackgroundSprite, art.LineOnPriceSprite,
                             art.PurchaseButtonSprite});
}

void SetThemePicture(engine::Image& image, const std::string& name) {
    if (name.empty()) return;
    engine::Sprite picture = engine::Sprite::Named(name);
    picture.left = image.sprite.left;
    picture.bottom = image.sprite.bottom;
    picture.right = image.sprite.right;
    picture.top = image.sprite.top;
    image.sprite = picture;
}

}  // namespace shop
