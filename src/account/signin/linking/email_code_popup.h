#pragma once
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"
#include "ui/texts/localized_text.h"

namespace account {

struct RegisterEmailStaticTexts {
    static constexpr const char* kGroup = "linking.window.";
    static constexpr ui::LocalizedText emailFormatIsInvalid{kGroup, "emailFormatIsInvalid"};
    static constexpr ui::LocalizedText placeHolderForEnterOtp{kGroup, "placeHolderForEnterOtp"};
    static constexpr ui::LocalizedText placeHolderForEnterEmail{kGroup, "placeHolderForEnterEmail"};
    static constexpr ui::LocalizedText enteredOtpIsNotValid{kGroup, "enteredOtpIsNotValid"};
    static constexpr ui::LocalizedText emailSuccessfullyRegistered{kGroup, "emailSuccessfullyRegistered"};
};

/// One window whose field takes an e-mail address first, and then the code that was sent there. The wait for another
/// code goes on while the popup is closed.
class EmailCodePopup : public ui::BasePopup {
public:
    static const engine::TypeOf<EmailCodePopup> type;

    // Buttons.
    void OnEmailConfirmButtonClick();
    void OnResendOtpButtonClick() { RequestCode().Forget(); }
    void OnOtpConfirmButtonClick();

    void OnCreate() override;

protected:
    // Both give what to tell the player: nothing when it went well.
    virtual engine::Task<std::string> SendCode(std::string email) = 0;
    virtual engine::Task<std::string> VerifyCode(std::string email, std::string code) = 0;
    virtual void OnVerified() = 0;

private:
    void SetupRegisterEmailState();
    void SetupOtpState();
    engine::Task<> RequestCode();
    engine::Task<> ConfirmCode(std::string code);

    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Label> errorText, placeHolderText, resendTimerCounter;
    engine::Ref<engine::Node> registerEmailSection, OtpSection, resendOtpButton;
    std::string email_;
};

}  // namespace account
