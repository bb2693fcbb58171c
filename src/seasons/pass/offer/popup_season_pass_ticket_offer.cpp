/*
 * Shows the season's plans as cards with prices, rewards and an info bubble. The popup matches
 * offers to cards by tier; each card then draws its initial rewards at once and its track rewards
 * over several frames. A card does not buy by itself: it calls back with its offer, which goes to
 * SeasonPassSubscriber, and a successful purchase closes the popup through the notifier. When
 * prices change, the same cards are set up again, so both reward lists are emptied before they are
 * filled.
 */
#include "seasons/pass/offer/popup_season_pass_ticket_offer.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/views/reward_item_views.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/payment/verification/late_purchase_delivered.h"

using namespace engine;

namespace seasons {
namespace {

/// The label's parent shows only while there is a text.
void ShowOptionalText(Label& label, const std::string& text) {
    label.SetText(text);
    // Switching the parent also hides whatever else sits under it.
    label.GetNode().Parent()->SetActive(!text.empty());
}

std::string IncludedPlanText(const SeasonPassTicketOffer& offer) {
    // No name gives an empty text, which makes ShowOptionalText hide the row. A format that comes
    // with the offer takes precedence over the local text.
    if (offer.IncludedPlanName.empty()) return "";
    if (offer.IncludedPlanFormat.empty()) return Texts::Get("season.included", {offer.IncludedPlanName});
    return Texts::Fill(offer.IncludedPlanFormat, {offer.IncludedPlanName});
}

void PurchaseOffer(const SeasonPassTicketOffer& offer) {
    // An offer can be shown without a package, but there is then nothing to buy, so the tap only
    // leaves a warning.
    if (offer.PricePackage) return foundation::ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(offer.Tier);
    WarnSeasonPass("No ShopPackage found for subscription type: " + SeasonPassSubscriptionCatalog::NameOf(offer.Tier));
}

}  // namespace

using InitialItem = SeasonPassTicketInitialRewardItem;
using TrackItem = SeasonPassTicketRewardItem;
using OfferCard = SeasonPassTicketOfferCard;

const TypeOf<SeasonPassTicketInitialRewardItem> SeasonPassTicketInitialRewardItem::type{
    "Zolvane.SeasonPass.SeasonPassTicketInitialRewardItem",
    {Field("itemContainer", &InitialItem::itemContainer), Field("ribbon", &InitialItem::ribbon),
     Field("ribbonText", &InitialItem::ribbonText), Field("captionText", &InitialItem::captionText)}};

bool SeasonPassTicketInitialRewardItem::Setup(const SeasonPassTicketReward& ticketReward) {
    // Without reward data the item is a plain caption. The result tells the caller whether
    // anything is shown; on false it removes the view.
    if (!ticketReward.RewardData) {
        captionText->SetText(ticketReward.Label);
        return !ticketReward.Label.empty();
    }
    ribbon->SetActive(ticketReward.TypeKey == SeasonPassTicketRewardType::Avatar);
    // An empty label leaves the text that the template brought.
    if (!ticketReward.Label.empty()) ribbonText->SetText(ticketReward.Label);
    return SeasonPassTicketRewardSpawner::Spawn(*ticketReward.RewardData, *itemContainer, {.showsLoan = true});
}

const TypeOf<SeasonPassTicketRewardItem> SeasonPassTicketRewardItem::type{
    "Zolvane.SeasonPass.SeasonPassTicketRewardItem",
    {Field("frame", &TrackItem::frame), Field("itemContainer", &TrackItem::itemContainer),
     Field("paidFrameStyle", &TrackItem::paidFrameStyle), Field("premiumFrameStyle", &TrackItem::premiumFrameStyle),
     Field("includedPaidFrameStyle", &TrackItem::includedPaidFrameStyle)}};

bool SeasonPassTicketRewardItem::Setup(const SeasonPassTicketReward& ticketReward, SubscriptionType cardTier) {
    frame->style = ResolveFrameStyle(ticketReward.Tier, cardTier);
    // Missing data ends the expression before it is dereferenced, and the false result makes the
    // caller drop the view.
    return ticketReward.RewardData &&
           SeasonPassTicketRewardSpawner::Spawn(*ticketReward.RewardData, *itemContainer, {.showsLoan = true});
}

const std::string& SeasonPassTicketRewardItem::ResolveFrameStyle(SubscriptionType rewardTier,
                                                                 SubscriptionType cardTier) const {
    // Premium rewards look the same on every card. Below that the card decides: a Paid reward gets
    // includedPaidFrameStyle on the Premium card, where it comes with the higher plan, and
    // paidFrameStyle on the Paid card.
    if (rewardTier > SubscriptionType::Paid) return premiumFrameStyle;
    return rewardTier < cardTier ? includedPaidFrameStyle : paidFrameStyle;
}

const TypeOf<SeasonPassTicketOfferCard> SeasonPassTicketOfferCard::type{
    "Zolvane.SeasonPass.SeasonPassTicketOfferCard",
    {Field("tier", &OfferCard::tier),
     Field("planName", &OfferCard::planName),
     Field("includedPlanText", &OfferCard::includedPlanText),
     Field("priceText", &OfferCard::priceText),
     Field("originalPriceText", &OfferCard::originalPriceText),
     Field("discountText", &OfferCard::discountText),
     Field("infoText", &OfferCard::infoText),
     Field("initialRewardsContainer", &OfferCard::initialRewardsContainer),
     Field("infoButton", &OfferCard::infoButton),
     Field("infoBubble", &OfferCard::infoBubble),
     Field("rewardsScrollRect", &OfferCard::rewardsScrollRect),
     Field("purchaseButton", &OfferCard::purchaseButton),
     Field("extraInitialFields", &OfferCard::extraInitialFields),
     Field("scrollStep", &OfferCard::scrollStep),
     Field("scrollDuration", &OfferCard::scrollDuration),
     Field("infoBubbleDuration", &OfferCard::infoBubbleDuration),
     Field("infoBubbleAutoCloseDelay", &OfferCard::infoBubbleAutoCloseDelay),
     Operation("Purchase", &OfferCard::Purchase),
     Operation("ScrollBack", &OfferCard::ScrollBack),
     Operation("ScrollForward", &OfferCard::ScrollForward),
     Operation("ToggleInfo", &OfferCard::ToggleInfo)}};

void SeasonPassTicketOfferCard::Setup(const SeasonPassTicketOffer& offer, Purchased onPurchase) {
    // Copied because the track rewards are read in later frames and the purchase comes later
    // still, when the caller's page may be gone.
    offer_ = offer;
    onPurchase_ = std::move(onPurchase);
    // Without a package name the card keeps the name it already has.
    if (offer.PricePackage && !offer.PricePackage->packageName.empty())
        planName->SetText(offer.PricePackage->packageName);
    priceText->SetText(offer.IsOwned ? Texts::Get("season.owned") : offer.PriceText);
    // For an owned plan the empty texts hide the original price and the discount together with
    // their parents.
    ShowOptionalText(*originalPriceText, offer.IsOwned ? "" : offer.OriginalPriceText);
    ShowOptionalText(*discountText, offer.IsOwned ? "" : offer.DiscountText);
    ShowOptionalText(*includedPlanText, IncludedPlanText(offer));
    purchaseButton->interactable = !offer.IsOwned;
    infoText->SetText(offer.InfoText);
    infoButton->SetActive(!offer.InfoText.empty());
    ShowInitialRewards();
    // Not waited for, so Setup returns while later rewards are still to be built.
    ShowTrackRewards().Forget();
}

void SeasonPassTicketOfferCard::ShowInitialRewards() {
    // The captions are added to a copy, so offer_ keeps only what the offer brought. They are
    // numbered on from its rewards: after two rewards, two captions get SourceIndex 2 and 3.
    std::vector<SeasonPassTicketReward> rewards = offer_.InitialRewards;
    for (const std::string& caption : extraInitialFields)
        rewards.push_back({.Tier = offer_.Tier,
                           .TypeKey = SeasonPassTicketRewardType::Text,
                           .SourceIndex = int(rewards.size()),
                           .Label = Texts::Get(caption)});

    RemoveViewsOf(*initialRewardsContainer);
    bool isFirst = true;
    for (const SeasonPassTicketReward& reward : offer_.InitialRewardsOrder.Sort(rewards, offer_.Tier)) {
        auto& item = Templates::Build<SeasonPassTicketInitialRewardItem>(*initialRewardsContainer);
        if (!item.Setup(reward))
            RemoveView(item.GetNode());
        else if (!std::exchange(isFirst, false))
            Templates::Build("SeasonPassTicketSeparator", *initialRewardsContainer).SetIndex(item.GetNode().Index());
    }
}

/// A long season has dozens, so they are built a few a frame.
Task<> SeasonPassTicketOfferCard::ShowTrackRewards() {
    constexpr std::size_t kItemsPerFrame = 6;
    Node& container = *rewardsScrollRect->content;
    RemoveViewsOf(container);
    for (std::size_t index = 0; index < offer_.Rewards.size(); ++index) {
        auto& item = Templates::Build<SeasonPassTicketRewardItem>(container);
        if (!item.Setup(offer_.Rewards[index], offer_.Tier)) RemoveView(item.GetNode());
        // Removed items count too: 14 rewards are handled as 6, 6 and 2.
        if ((index + 1) % kItemsPerFrame == 0) co_await NextFrame();
    }
}

void SeasonPassTicketOfferCard::Purchase() {
    // The button is disabled for an owned plan already; this keeps the rule for a call that
    // reaches the operation another way.
    if (!offer_.IsOwned) onPurchase_(offer_);
}

/// The list begins on the right, so forward is towards 0.
void SeasonPassTicketOfferCard::ScrollBy(double step) {
    // A step of 0.25 moves from 0.9 to 0.65, and from 0.1 it stops at 0. The position is read as
    // it is now, so a second tap during a scroll counts from there and not from the earlier
    // target.
    const double target = std::clamp(rewardsScrollRect->Normalized().x - step, 0.0, 1.0);
    // The earlier tween and the list's own movement are both ended, or they would pull against the
    // new scroll.
    scrollTween_.Kill();
    rewardsScrollRect->Stop();
    scrollTween_ = Tween::Scroll(*rewardsScrollRect, {target, 0}, scrollDuration).SetEase(Ease::OutCubic).SetRealTime();
}

void SeasonPassTicketOfferCard::ToggleInfo() {
    if (isInfoOpen_) return CloseInfo();
    isInfoOpen_ = true;
    infoBubble->SetActive(true);
    // A closing tween may still be running, and its completion would hide the bubble that has just
    // been opened.
    infoTween_.Kill();
    infoTween_ = Tween::Scale(*infoBubble, {1, 1}, infoBubbleDuration).SetEase(Ease::OutBack).SetRealTime();
    // Without a positive delay the bubble stays until it is toggled again or the card is disabled.
    if (infoBubbleAutoCloseDelay <= 0) return;
    infoTween_.OnComplete(this, [this] {
        // The wait takes the place of the opening tween in infoTween_, so one Kill ends whichever
        // is running and no old wait can close a bubble opened later. With a duration of 0.3 and a
        // delay of 3, closing begins 3.3 seconds after the tap.
        infoTween_ = Tween::Wait(*this, infoBubbleAutoCloseDelay)
                         .SetRealTime()
                         .OnComplete(this, &SeasonPassTicketOfferCard::CloseInfo);
    });
}

void SeasonPassTicketOfferCard::CloseInfo() {
    // Cleared at once and not when the tween ends, so a tap during the closing opens the bubble
    // again.
    isInfoOpen_ = false;
    infoTween_.Kill();
    infoTween_ = Tween::Scale(*infoBubble, {0, 0}, infoBubbleDuration).SetEase(Ease::InBack).SetRealTime();
    // The bubble stays active until it has shrunk, since hiding it earlier would cut the animation
    // off.
    infoTween_.OnComplete(this, [this] { infoBubble->SetActive(false); });
}

void SeasonPassTicketOfferCard::OnDisable() {
    scrollTween_.Kill();
    infoTween_.Kill();
    isInfoOpen_ = false;
    // The killed tween no longer finishes its work, so the bubble is shrunk directly; the next
    // opening grows from 0.
    if (infoBubble) infoBubble->rect.scale = {0, 0};
}

const TypeOf<Popup_SeasonPassTicketOffer> Popup_SeasonPassTicketOffer::type{
    "Features.LayerThree.SeasonPass.Popup_SeasonPassTicketOffer",
    {Base<ui::BasePopup>(), Field("headerTitle", &Popup_SeasonPassTicketOffer::headerTitle),
     Field("countdown", &Popup_SeasonPassTicketOffer::countdown),
     Field("tierCards", &Popup_SeasonPassTicketOffer::tierCards)}};

void Popup_SeasonPassTicketOffer::Setup(const SeasonPassTicketOfferPage& offerPage) {
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Add(
        this, [this](auto&, auto&) { Close({}, kCloseDelay); });
    foundation::Listen<shop::payment::LatePurchaseDelivered>(this, [this] { Close({}, kCloseDelay); });
    // Listeners are added only in Setup. New prices go through Show, which can run repeatedly
    // without adding them again.
    foundation::Listen<shop::payment::ShelfOutdated>(this, &Popup_SeasonPassTicketOffer::ShowNewPrices);
    Show(offerPage);
}

void Popup_SeasonPassTicketOffer::ShowNewPrices() {
    const auto page = SeasonPassTicketOfferPageFactory::Create(*CurrentSeason(), SeasonPages().subscriptionPage,
                                                               SeasonPages().ticketOfferPage);
    // No page means that nothing is left to offer, so the popup closes instead of keeping the old
    // prices.
    if (page)
        Show(*page);
    else
        Close();
}

void Popup_SeasonPassTicketOffer::Show(const SeasonPassTicketOfferPage& offerPage) {
    headerTitle->SetText(offerPage.HeaderTitleText);
    countdown->Start(offerPage.FinishDate);
    for (const auto& card : tierCards) {
        const auto offer = std::ranges::find(offerPage.Offers, card->tier, &SeasonPassTicketOffer::Tier);
        // A card without an offer is hidden, and an offer whose tier has no card is not shown.
        // Should two offers share a tier, the first one counts.
        card->GetNode().SetActive(offer != offerPage.Offers.end());
        if (offer != offerPage.Offers.end()) card->Setup(*offer, {this, PurchaseOffer});
    }
}

}  // namespace seasons
