#include "account/user/chat_phone_number_restriction_activation_service.h"

#include "account/user/user_phone_number_checker_service.h"

namespace account {

bool ChatPhoneNumberRestrictionActivationService::MustRegisterPhoneNumber() const {
    return active_ && !UserPhoneNumberCheckerService::Get().HasPhoneNumber();
}

}  // namespace account
