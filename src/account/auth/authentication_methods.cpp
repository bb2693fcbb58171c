#include "account/auth/authentication_methods.h"

#include "engine/kernel/strings.h"

namespace account {

const engine::TypeOf<Popup_SelectAuthenticationMethod> Popup_SelectAuthenticationMethod::type{
    "Features.Authentication.Popup_SelectAuthenticationMethod",
    {engine::Base<ui::BasePopup>(), engine::Field("sms", &Popup_SelectAuthenticationMethod::sms),
     engine::Field("bale", &Popup_SelectAuthenticationMethod::bale),
     engine::Field("userPassword", &Popup_SelectAuthenticationMethod::userPassword)}};

std::string OtpMode(AuthenticationMethod method) {
    switch (method) {
    case AuthenticationMethod::Sms: return "sms";
    case AuthenticationMethod::Bale: return "bale";
    case AuthenticationMethod::UserPassword: return "password";
    case AuthenticationMethod::None: break;
    }
    return "";
}

void AuthenticationMethodRepositoryService::AddAuthenticationMethods(const std::vector<std::string>& names) {
    using enum AuthenticationMethod;
    for (auto& name : names)
        for (auto method : {Sms, Bale, UserPassword}) {
            const bool isNamed = engine::EqualsIgnoringCase(name, engine::EnumName(method));
            if (isNamed && !std::ranges::count(methods_, method)) methods_.push_back(method);
        }
}

std::vector<AuthenticationMethod> AuthenticationMethodRepositoryService::GetSafeAvailableMethods() const {
    return methods_.empty() ? std::vector{AuthenticationMethod::Sms} : methods_;
}

engine::Task<AuthenticationMethod> AuthenticationMethodRepositoryService::ChooseAmong(
    const std::vector<AuthenticationMethod>& methods) {
    if (methods.size() > 1)
        return foundation::Popups().OpenPopup<Popup_SelectAuthenticationMethod>()->Setup(methods).Answer();
    engine::Completion<AuthenticationMethod> only;
    only.Set(methods[0]);
    return only.Result();
}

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
