#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/game_events.h"
#include "foundation/util/date_time.h"
#include "rewards/items/item_presentation.h"
#include "shop/payment/contract/sale_terms.h"

/// The offer for new players: a few packages, each bought once for money before its own deadline.
namespace shop {

enum class StarterPackColorTheme { Purple, Green, Golden, Blue, Grey };

using StarterPackItem = rewards::PlayerResource;

struct StarterPackPackageIdentity {
    int Id = 0;
    std::string Name, Sku, AdjustEventID;
};

struct StarterPackPackagePricing {
    int price = 0;            // what is paid, in toman
    int realPriceAmount = 0;  // before the discount
    bool hasDiscount = false;
    int discountPercentage = 0;
};

struct StarterPackPackageStatus {
    bool isPackageAvailableForPurchase = false;  // when the response came
    bool alreadyPurchased = false;
    std::vector<inventory::Currency> totalRewardCurrencies;  // "coin", then "gem"
};

struct StarterPackPackageVisual {
    std::string bannerText;
    std::string interAppBannerUrlImage, bannerUrlRedirectionLink;  // of a reward in the studio's other games
    StarterPackColorTheme colorTheme = StarterPackColorTheme::Grey;
};

struct StarterPackPackage {
    StarterPackPackageIdentity identity;
    std::vector<StarterPackItem> items;
    foundation::DateTime finishDateTime{};
    StarterPackPackageVisual visual;
    StarterPackPackagePricing pricing;
    StarterPackPackageStatus status;

    bool IsOpen() const { return status.isPackageAvailableForPurchase && !status.alreadyPurchased; }
    /// The status is that of the moment when the list was loaded, which may be hours ago.
    bool IsOnSale(foundation::DateTime now) const { return IsOpen() && finishDateTime > now; }
};

struct StarterPackRegistry {
    std::vector<StarterPackPackage> starterPackPackages;  // in the server's order
    foundation::DateTime starterPackExpireDateTime{};

    /// The first package that can be bought, or null.
    const StarterPackPackage* CurrentStage() const;
    bool IsActive(foundation::DateTime now) const { return now <= starterPackExpireDateTime && CurrentStage(); }
};

// The server's form

struct StarterPackItemDto {
    int Id = 0, Type = 0, Amount = 0;
    std::string Name, ImageId, ImageUrl;
    FIELDS(kSnakeCase, (Id, "currency.id"), (Type, "currency.type"), (Name, "currency.name"), Amount, ImageUrl,
           kLenient, (ImageId, "currency.image.id"))
};

struct StarterPackDto {
    int Id = 0, FinalPrice = 0;
    std::int64_t RemainingTime = 0;  // seconds
    double Price = 0, Discount = 0;  // 0.25 is 25 percent
    bool HasBought = false;
    std::string Name, Sku, AdjustEventId, InterAppBanner, BannerText, ColorTheme, BannerUrlRedirectionLink;
    std::vector<StarterPackItemDto> Items;
    FIELDS(kSnakeCase, Id, FinalPrice, RemainingTime, Price, Discount, HasBought, Name, Sku, AdjustEventId,
           InterAppBanner, Items, (BannerText, "badge.image.bannerText"), (ColorTheme, "config.colorTheme"),
           (BannerUrlRedirectionLink, "config.Banner_URL_Redirection_Link"))
};

struct StarterPackDataAdapter {
    static StarterPackRegistry Convert(const std::vector<StarterPackDto>& starterPackDtos, foundation::DateTime now);
};

/// Holds the account's starter pack.
class StarterPackContainer final : public engine::Object, public foundation::Service {
public:
    void Initialize(StarterPackRegistry registry);
    /// Doesn't wait for the server's next list.
    void MarkBought(int packageId);
    /// Empty until a request has succeeded.
    const StarterPackRegistry& RetrieveStarterPack() const { return *registry_; }

    engine::Event<> updated;

private:
    foundation::PerAccount<StarterPackRegistry> registry_;
};

struct StarterPackDataGetterRequestService {
    /// Fills the container. A failure leaves it as it was, and it stays empty while the server has the packs turned
    /// off.
    static engine::Task<foundation::LoadOutcome> SendStarterPackDataGetterRequest();
    /// How the server sells the package now. Nothing when it doesn't answer.
    static engine::Task<std::optional<payment::SaleTerms>> AskForTerms(int packageId);
};

/// For the reminders on the device: the deadlines of the packages that can be bought, on the server's clock. An empty
/// list withdraws the reminders.
struct StarterPackDeadlinesChanged : foundation::GameEvent {
    std::vector<foundation::DateTime> deadlines;
};

struct StarterPackNotificationService {
    /// Raises StarterPackDeadlinesChanged.
    static void SetOfflineNotification(const StarterPackRegistry& registry);
};

}  // namespace shop
