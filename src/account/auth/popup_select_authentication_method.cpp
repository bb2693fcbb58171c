#include "account/auth/popup_select_authentication_method.h"

namespace account {

const engine::TypeOf<Popup_SelectAuthenticationMethod> Popup_SelectAuthenticationMethod::type{
    "Features.Authentication.Popup_SelectAuthenticationMethod",
    {engine::Base<ui::BasePopup>(), engine::Field("sms", &Popup_SelectAuthenticationMethod::sms),
     engine::Field("bale", &Popup_SelectAuthenticationMethod::bale),
     engine::Field("userPassword", &Popup_SelectAuthenticationMethod::userPassword)}};

Popup_SelectAuthenticationMethod& Popup_SelectAuthenticationMethod::Setup(
    const std::vector<AuthenticationMethod>& methods) {
    using enum AuthenticationMethod;
    for (auto& [method, button] : {std::pair(Sms, sms), {Bale, bale}, {UserPassword, userPassword}}) {
        button->GetNode().SetActive(std::ranges::count(methods, method) > 0);
        button->clicked.Add(this, [this, method] {
            Give(method);
            Close({}, 0.1f);
        });
    }
    return *this;
}

}  // namespace account
