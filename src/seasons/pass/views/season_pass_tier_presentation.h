#pragma once
#include "engine/view/button.h"
#include "seasons/pass/model/season_pass_data_generator.h"
#include "seasons/pass/views/season_pass_gauges.h"

namespace seasons {

/// The card of one plan on one level. It is reused with its row, so Setup shows a state at once; only what happens
/// while the card is in view is animated.
class SeasonPassTierItem final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTierItem> type;

    /// A reward that can't be drawn shows as a surprise, which can still be claimed.
    void Setup(const TierData& tierData, bool isOwned);
    /// For a level that has no reward for this plan.
    void SetupEmpty();
    void OnPurchase();
    void OnClaim();
    /// For a claim that was sent before the card's row was reused or its page was closed.
    void OnRewardClaimed();

    SubscriptionType tier = SubscriptionType::Free;

private:
    void Clear();
    bool SetupItem(const SeasonPassRewardData& reward);
    bool CanShowClaimButton() const { return isTierCompleted_ && !isRewardClaimed_ && isOwned_; }
    engine::Task<> Claim();

    engine::Ref<engine::Button> claimButton;
    engine::Ref<engine::Node> itemsContainer, claimedIndicator, lockedIndicator, exceptionItem, claimSpinner;
    engine::Ref<engine::CanvasGroup> face;
    std::string chestSpriteKey;

    engine::Lifetime use_{this};  // ends when the card shows another level
    int step_ = 0;
    bool isTierCompleted_ = false;
    bool isRewardClaimed_ = false;
    bool isOwned_ = false;
};

/// One level: its bar, and a card for each plan.
class SeasonPassTierPresentation final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTierPresentation> type;

    void Setup(const std::vector<TierData>& tierData, const OwnedPlans& ownedTiers);
    void SetCompleted(bool isCompleted) { completedTierIcon->SetActive(isCompleted); }
    /// Unlocks the cards of that plan and of those below it.
    void OnPurchase(SubscriptionType tier);
    void OnRewardClaimed(SubscriptionType tier);
    SeasonPassProgressBarPresentation& Bar() const { return *seasonPassProgressBarPresentation; }
    int TierStep() const { return tierStep_; }

private:
    std::vector<engine::Ref<SeasonPassTierItem>> tierColumns;
    engine::Ref<SeasonPassProgressBarPresentation> seasonPassProgressBarPresentation;
    engine::Ref<engine::Node> completedTierIcon;
    int tierStep_ = -1;
};

}  // namespace seasons
