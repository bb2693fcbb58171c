/*
 * Leads the player from the choice of e-mail or mobile to the reward for linking. Both entry
 * points copy the rewards first, and the prompts and the final popup then read those copies. The
 * address or number travels from step to step as an argument or a captured copy, not as a member.
 * A code popup gets one callback that sends another code and one that checks what was typed, where
 * an empty text means success. A number that already has an account takes a shorter way: it
 * finishes at once if it is this account's own, and otherwise leads to an offer to switch.
 */
#include "account/signin/linking/sync_account_flow_presenter.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/signin/linking/change_account_flow_presenter.h"
#include "account/signin/linking/popup_enter_mobile.h"
#include "account/signin/login_signup_errors.h"
#include "engine/kernel/utf8.h"
#include "foundation/settings/sounds.h"
#include "rewards/result/popup_reward_result.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using namespace foundation;

namespace account {

const TypeOf<SyncAccountFlowPresenter> SyncAccountFlowPresenter::type{
    "Features.Authentication.SyncAccountFlowPresenter",
    {Operation("StartSyncAccountFlow", &SyncAccountFlowPresenter::StartSyncAccountFlow),
     Operation("StartSyncMobileFlow", &SyncAccountFlowPresenter::StartSyncMobileFlow)}};

namespace {

/// The server has granted it; the popup refreshes the wallet.
void ShowLinkingReward(const RewardDto& reward) {
    // A count of 0 opens no popup, so linking without a reward ends with the toast alone.
    if (reward.RewardCount <= 0) return;
    Popups().OpenPopup<rewards::Popup_RewardResult>()->Setup(reward.Currency(), reward.RewardCount, "");
}

/// Keeps the groups of a number in their order inside a right-to-left sentence.
std::string LeftToRight(const std::string& text) { return "\u2066" + text + "\u2069"; }

}  // namespace

void SyncAccountFlowPresenter::StartSyncAccountFlow() {
    // Has to come before the popup opens, because the chooser shows both rewards.
    CopyRewards();
    auto& chooser = Popups().OpenPopup<Popup_ChooseEmailOrMobile>()->SetupForSyncAccount(
        Texts::Get("linking.link.title"), Texts::Get("linking.link.choose"), emailRewardDto_, mobileRewardDto_);
    FollowChoice(chooser.Answer()).Forget();
}

void SyncAccountFlowPresenter::StartSyncMobileFlow() {
    // While the window for the number is open, a second start does nothing: no other window is
    // stacked on it, and the rewards copied for the running flow stay as they are.
    if (Popups().GetPopup<Popup_EnterMobile>()) return;
    CopyRewards();
    OpenMobileEnterPopup();
}

// Works on copies so that the amount promised in the prompts is also the one shown at the end,
// even if the service's values change in between.
void SyncAccountFlowPresenter::CopyRewards() {
    auto& service = ServiceLocator::Find<EmailAuthentication_Service>();
    emailRewardDto_ = service.EmailRewardDto;
    mobileRewardDto_ = service.MobileRewardDto;
}

// By e-mail

EntryPrompt SyncAccountFlowPresenter::EmailPrompt() const {
    return {Texts::Get("linking.link.email_title"), Texts::Get("linking.link.email"), emailRewardDto_};
}

SyncAccountFlowPresenter::Outcome SyncAccountFlowPresenter::SendEmailCode(std::string email) {
    return ServiceLocator::Find<EmailAuthentication_Service>().SendSyncEmailRequest(email);
}

void SyncAccountFlowPresenter::OpenEnterEmailOtpPopup(const std::string& email) {
    // Both callbacks hold their own copy of the address, since they run long after the reference
    // passed in here may have gone.
    OpenOtpPopup({Texts::Get("linking.link.email_title"), Texts::Get("linking.email_code"), emailRewardDto_},
                 {this, [this, email] { return SendEmailCode(email); }},
                 {this, [this, email](std::string code) { return VerifyEmail(email, code); }});
}

SyncAccountFlowPresenter::Outcome SyncAccountFlowPresenter::VerifyEmail(std::string email, std::string code) {
    const std::string failure =
        co_await ServiceLocator::Find<EmailAuthentication_Service>().SendVerifyOtpRequest(email, code);
    // A failure goes back to the code popup as text, before any toast or reward is shown.
    if (!failure.empty()) co_return failure;
    ui::Toast(ui::ToastKey::EmailRegistered);
    ShowLinkingReward(emailRewardDto_);
    co_return "";
}

// By mobile number

EntryPrompt SyncAccountFlowPresenter::MobilePrompt() const {
    return {Texts::Get("linking.link.mobile_title"), Texts::Get("linking.link.mobile"), mobileRewardDto_};
}

Task<> SyncAccountFlowPresenter::ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists,
                                                    SharedOverlay overlay) {
    if (accountExists) {
        // The overlay stays up while ownership is looked up, and is let go before either branch
        // puts something of its own on the screen.
        const bool isOwn = co_await ServiceLocator::Find<UserAccountManager>().HasLinked(phoneNumber);
        overlay.reset();
        if (isOwn) co_return FinishMobileFlow(phoneNumber);  // the answer to its code was lost
        co_return OfferChangeAccountToRegisteredMobile(phoneNumber, otpMode);
    }
    // Ownership of the overlay moves into the wrapped request, so it must not be used here after
    // this statement.
    auto sent = BehindOverlay(ServiceLocator::Find<UserAccountManager>().SendSyncMobileRequest(phoneNumber, otpMode),
                              std::move(overlay));
    // Written before the reply is awaited, so it is -1 even when the request then fails.
    SetData<IsThisUsersFirstGameplaySession>(-1);
    const std::string failure = co_await sent;
    if (failure.empty())
        OpenMobileOtpEnterPopup(phoneNumber, otpMode);
    else
        ShowErrorMessagePopup(Texts::Get("linking.link.mobile_failed"), failure);
}

void SyncAccountFlowPresenter::OfferChangeAccountToRegisteredMobile(const std::string& phoneNumber,
                                                                    const std::string& otpMode) {
    // Captures copies, because it runs when the player confirms, after this method has returned.
    // FindOrAdd reuses a presenter that the node already has.
    auto switchAccount = [this, phoneNumber, otpMode] {
        GetNode().FindOrAdd<ChangeAccountFlowPresenter>().StartChangeAccountWithMobile(phoneNumber, otpMode);
    };
    PlaySound(SoundType::HardError);
    // The switch hangs on the confirm button alone; cancelling has no action here and leaves the
    // player in this account.
    ui::Popup_Message::Ask(
        {.Title = Texts::Get("linking.taken.title"),
         .Content = Texts::Get("linking.taken.message", {LeftToRight(utf8::PersianDigits(phoneNumber))}),
         .Leaves = ui::DialogAnswer::Confirm,
         .ConfirmButtonTitle = Texts::Get("linking.taken.confirm"),
         .CancelButtonTitle = Texts::Get("linking.taken.cancel"),
         .ConfirmButtonAction = {this, switchAccount}})
        .Forget();
}

void SyncAccountFlowPresenter::OpenMobileOtpEnterPopup(const std::string& phoneNumber, const std::string& otpMode) {
    // Keeps the mode of the first request, so another code is asked for in the same way as the
    // first one.
    auto resend = [phoneNumber, otpMode] {
        return ServiceLocator::Find<UserAccountManager>().SendSyncMobileRequest(phoneNumber, otpMode);
    };
    OpenOtpPopup({Texts::Get("linking.link.mobile_title"), Texts::Get("linking.mobile_code"), mobileRewardDto_},
                 {this, resend},
                 {this, [this, phoneNumber](std::string code) { return VerifyMobile(phoneNumber, code); }});
}

SyncAccountFlowPresenter::Outcome SyncAccountFlowPresenter::VerifyMobile(std::string phoneNumber, std::string code) {
    const std::string failure =
        co_await ServiceLocator::Find<UserAccountManager>().SendSyncMobileVerifyRequest(phoneNumber, code);
    // The flow is finished before the empty text is returned, so the toast and the reward are
    // already under way when the code popup learns of the success.
    if (failure.empty()) FinishMobileFlow(phoneNumber);
    co_return failure;
}

// Reached in two ways: after a correct code, and from ContinueWithNumber without any code when the
// number already belongs to this account. It therefore can't count on a code popup being open, and
// closes the one for the number itself.
void SyncAccountFlowPresenter::FinishMobileFlow(const std::string& phoneNumber) {
    CloseMobileEnterPopup();
    if (Data<SyncedMobile>().empty()) SetData<SyncedMobile>(phoneNumber);  // the server's spelling is preferred
    ui::Toast(ui::ToastKey::MobileRegistered);
    ShowLinkingReward(mobileRewardDto_);
}

}  // namespace account
