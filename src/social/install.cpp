#include "social/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "social/friends/add_friend_requester_service.h"

namespace social {

using namespace foundation;

void Install() {
    AddServices<AddFriendRequesterImplementation>();
    AddSwitch<ClanActivationService>(&CommonConfigDto::IsClanFeatureActive);
}

}  // namespace social
