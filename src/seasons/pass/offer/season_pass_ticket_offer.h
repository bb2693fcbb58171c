#pragma once
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/model/season_pass_data_generator.h"

namespace seasons {

struct SeasonPassGoldenNameReward {
    static bool Matches(std::string itemName);
};

struct SeasonPassTicketRewardType {
    static constexpr const char *Avatar = "avatar", *Chest = "chest", *Currency = "currency",
                                *EmoteCoupon = "emotecoupon", *GoldenName = "goldenname", *Text = "text",
                                *Unknown = "unknown";
    /// One of the keys above, or the kind of an asset in lower case.
    static std::string Resolve(const SeasonPassRewardData& data);
};

struct SeasonPassTicketReward {
    std::optional<SeasonPassRewardData> RewardData;  // none for a caption
    SubscriptionType Tier = SubscriptionType::Free;  // the plan whose track grants it
    int Step = 0;
    std::string TypeKey, ItemName;
    int SourceIndex = 0;
    std::string Label;  // of a caption
};

/// Says which tracks a plan's card lists, and in which order.
struct SeasonPassTicketRewardOrder {
    SeasonPassTicketRewardOrderDto dto;

    bool Includes(SubscriptionType rewardTier, SubscriptionType cardTier) const;
    std::vector<SeasonPassTicketReward> Sort(std::vector<SeasonPassTicketReward> rewards,
                                             SubscriptionType cardTier) const;

private:
    // What matches no token ranks last.
    int TierRank(SubscriptionType rewardTier, SubscriptionType cardTier) const;
    int ItemTypeRank(const SeasonPassTicketReward& reward) const;
    int RankOf(SeasonPassTicketOrderField field, const SeasonPassTicketReward& reward, SubscriptionType cardTier) const;
};

/// What one plan's card shows. An empty text is not shown.
struct SeasonPassTicketOffer {
    SubscriptionType Tier = SubscriptionType::Paid;
    std::optional<SeasonPassPricePackage> PricePackage;
    bool IsUpgrade = false;
    bool IsOwned = false;
    std::string PriceText, OriginalPriceText, DiscountText, IncludedPlanName, IncludedPlanFormat, InfoText;
    std::vector<SeasonPassTicketReward> InitialRewards;  // those of step 0
    std::vector<SeasonPassTicketReward> Rewards;
    SeasonPassTicketRewardOrder InitialRewardsOrder;
};

struct SeasonPassTicketOfferPage {
    std::string HeaderTitleText;
    foundation::DateTime FinishDate;
    std::vector<SeasonPassTicketOffer> Offers;
    bool IsUpgradeOffer = false;
};

struct SeasonPassTicketOfferPageFactory {
    /// Nothing when no plan is on sale or owned.
    static std::optional<SeasonPassTicketOfferPage> Create(const SeasonPassModel& model,
                                                           const SeasonPassSubscriptionPageDto& prices,
                                                           const SeasonPassTicketOfferPageDto& page);
    static std::string PayableText(const SeasonPassPlanPrice& price);
};

}  // namespace seasons
