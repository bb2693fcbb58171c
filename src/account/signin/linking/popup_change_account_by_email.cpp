/*
 * Connects the two steps of EmailCodePopup to the account-switching requests of
 * EmailAuthentication_Service, passing their result texts through unchanged.
 */
#include "account/signin/linking/popup_change_account_by_email.h"

#include "account/signin/email_authentication_service.h"

using foundation::ServiceLocator;

namespace account {

const engine::TypeOf<Popup_ChangeAccountByEmail> Popup_ChangeAccountByEmail::type{
    "Features.Authentication.Popup_ChangeAccountByEmail", {engine::Base<EmailCodePopup>()}};

// Also runs for each resend, with the address confirmed in the first step.
engine::Task<std::string> Popup_ChangeAccountByEmail::SendCode(std::string email) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendChangeEmailRequest(email);
}

engine::Task<std::string> Popup_ChangeAccountByEmail::VerifyCode(std::string email, std::string code) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendVerifyOtpChangeEmailRequest(email, code);
}

}  // namespace account
