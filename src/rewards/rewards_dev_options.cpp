/*
 * Adds developer options that play the reward presentation with made-up rewards, without asking a
 * server for a grant. Grant builds a currency item and deposits its amount locally, and Show hands
 * the finished list to RewardReceiverService.
 */
#include "foundation/devtools/dev_options.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "rewards/receiver/reward_receiver_service.h"

using foundation::ServiceLocator;

namespace rewards {
namespace {

/// Only this device's wallet grows; the next refresh takes it back.
GrantedRewardPresentationItem Grant(const std::string& currency, int amount) {
    GrantedRewardPresentationItem item{CurrencyRewardItem(currency, amount), RewardDestinationId(currency)};
    // Runs before Show, so the wallet already holds the amount when the presentation starts.
    ServiceLocator::Find<inventory::WalletDepositorService>().Deposit(currency, amount);
    return item;
}

void Show(std::vector<GrantedRewardPresentationItem> items) {
    ServiceLocator::Find<RewardReceiverService>().Show(GrantedRewardsPresentation(std::move(items)));
}

// Only the coins and gems go through Grant and change the wallet; the other items are merely
// shown. The supporter item is the one without a destination.
void ShowEveryKind() {
    const RewardDestinationId avatar("avatar");
    // A loan of 51 hours, so that both days and hours are there to show.
    const LoanDurationAttribute loan(std::chrono::days(2) + std::chrono::hours(3));
    Show({Grant("coin", 1250),
          Grant("gem", 40),
          {CurrencyRewardItem("coupon", 3, {CouponVisualAttribute("tomato")}), avatar},
          {AssetRewardItem("12", AssetType::Avatar, {loan}), avatar},
          {AssetRewardItem("ghost", AssetType::Sticker), avatar},
          {AssetRewardItem("handItem_Golden", AssetType::DecorativeItem), avatar},
          {AssetRewardItem("chest", AssetType::TableItem), avatar},
          {SupporterRewardItem("gold", {SupporterTierAttribute("حامی طلایی")})}});
}

const devtools::DevelopmentOptionsDefinition kRewardOptions{
    "Features.RewardReceiver.RewardReceiverDevOptions",
    {{"Rewards", "Show Every Kind Of Reward", ShowEveryKind},
     {"Rewards",
      "Show Currency Reward",
      [](std::string currency, int amount) { Show({Grant(currency, amount)}); },
      {"currency", "amount"}}}};

}  // namespace
}  // namespace rewards
