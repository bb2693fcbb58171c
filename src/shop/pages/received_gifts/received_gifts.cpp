/*
 * Turns one page of the server's gift list into models that the popup can show. CreateModel reads
 * the raw entries one at a time, and GiftOf builds the package and the giver of each.
 */
#include "shop/pages/received_gifts/received_gifts.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "shop/pages/packages/package_converter.h"

namespace shop {
namespace {

struct PlayerDto {
    int Id = 0;
    std::string ZolvaneId, ProfileName, AvatarSlug;
    FIELDS(kSnakeCase, kLenient, Id, ZolvaneId, ProfileName, (AvatarSlug, "avatar.current"))
};

struct GiftPackageDto {
    int Id = 0;
    ShopPackageDto ShopPackage;
    PlayerDto FromPlayer;
    FIELDS(kSnakeCase, kRequired, Id, ShopPackage, kOptional, FromPlayer)  // nobody is named for the game's own gifts
};

// A package that comes back null is turned into an exception, so that the catch in CreateModel
// handles it just like an entry that can't be read.
ReceivedGiftModel GiftOf(const GiftPackageDto& gift) {
    PackagePtr package = ShopPackageAttributeAdapter(kReceivedGiftFormat).CreateModel(gift.ShopPackage);
    if (!package) throw std::runtime_error("its kind of package has no view");
    const PlayerDto& giver = gift.FromPlayer;
    const std::string name =
        engine::IsBlank(giver.ProfileName) ? engine::Texts::Get("shop_gifts.unnamed_giver") : giver.ProfileName;
    return {gift.Id, std::move(package), {giver.Id, giver.ZolvaneId, name, giver.AvatarSlug}};
}

}  // namespace

ReceivedGiftsPageModel ReceivedGiftModelAdapter::CreateModel(const GiftPackagesResponseDto& dto) {
    ReceivedGiftsPageModel page{.TotalReceivedGifts = dto.Count};
    if (dto.Count == 0) return page;
    for (const engine::Json& gift : dto.Results) {
        // The try sits inside the loop: with three entries and a bad second one, the page gets the
        // first and third, while the total stays 3.
        try {
            page.CurrentPageGifts.push_back(GiftOf(engine::FromJson<GiftPackageDto>(gift)));
        } catch (const std::exception& error) {
            engine::errorLog(std::string("A received gift was left out: ") + error.what());
        }
    }
    return page;
}

}  // namespace shop
