#include "rewards/install.h"

#include "foundation/application/feature_setup.h"
#include "rewards/receiver/reward_receiver_service.h"

namespace rewards {

using namespace foundation;

void Install() { AddServices<RewardReceiverService>(); }

}  // namespace rewards
