#include "account/signin/linking/change_account_flow_presenter.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/behind_overlay.h"
#include "account/signin/email_authentication_service.h"
#include "account/signin/login_signup_errors.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace account {

using ChangeFlow = ChangeAccountFlowPresenter;
const TypeOf<ChangeFlow> ChangeFlow::type{"Features.Authentication.ChangeAccountFlowPresenter",
                                          {Operation("StartChangeAccountFlow", &ChangeFlow::StartChangeAccountFlow)}};

namespace {

/// The stored number stays that of the present account until a code is verified.
Task<bool> SendSigninOtp(const std::string& phoneNumber, const std::string& otpMode) {
    const std::string ownNumber = Data<MobileNumber>();
    auto sent = ServiceLocator::Find<UserAccountManager>().SigninByMobile(phoneNumber, otpMode);
    SetData<MobileNumber>(ownNumber);
    return sent;
}

Task<std::string> ResendSigninOtp(std::string phoneNumber, std::string otpMode) {
    auto sent = SendSigninOtp(phoneNumber, otpMode);
    if (co_await sent) co_return "";
    co_return PopupTexts::message_CommonConfigGetFailed;
}

Task<std::string> SwitchByMobile(std::string phoneNumber, std::string code) {
    auto& account = ServiceLocator::Find<UserAccountManager>();
    auto verified = account.VerifyNormalAccountOTP(phoneNumber, code);
    if (!co_await verified) co_return Texts::Get("linking.mobile_code");
    SetData<IsThisUsersFirstGameplaySession>(-1);
    auto restarted = account.RestartWithNewAccount();
    co_await restarted;
    co_return "";
}

}  // namespace

void ChangeFlow::StartChangeAccountFlow() {
    auto& chooser = Popups().OpenPopup<Popup_ChooseEmailOrMobile>()->SetupForChangeAccount(
        Texts::Get("linking.change.choose_title"), Texts::Get("linking.change.choose"));
    FollowChoice(chooser.Answer()).Forget();
}

// By e-mail

EntryPrompt ChangeFlow::EmailPrompt() const {
    return {Texts::Get("linking.change.title"), Texts::Get("linking.change.email")};
}

ChangeFlow::Outcome ChangeFlow::SendEmailCode(std::string email) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendChangeEmailRequest(email);
}

void ChangeFlow::OpenEnterEmailOtpPopup(const std::string& email) {
    auto verify = [email](std::string code) {
        return ServiceLocator::Find<EmailAuthentication_Service>().SendVerifyOtpChangeEmailRequest(email, code);
    };
    OpenOtpPopup({Texts::Get("linking.change.title"), Texts::Get("linking.email_code")},
                 {this, [this, email] { return SendEmailCode(email); }}, {this, verify});
}

// By mobile number

EntryPrompt ChangeFlow::MobilePrompt() const {
    return {Texts::Get("linking.change.mobile_title"), Texts::Get("linking.change.mobile")};
}

void ChangeFlow::StartChangeAccountWithMobile(const std::string& phoneNumber, const std::string& otpMode) {
    constexpr bool kAccountExists = true;
    ContinueWithNumber(phoneNumber, otpMode, kAccountExists).Forget();
}

Task<> ChangeFlow::ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists) {
    if (!accountExists)
        co_return ShowErrorMessagePopup(PopupTexts::title_SigninError, PopupTexts::message_mobileNotFound);
    auto sent = BehindOverlay(SendSigninOtp(phoneNumber, otpMode));
    if (co_await sent)
        OpenMobileOtpEnterPopup(phoneNumber, otpMode);
    else
        ShowErrorMessagePopup(PopupTexts::title_SigninError, PopupTexts::message_SigninError);
}

void ChangeFlow::OpenMobileOtpEnterPopup(const std::string& phoneNumber, const std::string& otpMode) {
    OpenOtpPopup({Texts::Get("linking.change.title"), Texts::Get("linking.mobile_code")},
                 {this, [phoneNumber, otpMode] { return ResendSigninOtp(phoneNumber, otpMode); }},
                 {this, [phoneNumber](std::string code) { return SwitchByMobile(phoneNumber, code); }});
}

}  // namespace account
