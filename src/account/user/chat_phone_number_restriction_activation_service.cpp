#include "account/user/chat_phone_number_restriction_activation_service.h"

#include "account/user/user_model_container.h"

namespace account {

bool ChatPhoneNumberRestrictionActivationService::MustRegisterPhoneNumber() const {
    if (!active_) return false;
    auto& me = foundation::ServiceLocator::Find<UserModelContainer>().User();
    return !me.identification || me.identification->phoneNumber.empty();
}

}  // namespace account
