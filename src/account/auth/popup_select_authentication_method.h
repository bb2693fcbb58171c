#pragma once
#include "account/auth/authentication_method_repository_service.h"
#include "ui/popups/answers.h"
#include "ui/popups/base_popup.h"

namespace account {

/// Asks which way the code shall take.
class Popup_SelectAuthenticationMethod final : public ui::BasePopup, public ui::Answers<AuthenticationMethod> {
public:
    static const engine::TypeOf<Popup_SelectAuthenticationMethod> type;
    Popup_SelectAuthenticationMethod& Setup(const std::vector<AuthenticationMethod>& methods);

private:
    engine::Ref<engine::Button> sms, bale, userPassword;
};

}  // namespace account
