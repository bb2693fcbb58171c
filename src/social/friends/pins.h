#pragma once
#include "foundation/services/service_locator.h"

namespace social {

/// Pinned friends, groups and chats end with the account. This brings them back when it signs in again on this device.
class PinKeeper final : public engine::Object, public foundation::Service {
public:
    PinKeeper();
};

}  // namespace social
