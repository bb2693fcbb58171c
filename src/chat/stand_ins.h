#pragma once
#include "foundation/services/service_locator.h"

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace chat {

struct ClanChatActivationService : engine::Object, foundation::Service {
    void SetActivationStates(bool, bool) {}
};

}  // namespace chat
