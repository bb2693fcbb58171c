#include "account/signin/scene/guest_sync_mobile_flow_handler.h"

#include "account/auth/complaint.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "foundation/settings/sounds.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;

namespace account {

const TypeOf<GuestSyncMobileFlowHandler> GuestSyncMobileFlowHandler::type{
    "Features.Authentication.GuestSyncMobileFlowHandler", {Base<MobileFlowHandler>()}};

Task<bool> GuestSyncMobileFlowHandler::RequestCode(std::string number, std::string otpMode, bool accountExists,
                                                   SharedOverlay overlay) {
    overlay.reset();
    PlaySound(SoundType::HardError);
    if (!co_await ui::Popup_Message::Ask({.Title = Texts::Get("linking.link.title"),
                                          .Content = accountExists ? Data<AfterGuestIsOverMessageForOldMobile>()
                                                                   : Data<AfterGuestIsOverMessageForNewMobile>(),
                                          .ConfirmButtonTitle = Texts::Get("signin.confirm"),
                                          .CancelButtonTitle = Texts::Get("signin.back")}))
        co_return false;

    SetData<IsThisUsersFirstGameplaySession>(-1);
    if (co_await BehindOverlay(ServiceLocator::Find<UserAccountManager>().SignupByMobile(number, otpMode)))
        co_return true;
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ShowErrorMessagePopup(PopupTexts::title_SignupError, LastComplaint::Get().text);
    co_return false;
}

void GuestSyncMobileFlowHandler::SetupCodeStep(OtpVerificationStep::Setup setup) {
    stepTwo->Find<GuestMobileOtpVerficationStep>()->Setup(std::move(setup));
}

}  // namespace account
