/*
 * Leads the player from choosing a contact, through typing it, to typing the code sent there. The
 * derived presenter supplies the prompts and requests; this code opens and closes the popups
 * around them. Requests with a text outcome go through Succeeds, which shows a failure and returns
 * false, so callers only decide what happens to their popup. The mobile way first picks a method
 * for the code and looks the number up, then leaves the rest to ContinueWithNumber.
 */
#include "account/signin/linking/contact_flow_presenter.h"

#include "account/auth/authentication_method_repository_service.h"
#include "account/auth/complaint.h"
#include "account/auth/one_time_codes.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/linking/popup_enter_email.h"
#include "account/signin/linking/popup_enter_mobile.h"
#include "account/signin/login_signup_errors.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using foundation::Popups;
using foundation::ServiceLocator;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace account {
namespace {

// After a failed resend the typed text and the countdown stay as they were, since no new code is
// on its way.
Task<> ResendCode(Popup_EnterOtp& popup, Task<std::string> outcome) {
    if (!co_await Succeeds(outcome)) co_return;
    popup.ClearInput();
    popup.ResetCountDown();
}

// A wrong code leaves the popup open for another try. If the code may be spent, the wait is cut to
// 0 so that a new one can be requested soon.
Task<> VerifyCode(Popup_EnterOtp& popup, Task<std::string> outcome) {
    if (co_await Succeeds(outcome))
        popup.Close();
    else if (OneTimeCodes::Get().MayLastBeSpent())
        popup.ResetCountDown(0);  // only another code helps
}

}  // namespace

Task<bool> Succeeds(Task<std::string> outcome) {
    const std::string failure = co_await BehindOverlay(outcome);
    // An empty string means success, so a request that fails without a text would pass for one
    // that went well.
    if (!failure.empty()) ShowErrorMessagePopup(PopupTexts::title_VerifyOTPExpired, failure);
    co_return failure.empty();
}

Task<> ContactFlowPresenter::FollowChoice(Task<ContactKind> choice) {
    // ContactKind::None matches neither test, so the flow ends without opening anything.
    const ContactKind kind = co_await choice;
    if (kind == ContactKind::Email) OpenEmailEnterPopup();
    if (kind == ContactKind::Mobile) OpenMobileEnterPopup();
}

void ContactFlowPresenter::OpenEmailEnterPopup() {
    auto* popup = Popups().OpenPopup<Popup_EnterEmail>();
    popup->Setup(EmailPrompt(), {this, [this, popup](std::string email) { OnEmailEntered(*popup, email).Forget(); }});
}

Task<> ContactFlowPresenter::OnEmailEntered(AccountEntryPopup& popup, std::string email) {
    // The address popup closes only once the code is sent; after a failure it stays, with the
    // address still in it.
    if (!co_await Succeeds(SendEmailCode(email))) co_return;
    popup.Close();
    OpenEnterEmailOtpPopup(email);
}

void ContactFlowPresenter::OpenMobileEnterPopup() {
    Popups().OpenPopup<Popup_EnterMobile>()->Setup(
        MobilePrompt(), {this, [this](std::string number) { OnMobileEntered(number).Forget(); }});
}

void ContactFlowPresenter::CloseMobileEnterPopup() {
    // The popup may not be open: StartChangeAccountWithMobile reaches the code step without it.
    if (auto* popup = Popups().GetPopup<Popup_EnterMobile>()) popup->Close();
}

Task<> ContactFlowPresenter::OnMobileEntered(std::string phoneNumber) {
    const AuthenticationMethod method =
        co_await ServiceLocator::Find<AuthenticationMethodRepositoryService>().ChooseForCode();
    if (method == AuthenticationMethod::None) co_return;

    SharedOverlay overlay = ShowOverlay();
    // Three results: true or false is the server's answer and goes on to ContinueWithNumber, while
    // an empty optional means the lookup itself failed. Testing accountExists asks only whether
    // there is an answer, not what it is.
    const std::optional<bool> accountExists =
        co_await ServiceLocator::Find<UserAccountManager>().DoesThisAccountExistWithMobile(phoneNumber);
    if (accountExists)
        co_return ContinueWithNumber(phoneNumber, OtpMode(method), *accountExists, std::move(overlay)).Forget();
    overlay.reset();
    ShowErrorMessagePopup(LoginSignupErrorMassages::loginSignupServerError, LastComplaint::Get().text);
}

void ContactFlowPresenter::OpenOtpPopup(const EntryPrompt& prompt, Callback<Outcome()> resend,
                                        Callback<Outcome(std::string)> verify) {
    CloseMobileEnterPopup();
    auto* popup = Popups().OpenPopup<Popup_EnterOtp>();
    auto onResend = [popup, resend] { ResendCode(*popup, resend()).Forget(); };
    auto onEntered = [popup, verify](std::string code) { VerifyCode(*popup, verify(code)).Forget(); };
    popup->Setup(prompt, {this, onResend}, {this, onEntered});
}

}  // namespace account
