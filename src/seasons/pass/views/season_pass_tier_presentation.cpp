/*
 * Shows one level of the season pass as a row of cards, one per plan, and plays the claim and
 * purchase animations on them. The row gives each card the data of its plan, or blanks it. A card
 * first clears what it showed, then draws the reward and picks its marks from three flags: level
 * completed, reward claimed, plan owned. Claims run as a task bound to the card's current use,
 * which ends when the card is set up again. Purchases and claims reported from outside reach the
 * cards through the row.
 */
#include "seasons/pass/views/season_pass_tier_presentation.h"

#include "engine/device/texts.h"
#include "foundation/settings/sounds.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/views/reward_item_views.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace seasons {
namespace {

constexpr double kMarkSeconds = 0.5;

// Shows or hides a mark without animation. A mark that was shrunk earlier is left at scale 0, so
// without the reset a reused card would switch on a mark nobody can see.
void SetMark(Node& mark, bool isShown) {
    Tween::Kill(mark);
    mark.rect.scale = {1, 1};
    mark.SetActive(isShown);
}

// SetMark comes first because it stops a running tween and sets the scale to 1. The scale of 0
// must follow it.
void GrowMark(Node& mark) {
    SetMark(mark, true);
    mark.rect.scale = {0, 0};
    Tween::Scale(mark, {1, 1}, kMarkSeconds).SetEase(Ease::OutBack);
}

// The mark stays active until it has shrunk, then is switched off. The tween is returned so that
// callers can wait for it or add a step.
Tween ShrinkMark(Node& mark) {
    Tween::Kill(mark);
    return Tween::Scale(mark, {0, 0}, kMarkSeconds).SetEase(Ease::InBack).OnComplete(&mark, [&mark] {
        mark.SetActive(false);
    });
}

// The reward of a completed level leaves room for the claim button or the mark below it.
constexpr double kItemAboveMark = 32;
constexpr double kItemInMiddle = 8;

}  // namespace

const TypeOf<SeasonPassTierItem> SeasonPassTierItem::type{
    "Zolvane.SeasonPass.SeasonPassTierItem",
    {Field("claimButton", &SeasonPassTierItem::claimButton),
     Field("itemsContainer", &SeasonPassTierItem::itemsContainer),
     Field("claimedIndicator", &SeasonPassTierItem::claimedIndicator),
     Field("exceptionItem", &SeasonPassTierItem::exceptionItem),
     Field("claimSpinner", &SeasonPassTierItem::claimSpinner), Field("face", &SeasonPassTierItem::face),
     Field("blank", &SeasonPassTierItem::blank), Operation("OnClaim", &SeasonPassTierItem::OnClaim)}};
const TypeOf<SeasonPassTierFreeItem> SeasonPassTierFreeItem::type{"Zolvane.SeasonPass.SeasonPassTierFreeItem",
                                                                  {Base<SeasonPassTierItem>()}};
const TypeOf<SeasonPassTierPurchasableItem> SeasonPassTierPurchasableItem::type{
    "Zolvane.SeasonPass.SeasonPassTierPurchasableItem",
    {Base<SeasonPassTierItem>(), Field("lockedIndicator", &SeasonPassTierPurchasableItem::lockedIndicator)}};
const TypeOf<SeasonPassTierPaidItem> SeasonPassTierPaidItem::type{"Zolvane.SeasonPass.SeasonPassTierPaidItem",
                                                                  {Base<SeasonPassTierPurchasableItem>()}};
const TypeOf<SeasonPassTierPremiumItem> SeasonPassTierPremiumItem::type{"Zolvane.SeasonPass.SeasonPassTierPremiumItem",
                                                                        {Base<SeasonPassTierPurchasableItem>()}};

void SeasonPassTierItem::Clear() {
    // Ends a claim that still waits for its answer, which would otherwise change the marks of the
    // level shown next.
    use_.End();
    RemoveViewsOf(*itemsContainer);
    for (const Ref<Node>& mark : {Ref<Node>(&claimButton->GetNode()), claimedIndicator, exceptionItem, claimSpinner})
        SetMark(*mark, false);
}

void SeasonPassTierItem::SetupEmpty() {
    Clear();
    face->SetActive(false);
    blank->SetActive(true);
    // An uncompleted level never offers a claim, and counting as owned makes a later purchase skip
    // this card, which has no lock to remove.
    isTierCompleted_ = false;
    isOwned_ = true;
}

void SeasonPassTierItem::Setup(const TierData& tierData, bool isOwned) {
    Clear();
    face->SetActive(true);
    blank->SetActive(false);
    // The step is stored before SetupItem, which names it in its messages.
    step_ = tierData.step;
    isTierCompleted_ = tierData.isTierCompleted;
    isRewardClaimed_ = tierData.isRewardClaimed;
    isOwned_ = isOwned;
    exceptionItem->SetActive(!SetupItem(tierData.reward));
    const double height = isTierCompleted_ ? kItemAboveMark : kItemInMiddle;
    itemsContainer->rect.position.y = exceptionItem->rect.position.y = height;
    // The button and the claimed mark exclude each other through isRewardClaimed_, and neither
    // shows before the level is completed.
    claimButton->GetNode().SetActive(CanShowClaimButton());
    claimedIndicator->SetActive(isTierCompleted_ && isRewardClaimed_);
}

// Returns whether the reward was drawn. The list of rewards must not be empty, as its first entry
// is read unchecked. A placeholder there is only reported and still goes to the spawner.
bool SeasonPassTierItem::SetupItem(const SeasonPassRewardData& reward) {
    const std::string step = std::to_string(step_);
    if (auto* placeholder = std::get_if<UnparsableReward>(&reward.rewards.front()))
        WarnSeasonPass("reward at step " + step + " is a placeholder: " + placeholder->reason);
    try {
        return SeasonPassTicketRewardSpawner::Spawn(
            reward, *itemsContainer,
            {.chestSpriteKey = ChestSpriteKey(), .isPaidColumn = IsPaidColumn(), .showsLoan = true});
    } catch (const std::exception& error) {
        // One bad reward must not stop the rest of the row, so the error ends here and half-built
        // views are removed.
        FailSeasonPass("could not build the reward at step " + step + ": " + error.what());
        RemoveViewsOf(*itemsContainer);
        return false;
    }
}

void SeasonPassTierItem::OnClaim() {
    // The spinner doubles as the sign of a running claim, so a second tap sends nothing.
    if (CanShowClaimButton() && !claimSpinner->ActiveSelf()) Claim().StopWith(use_);
}

void SeasonPassTierItem::OnRewardClaimed() {
    // While the spinner shows, Claim handles the outcome itself. A reward already marked as
    // claimed isn't animated again.
    if (claimSpinner->ActiveSelf() || std::exchange(isRewardClaimed_, true)) return;
    SetMark(claimButton->GetNode(), false);
    GrowMark(*claimedIndicator);
}

Task<> SeasonPassTierItem::Claim() {
    // The claim is made before the button shrinks and awaited after it, so the spinner stays until
    // both are done.
    auto claim = foundation::ServiceLocator::Find<SeasonPassRewardClaimer>().ClaimReward(Tier(), step_);
    claimSpinner->SetActive(true);
    co_await ShrinkMark(claimButton->GetNode()).Finished();
    isRewardClaimed_ = co_await claim;
    claimSpinner->SetActive(false);
    if (isRewardClaimed_) {
        foundation::PlaySound(foundation::SoundType::OnLoadClaimReward);
        GrowMark(*claimedIndicator);
        if (auto* chest = itemsContainer->FindBelow<ChestItem>()) chest->OpenBubble();
    } else {
        // After a failed claim the flag is false again and the button returns, so the player can
        // retry.
        GrowMark(claimButton->GetNode());
    }
}

void SeasonPassTierPurchasableItem::Setup(const TierData& tierData, bool isOwned) {
    SeasonPassTierItem::Setup(tierData, isOwned);
    // The base class doesn't know the lock, so it is set here on each reuse, which also stops a
    // shrinking that was under way.
    SetMark(*lockedIndicator, !isOwned);
}

void SeasonPassTierPurchasableItem::SetupEmpty() {
    SeasonPassTierItem::SetupEmpty();
    SetMark(*lockedIndicator, false);
}

void SeasonPassTierPurchasableItem::OnPurchase() {
    // Cards already owned and blank cards stop here.
    if (std::exchange(isOwned_, true)) return;
    // The claim button grows only once the lock is gone, and only if the level is completed and
    // unclaimed. The step is tied to use_, which Clear ends.
    ShrinkMark(*lockedIndicator).OnComplete(&use_, [this] {
        if (CanShowClaimButton()) GrowMark(claimButton->GetNode());
    });
}

const TypeOf<SeasonPassTierPresentation> SeasonPassTierPresentation::type{
    "Zolvane.SeasonPass.SeasonPassTierPresentation",
    {Field("tierColumns", &SeasonPassTierPresentation::tierColumns),
     Field("seasonPassProgressBarPresentation", &SeasonPassTierPresentation::seasonPassProgressBarPresentation),
     Field("completedTierIcon", &SeasonPassTierPresentation::completedTierIcon)}};

void SeasonPassTierPresentation::Setup(const std::vector<TierData>& tierData, const OwnedPlans& ownedTiers) {
    // Needs at least one entry, and takes the first one's step for the whole row.
    tierStep_ = tierData.front().step;
    for (const auto& card : tierColumns) {
        const auto data = std::ranges::find(tierData, card->Tier(), &TierData::subscriptionType);
        if (data == tierData.end())
            card->SetupEmpty();
        else
            card->Setup(*data, ownedTiers.contains(card->Tier()));
    }
}

void SeasonPassTierPresentation::OnPurchase(SubscriptionType tier) {
    for (const auto& card : tierColumns)
        if (card->Tier() <= tier) card->OnPurchase();
}

void SeasonPassTierPresentation::OnRewardClaimed(SubscriptionType tier) {
    // Unlike a purchase, a claim concerns just the one plan.
    for (const auto& card : tierColumns)
        if (card->Tier() == tier) card->OnRewardClaimed();
}

}  // namespace seasons
