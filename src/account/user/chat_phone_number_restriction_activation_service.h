#pragma once
#include "foundation/services/service_locator.h"

namespace account {

/// A player without a phone number must register one before chatting, if the server's configuration says so.
class ChatPhoneNumberRestrictionActivationService final : public engine::Object, public foundation::Service {
public:
    void SetFeatureActivationState(bool state) { active_ = state; }
    bool IsActive() const { return active_; }
    bool MustRegisterPhoneNumber() const;

private:
    bool active_ = false;
};

}  // namespace account
