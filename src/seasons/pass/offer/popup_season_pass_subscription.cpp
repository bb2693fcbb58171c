/*
 * Fills the popup with a single plan's texts, price and rewards, and hands a purchase to
 * SeasonPassSubscriber. Purchase does not wait for the outcome: success comes back through the
 * subscription notifier, which closes the popup. After a failed purchase nothing here closes it,
 * so the player can try again.
 */
#include "seasons/pass/offer/popup_season_pass_subscription.h"

#include "engine/kernel/template.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/offer/popup_season_pass_ticket_offer.h"
#include "seasons/pass/views/reward_item_views.h"
#include "shop/payment/contract/sale_terms.h"

using namespace engine;

namespace seasons {

const TypeOf<Popup_SeasonPassSubscription> Popup_SeasonPassSubscription::type{
    "Features.LayerThree.SeasonPass.Popup_SeasonPassSubscription",
    {Base<ui::BasePopup>(), Field("title", &Popup_SeasonPassSubscription::title),
     Field("motto", &Popup_SeasonPassSubscription::motto), Field("price", &Popup_SeasonPassSubscription::price),
     Field("container", &Popup_SeasonPassSubscription::container),
     Field("specialItemContainer", &Popup_SeasonPassSubscription::specialItemContainer),
     Field("countdown", &Popup_SeasonPassSubscription::countdown),
     Operation("Purchase", &Popup_SeasonPassSubscription::Purchase)}};

void Popup_SeasonPassSubscription::Setup(const SeasonPassSubscriptionData& data,
                                         const SeasonPassSubscriptionPageDto& page,
                                         const SeasonPassPlanPrice& planPrice) {
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Add(
        this, [this](auto&, auto&) { Close({}, kCloseDelay); });
    // The price is written once, below, and never redrawn, so the popup closes when the shelf is
    // outdated rather than show an old one.
    foundation::Listen<shop::payment::ShelfOutdated>(this, [this] { Close({}, kCloseDelay); });
    plan_ = data.plan;
    title->SetText(page.titleText);
    motto->SetText(page.specialRewardDescription);
    price->SetText(SeasonPassTicketOfferPageFactory::PayableText(planPrice));
    countdown->Start(data.subscriptionFinishDate);
    for (const SeasonPassRewardData& reward : data.rewardsAfterSubscription) {
        auto& item = Templates::Build<SeasonPassTicketRewardItem>(*container);
        // Reward and card get the same plan, so the frame for included rewards is never chosen:
        // Paid gives paidFrameStyle and Premium gives premiumFrameStyle. A reward that yields no
        // view is removed again, leaving no empty frame.
        if (!item.Setup({.RewardData = reward, .Tier = plan_}, plan_)) RemoveView(item.GetNode());
    }
    if (data.specialSubscriptionReward)
        SeasonPassTicketRewardSpawner::Spawn(*data.specialSubscriptionReward, *specialItemContainer,
                                             {.isPaidColumn = false, .showsLoan = true});
}

void Popup_SeasonPassSubscription::Purchase() {
    foundation::ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(plan_);
}

}  // namespace seasons
