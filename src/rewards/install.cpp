#include "rewards/install.h"

#include "rewards/receiver/reward_receiver_service_installer.h"

namespace rewards {

void Install() { RewardReceiverServiceInstaller::Install(); }

}  // namespace rewards
