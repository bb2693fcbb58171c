#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/load_outcome.h"
#include "shop/pages/offers/offer_events.h"
#include "shop/pages/older/older_shop_tools.h"

namespace shop {

/// A package for money with artwork of its own.
struct SpecialOfferData {
    int packageId = 0;
    std::string offerId;  // of this run of the offer
    float realValue = 0, discountedValue = 0, discount = 0;
    std::string sku, packageType, adjustEventId, currencyIconId;
    bool freeBadgeAvatar = false, freeBadgeSticker = false, freeBadgeShop = false, isAvatarActive = true;
    std::string backgroundUrl, presenterUrl, iconTitle, popupTitleUrl, popupTitleBgUrl, popupAvatarBannerUrl,
        popupDiscription;
    FIELDS(kSnakeCase, kLenient, (packageId, "id"), (offerId, "image.offer_id"), (realValue, "display_price"),
           (discountedValue, "price"), discount, sku, (packageType, "type_display_value"), adjustEventId,
           (currencyIconId, "image.id"), (freeBadgeAvatar, "image.freebadge_avatar"),
           (freeBadgeSticker, "image.freebadge_sticker"), (freeBadgeShop, "image.freebadge_shop"),
           (isAvatarActive, "image.is_avatar_active"), (backgroundUrl, "image.background_url"),
           (presenterUrl, "image.presenter_url"), (iconTitle, "image.icon_title"),
           (popupTitleUrl, "image.popup_title_url"), (popupTitleBgUrl, "image.popup_title_bg_url"),
           (popupAvatarBannerUrl, "image.popup_avatar_banner_url"), (popupDiscription, "image.popup_description"))

    /// Both are an occasional offer's end in Unix seconds, or the seconds that the starter pack has left.
    std::int64_t expireAt = 0, remainingTime = 0;
    int coinAmount = 0, gemAmount = 0;
    std::vector<std::string> avatarIds, stickerIds, decorativeImageUrls, tableItemImageUrls;
    std::map<std::string, std::string> loans;  // how long the player has what is only lent, by its id or picture
};

// For the reminder that an offer is about to end.
struct SpecialOfferSeen : foundation::GameEvent {
    explicit SpecialOfferSeen(std::string offerId) : offerId(std::move(offerId)) {}
    std::string offerId;
};
struct SpecialOfferBought : foundation::GameEvent {
    explicit SpecialOfferBought(std::string offerId) : offerId(std::move(offerId)) {}
    std::string offerId;
};

/// Holds the occasional offer and the starter pack in its older form. A failed fetch keeps what was held.
class SpecialOfferManager final : public engine::Object, public foundation::Service {
public:
    using Offer = std::optional<SpecialOfferData>;

    engine::Task<foundation::LoadOutcome> GetSpecialOfferItemsRequest(older::Overlay overlay);
    engine::Task<foundation::LoadOutcome> GetStarterPackItemsRequest(older::Overlay overlay);
    const Offer& GetSpecialOfferData() const { return *specialOfferData_; }
    const Offer& GetStarterPackData() const { return *starterPackData_; }
    bool IsSpecialOfferAvailable() const { return specialOfferData_->has_value(); }
    bool IsStarterPackAvailable() const { return starterPackData_->has_value(); }

    /// After each successful fetch of the occasional offer.
    engine::Event<> fetched;

private:
    foundation::PerAccount<Offer> specialOfferData_, starterPackData_;
};

}  // namespace shop
