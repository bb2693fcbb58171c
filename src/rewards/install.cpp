/*
 * Registers the reward services, then puts the wheel and the gift code on the home screen.
 */
#include "rewards/install.h"

#include "foundation/application/feature_setup.h"
#include "rewards/achievements/achievement_manager.h"
#include "rewards/ads/ad_manager.h"
#include "rewards/daily/daily_reward_feature_controller.h"
#include "rewards/giftcode/popup_gift_code.h"
#include "rewards/packages/package_claimer_service.h"
#include "rewards/receiver/reward_receiver_service_installer.h"
#include "rewards/wheel/lucky_wheel_manager.h"
#include "ui/home/home_board.h"

namespace rewards {

using namespace foundation;

namespace {

// Looks up the HomeBoard and the LuckyWheelManager at once, not on the tap, so both have to be
// registered by now. The gift code popup is opened only when its callback runs.
void AddHomeEntries() {
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    home.Show({.name = "Lucky Wheel",
               .picture = "lucky_wheel_icon",
               .text = "@prizes.wheel.icon",
               .order = 20,
               .action = {&ServiceLocator::Find<LuckyWheelManager>(), &LuckyWheelManager::OpenWheel}});
    home.Serve(ui::HamburgerMenuItems::GIFT_CODE, [] { Popups().OpenPopup<Popup_GiftCode>(); });
}

}  // namespace

void Install() {
    RewardReceiverServiceInstaller::Install();
    InstallAds();
    AddServices<AchievementManager, PackageClaimerService, LuckyWheelManager>();
    daily::DailyRewardFeatureController::Install();
    // Comes after AddServices, because the wheel's entry binds to the LuckyWheelManager registered
    // there.
    AddHomeEntries();
}

}  // namespace rewards
