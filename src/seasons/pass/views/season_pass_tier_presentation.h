#pragma once
#include "engine/view/button.h"
#include "seasons/pass/model/season_pass_data_generator.h"
#include "seasons/pass/views/season_pass_gauges.h"

namespace seasons {

/// The card of one plan on one level. It is reused with its row, so Setup shows a state at once; only what happens
/// while the card is in view is animated.
class SeasonPassTierItem : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTierItem> type;

    /// A reward that can't be drawn shows as a surprise, which can still be claimed.
    virtual void Setup(const TierData& tierData, bool isOwned);
    /// For a level that has no reward for this plan.
    virtual void SetupEmpty();
    virtual void OnPurchase() {}
    void OnClaim();
    /// For a claim that was sent before the card's row was reused or its page was closed.
    void OnRewardClaimed();

    virtual SubscriptionType Tier() const = 0;

protected:
    virtual std::string ChestSpriteKey() const = 0;
    virtual bool IsPaidColumn() const = 0;
    bool CanShowClaimButton() const { return isTierCompleted_ && !isRewardClaimed_ && isOwned_; }

    engine::Ref<engine::Button> claimButton;
    engine::Lifetime use_{this};  // ends when the card shows another level
    bool isOwned_ = false;

private:
    void Clear();
    bool SetupItem(const SeasonPassRewardData& reward);
    engine::Task<> Claim();

    engine::Ref<engine::Node> itemsContainer, claimedIndicator, exceptionItem, claimSpinner;
    engine::Ref<engine::Node> face;
    engine::Ref<engine::Node> blank;  // in place of the face where the level has no reward for this plan

    int step_ = 0;
    bool isTierCompleted_ = false;
    bool isRewardClaimed_ = false;
};

class SeasonPassTierFreeItem final : public SeasonPassTierItem {
public:
    static const engine::TypeOf<SeasonPassTierFreeItem> type;
    SubscriptionType Tier() const override { return SubscriptionType::Free; }

private:
    std::string ChestSpriteKey() const override { return "freechest"; }
    bool IsPaidColumn() const override { return false; }
};

/// Locked until the player buys its plan or one above it.
class SeasonPassTierPurchasableItem : public SeasonPassTierItem {
public:
    static const engine::TypeOf<SeasonPassTierPurchasableItem> type;
    void Setup(const TierData& tierData, bool isOwned) override;
    void SetupEmpty() override;
    void OnPurchase() override;

private:
    std::string ChestSpriteKey() const override { return "premiumchest"; }
    bool IsPaidColumn() const override { return true; }

    engine::Ref<engine::Node> lockedIndicator;
};

class SeasonPassTierPaidItem final : public SeasonPassTierPurchasableItem {
public:
    static const engine::TypeOf<SeasonPassTierPaidItem> type;
    SubscriptionType Tier() const override { return SubscriptionType::Paid; }
};

class SeasonPassTierPremiumItem final : public SeasonPassTierPurchasableItem {
public:
    static const engine::TypeOf<SeasonPassTierPremiumItem> type;
    SubscriptionType Tier() const override { return SubscriptionType::Premium; }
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
