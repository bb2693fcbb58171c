#include "rewards/install.h"

#include "foundation/application/feature_setup.h"
#include "rewards/achievements/achievement_manager.h"
#include "rewards/ads/ad_manager.h"
#include "rewards/receiver/reward_receiver_service_installer.h"

namespace rewards {

using namespace foundation;

void Install() {
    RewardReceiverServiceInstaller::Install();
    AddServices<AchievementManager>();
    InstallAds();
}

}  // namespace rewards
