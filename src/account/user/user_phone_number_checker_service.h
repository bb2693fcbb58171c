#pragma once
#include "account/user/user_model_container.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"

namespace account {

/// Whether the signed-in player has registered a phone number.
class UserPhoneNumberCheckerService final : public foundation::StateService<UserPhoneNumberCheckerService> {
public:
    bool HasPhoneNumber() const {
        const auto& identification = foundation::ServiceLocator::Find<UserModelContainer>().User().identification;
        return *isPhoneNumberSet_ || (identification && !identification->phoneNumber.empty());
    }
    /// The server has just verified one, whether or not its next description of the player says so.
    void MarkPhoneNumberAsSet() { *isPhoneNumberSet_ = true; }

private:
    foundation::PerAccount<bool> isPhoneNumberSet_;
};

}  // namespace account
