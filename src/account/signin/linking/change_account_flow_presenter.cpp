/*
 * Moves the player to another account by e-mail or by mobile number, filling in the steps that
 * ContactFlowPresenter leaves open. The e-mail way sends its requests through
 * EmailAuthentication_Service, the mobile way through UserAccountManager. Both end in OpenOtpPopup
 * with one callback that sends another code and one that verifies. Those callbacks give an empty
 * string for success and otherwise the text to show, which is how the shared steps tell the two
 * apart.
 */
#include "account/signin/linking/change_account_flow_presenter.h"

#include "account/auth/complaint.h"
#include "account/auth/one_time_codes.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/signin/login_signup_errors.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace account {

const TypeOf<ChangeAccountFlowPresenter> ChangeAccountFlowPresenter::type{
    "Features.Authentication.ChangeAccountFlowPresenter",
    {Operation("StartChangeAccountFlow", &ChangeAccountFlowPresenter::StartChangeAccountFlow)}};

namespace {

/// The stored number stays that of the present account until a code is verified.
Task<bool> SendSigninOtp(const std::string& phoneNumber, const std::string& otpMode) {
    // The number is read before the request and written back once SigninByMobile has returned its
    // task, without waiting for the answer. The caller awaits that task.
    const std::string ownNumber = Data<MobileNumber>();
    auto sent = ServiceLocator::Find<UserAccountManager>().SigninByMobile(phoneNumber, otpMode);
    SetData<MobileNumber>(ownNumber);
    return sent;
}

// Turns the bool of SendSigninOtp into the text form that the code popup's callbacks use.
Task<std::string> ResendSigninOtp(std::string phoneNumber, std::string otpMode) {
    if (co_await SendSigninOtp(phoneNumber, otpMode)) co_return "";
    co_return LastComplaint::Get().text;
}

Task<std::string> SwitchByMobile(std::string phoneNumber, std::string code) {
    auto& account = ServiceLocator::Find<UserAccountManager>();
    if (!co_await account.VerifyNormalAccountOTP(phoneNumber, code)) {
        // A refused code gives one of two texts: spent if this number's code may be used up,
        // otherwise invalid. With the status Disconnected nothing is known about the code, so the
        // last complaint is shown instead.
        const bool isAnswered = account.GetAuthenticationStatus() != AuthenticationStatus::Disconnected;
        if (isAnswered && OneTimeCodes::Get().MayBeSpent(phoneNumber)) co_return LoginSignupErrorMassages::OTPSpent;
        co_return isAnswered ? std::string(PopupTexts::message_verifyOTPInvalid) : LastComplaint::Get().text;
    }
    // Reached only with an accepted code, and written before the restart so that the value is in
    // place when the game starts anew.
    SetData<IsThisUsersFirstGameplaySession>(-1);
    co_await account.RestartWithNewAccount();
    co_return "";
}

}  // namespace

void ChangeAccountFlowPresenter::StartChangeAccountFlow() {
    auto& chooser = Popups().OpenPopup<Popup_ChooseEmailOrMobile>()->SetupForChangeAccount(
        Texts::Get("linking.change.choose_title"), Texts::Get("linking.change.choose"));
    FollowChoice(chooser.Answer()).Forget();
}

// By e-mail

EntryPrompt ChangeAccountFlowPresenter::EmailPrompt() const {
    return {Texts::Get("linking.change.title"), Texts::Get("linking.change.email")};
}

ChangeAccountFlowPresenter::Outcome ChangeAccountFlowPresenter::SendEmailCode(std::string email) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendChangeEmailRequest(email);
}

void ChangeAccountFlowPresenter::OpenEnterEmailOtpPopup(const std::string& email) {
    auto verify = [email](std::string code) {
        return ServiceLocator::Find<EmailAuthentication_Service>().SendVerifyOtpChangeEmailRequest(email, code);
    };
    // The first code and each resend go through the same SendEmailCode. The address is captured by
    // value because both callbacks run after this method has returned.
    OpenOtpPopup({Texts::Get("linking.change.title"), Texts::Get("linking.email_code")},
                 {this, [this, email] { return SendEmailCode(email); }}, {this, verify});
}

// By mobile number

EntryPrompt ChangeAccountFlowPresenter::MobilePrompt() const {
    return {Texts::Get("linking.change.mobile_title"), Texts::Get("linking.change.mobile")};
}

void ChangeAccountFlowPresenter::StartChangeAccountWithMobile(const std::string& phoneNumber,
                                                              const std::string& otpMode) {
    // The lookup of OnMobileEntered is skipped here, so its result is passed as a constant and the
    // overlay it would have opened is opened now.
    constexpr bool kAccountExists = true;
    ContinueWithNumber(phoneNumber, otpMode, kAccountExists, ShowOverlay()).Forget();
}

Task<> ChangeAccountFlowPresenter::ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists,
                                                      SharedOverlay overlay) {
    // Switching needs an account to switch to, so an unknown number ends here, before a code is
    // requested. The overlay is let go first so that it doesn't stay up with the message.
    if (!accountExists) {
        overlay.reset();
        co_return ShowErrorMessagePopup(PopupTexts::title_SigninError, PopupTexts::message_mobileNotFound);
    }
    if (co_await BehindOverlay(SendSigninOtp(phoneNumber, otpMode), std::move(overlay)))
        OpenMobileOtpEnterPopup(phoneNumber, otpMode);
    else
        ShowErrorMessagePopup(PopupTexts::title_SigninError, LastComplaint::Get().text);
}

void ChangeAccountFlowPresenter::OpenMobileOtpEnterPopup(const std::string& phoneNumber, const std::string& otpMode) {
    OpenOtpPopup({Texts::Get("linking.change.title"), Texts::Get("linking.mobile_code")},
                 {this, [phoneNumber, otpMode] { return ResendSigninOtp(phoneNumber, otpMode); }},
                 {this, [phoneNumber](std::string code) { return SwitchByMobile(phoneNumber, code); }});
}

}  // namespace account
