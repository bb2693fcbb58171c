#include "account/auth/authentication_method_repository_service.h"

#include "account/auth/popup_select_authentication_method.h"
#include "engine/kernel/strings.h"

namespace account {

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

std::vector<AuthenticationMethod> AuthenticationMethodRepositoryService::GetCodeMethods() const {
    auto methods = GetSafeAvailableMethods();
    std::erase(methods, AuthenticationMethod::UserPassword);
    if (methods.empty()) methods.push_back(AuthenticationMethod::Sms);
    return methods;
}

engine::Task<AuthenticationMethod> AuthenticationMethodRepositoryService::ChooseForCode() const {
    const auto methods = GetCodeMethods();
    if (methods.size() > 1)
        return foundation::Popups().OpenPopup<Popup_SelectAuthenticationMethod>()->Setup(methods).Answer();
    engine::Completion<AuthenticationMethod> only;
    only.Set(methods[0]);
    return only.Result();
}

}  // namespace account
