#pragma once
#include "engine/view/scroll_view.h"
#include "seasons/pass/offer/season_pass_ticket_offer.h"
#include "seasons/pass/views/season_pass_gauges.h"
#include "ui/popups/base_popup.h"

namespace seasons {

/// A reward that comes with the purchase, or a caption among them.
class SeasonPassTicketInitialRewardItem final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTicketInitialRewardItem> type;
    bool Setup(const SeasonPassTicketReward& ticketReward);

private:
    engine::Ref<engine::Node> itemContainer, ribbon;
    engine::Ref<engine::Label> ribbonText, captionText;
};

/// A reward of the season's track. Its frame tells which plan it belongs to.
class SeasonPassTicketRewardItem final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTicketRewardItem> type;
    bool Setup(const SeasonPassTicketReward& ticketReward, SubscriptionType cardTier);
    const std::string& ResolveFrameStyle(SubscriptionType rewardTier, SubscriptionType cardTier) const;

private:
    engine::Ref<engine::Panel> frame;
    engine::Ref<engine::Node> itemContainer;
    std::string paidFrameStyle, premiumFrameStyle, includedPaidFrameStyle;
};

class SeasonPassTicketOfferCard final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassTicketOfferCard> type;
    using Purchased = engine::Callback<void(const SeasonPassTicketOffer&)>;

    void Setup(const SeasonPassTicketOffer& offer, Purchased onPurchase);
    void OnDisable() override;

    SubscriptionType tier = SubscriptionType::Paid;

private:
    void ShowInitialRewards();
    engine::Task<> ShowTrackRewards();
    void Purchase();
    void ScrollBack() { ScrollBy(-scrollStep); }
    void ScrollForward() { ScrollBy(scrollStep); }
    void ScrollBy(double step);
    void ToggleInfo();
    void CloseInfo();

    engine::Ref<engine::Label> planName, includedPlanText, priceText, originalPriceText, discountText, infoText;
    engine::Ref<engine::Node> initialRewardsContainer, infoButton, infoBubble;
    engine::Ref<engine::ScrollView> rewardsScrollRect;
    engine::Ref<engine::Button> purchaseButton;
    std::vector<std::string> extraInitialFields;  // keys of captions
    double scrollStep = 0.25;
    double scrollDuration = 0.35;
    double infoBubbleDuration = 0.25;
    double infoBubbleAutoCloseDelay = 2;

    SeasonPassTicketOffer offer_;
    Purchased onPurchase_;
    engine::Tween scrollTween_, infoTween_;
    bool isInfoOpen_ = false;
};

/// Sells the plans, one card for each. Any successful purchase closes it.
class Popup_SeasonPassTicketOffer final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SeasonPassTicketOffer> type;
    void Setup(const SeasonPassTicketOfferPage& offerPage);

private:
    void Show(const SeasonPassTicketOfferPage& offerPage);
    void ShowNewPrices();

    engine::Ref<engine::Label> headerTitle;
    engine::Ref<SeasonPassCountdown> countdown;
    std::vector<engine::Ref<SeasonPassTicketOfferCard>> tierCards;
};

}  // namespace seasons
