#include "shop/pages/received_gifts/received_gifts.h"

#include "shop/pages/packages/package_converter.h"

namespace shop {
namespace {

struct PlayerDto {
    int Id = 0;
    std::string ZolvaneId, ProfileName, AvatarSlug;
    FIELDS(kSnakeCase, Id, ZolvaneId, ProfileName, kRequired, (AvatarSlug, "avatar.current"))
};

struct GiftPackageDto {
    int Id = 0;
    ShopPackageDto ShopPackage;
    PlayerDto FromPlayer;
    FIELDS(kSnakeCase, kRequired, Id, ShopPackage, FromPlayer)
};

ReceivedGiftModel GiftOf(const GiftPackageDto& gift) {
    PackagePtr package = ShopPackageAttributeAdapter(kReceivedGiftFormat).CreateModel(gift.ShopPackage);
    if (!package) throw std::runtime_error("its kind of package has no view");
    const PlayerDto& giver = gift.FromPlayer;
    return {gift.Id, std::move(package), {giver.Id, giver.ZolvaneId, giver.ProfileName, giver.AvatarSlug}};
}

}  // namespace

ReceivedGiftsPageModel ReceivedGiftModelAdapter::CreateModel(const GiftPackagesResponseDto& dto) {
    ReceivedGiftsPageModel page{.TotalReceivedGifts = dto.Count};
    if (dto.Count == 0) return page;
    for (const engine::Json& gift : dto.Results) {
        try {
            page.CurrentPageGifts.push_back(GiftOf(engine::FromJson<GiftPackageDto>(gift)));
        } catch (const std::exception& error) {
            engine::errorLog(std::string("A received gift was left out: ") + error.what());
        }
    }
    return page;
}

}  // namespace shop
