/*
 * Holds what the season's screens show, in the form the adapter has prepared, and keeps it per
 * account. The getter service replaces the whole record through Initialize, and screens read it
 * through SeasonPages. The records also carry the small rules that depend on their values, such as
 * discounts and which package sells a plan.
 */
#pragma once
#include "seasons/pass/model/season_pass_model.h"

namespace seasons {

struct SeasonPassPlanPrice {
    static constexpr double PriceEpsilon = 0.001;
    double Price = 0;         // before any discount
    double DisplayPrice = 0;  // what the player pays

    // Also true when no price was received at all, since both values start at 0; HasPrice tells
    // the two apart.
    bool IsFree() const { return DisplayPrice < PriceEpsilon; }
    bool HasPrice() const { return Price > 0 || DisplayPrice > 0; }
    // The epsilon keeps rounding noise from showing as a second price. A DisplayPrice above Price
    // passes here too, and only IsOnSale rules it out.
    bool HasOriginalPrice() const { return Price > 0 && std::abs(DisplayPrice - Price) > PriceEpsilon; }
    // Implies Price > 0, which DiscountPercentage needs for its division. Price 10 with
    // DisplayPrice 7.5 gives 25; 8 with 7 gives 12.5, which becomes 12.
    bool IsOnSale() const { return HasOriginalPrice() && DisplayPrice < Price; }
    /// Halves go to the even neighbour.
    int DiscountPercentage() const { return IsOnSale() ? int(std::nearbyint((1 - DisplayPrice / Price) * 100)) : 0; }
};

/// The shop package that sells a plan, with the plan's price.
struct SeasonPassPricePackage {
    int id = 0;
    int price = 0;
    std::string sku, packageName, badgeName, adjustEventId;
    SeasonPassPlanPrice planPrice;
};

struct SeasonPassSubscriptionPageDto {
    std::string titleText, specialRewardDescription;
    std::map<SubscriptionType, SeasonPassPricePackage> subscriptionsPriceMap;
    std::optional<SeasonPassPricePackage> upgradePricePackage;

    /// What a player with those plans buys to get `plan`: the upgrade where it applies and is on sale.
    std::optional<SeasonPassPricePackage> ResolvePricePackage(SubscriptionType plan, const OwnedPlans& owned) const {
        // The upgrade goes before the plan's own package, even if the map has one. When neither
        // exists, the result is empty and there is nothing to buy.
        if (upgradePricePackage && SeasonPassSubscriptionCatalog::IsUpgradeFrom(owned, plan))
            return upgradePricePackage;
        const auto found = subscriptionsPriceMap.find(plan);
        return found == subscriptionsPriceMap.end() ? std::nullopt : std::optional(found->second);
    }
};

enum class SeasonPassTicketOrderField { Tier, ItemType, Level };
struct SeasonPassTicketOrderKey {
    SeasonPassTicketOrderField Field = SeasonPassTicketOrderField::Tier;
    bool IsDescending = false;
    bool operator==(const SeasonPassTicketOrderKey&) const = default;
};
struct SeasonPassTicketRewardOrderDto {
    using enum SeasonPassTicketOrderField;
    // Applies when no other order is set: by tier, then item type, then level, all ascending.
    // Earlier keys outrank later ones.
    std::vector<SeasonPassTicketOrderKey> SortKeys{{Tier}, {ItemType}, {Level}};
    std::vector<std::string> TierOrder{"own", "included"};
    std::vector<std::string> ItemTypeOrder;
    bool ExpandChests = true;
};
struct SeasonPassTicketOfferPageDto {
    std::string titleText, includedPlanFormat;
    std::map<std::string, std::string> infoTexts;  // by the plan's name, in any case
    SeasonPassTicketRewardOrderDto initialRewardsOrder, rewardsOrder;
};

struct SeasonPassMainPageDto {
    std::string titleImageURL, headerImageURL;
    // A point in time, whereas EndNoticePageUIDto gives a number of days before the end.
    foundation::DateTime endOfSeasonPassReminderTime;
    std::string premiumPurchaseButtonText;
};
struct SeasonPassIntroPageDto {
    std::string titleImageURL, panelImageURL, description;
};
using SeasonPassEndNoticePageDto = SeasonPassIntroPageDto;
struct SeasonPassTutorialPageDto {
    std::string title, description;
};

/// What the server has configured for the season's screens.
struct SeasonPassUIData {
    std::string seasonPassName, currencyImageURL, iconImageURL, metaIconTitle;
    foundation::DateTime startDateTime, finishDateTime;
    SeasonPassMainPageDto mainPage;
    SeasonPassSubscriptionPageDto subscriptionPage;
    SeasonPassTicketOfferPageDto ticketOfferPage;
    SeasonPassIntroPageDto introPage;
    SeasonPassTutorialPageDto tutorialPage;
    SeasonPassEndNoticePageDto endNoticePage;
};

class SeasonPassUIDataContainerService final : public engine::Object, public foundation::Service {
public:
    // Assigns over the record in place, so for the same account a reference from Data() shows the
    // new season. Don't keep references to strings or map entries inside it across a load.
    void Initialize(SeasonPassUIData data) { *data_ = std::move(data); }
    /// All empty until a season is loaded.
    const SeasonPassUIData& Data() const { return *data_; }

private:
    foundation::PerAccount<SeasonPassUIData> data_;
};

// Looks the service up on each call, so the service must be registered before a screen asks for
// its pages.
inline const SeasonPassUIData& SeasonPages() {
    return foundation::ServiceLocator::Find<SeasonPassUIDataContainerService>().Data();
}

}  // namespace seasons
