/*
 * Fills in the steps that EmailCodePopup leaves to its subclass: asking for a code, checking it,
 * and what the player sees once the check has passed. Both requests pass the service's text
 * straight on; SyncAccountFlowPresenter makes the same two requests and reads an empty text as
 * success.
 */
#include "account/signin/linking/popup_register_email.h"

#include "account/signin/email_authentication_service.h"
#include "foundation/analytics/micro_events.h"
#include "ui/toasts/toasts.h"

using foundation::ServiceLocator;

namespace account {

const engine::TypeOf<Popup_RegisterEmail> Popup_RegisterEmail::type{"Features.Authentication.Popup_RegisterEmail",
                                                                    {engine::Base<EmailCodePopup>()}};

engine::Task<std::string> Popup_RegisterEmail::SendCode(std::string email) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendSyncEmailRequest(email);
}

// The task is handed on without being awaited, so the outcome reaches the base popup just as the
// service words it.
engine::Task<std::string> Popup_RegisterEmail::VerifyCode(std::string email, std::string code) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendVerifyOtpRequest(email, code);
}

void Popup_RegisterEmail::OnVerified() {
    constexpr float kReportedCoins = 0;  // this popup promises no reward
    foundation::Raise(
        analytics::ResourceChangedEvent(analytics::ResourceFlow::Source, analytics::ResourceCurrencyType::Coin,
                                        kReportedCoins, "RegisterEmail", "RegisterEmail"),
        this);
    ui::Toast(RegisterEmailStaticTexts::emailSuccessfullyRegistered);
}

}  // namespace account
