#pragma once
#include "account/signin/linking/contact_flow_presenter.h"

namespace account {

/// Puts this device on another account, named by its e-mail address or mobile number. Nothing changes before the code
/// is verified; then the game starts anew with that account.
class ChangeAccountFlowPresenter final : public ContactFlowPresenter {
public:
    static const engine::TypeOf<ChangeAccountFlowPresenter> type;
    void StartChangeAccountFlow();
    /// For a number that is known to have an account.
    void StartChangeAccountWithMobile(const std::string& phoneNumber, const std::string& otpMode);

private:
    EntryPrompt EmailPrompt() const override;
    EntryPrompt MobilePrompt() const override;
    Outcome SendEmailCode(std::string email) override;
    void OpenEnterEmailOtpPopup(const std::string& email) override;
    engine::Task<> ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists,
                                      SharedOverlay overlay) override;

    void OpenMobileOtpEnterPopup(const std::string& phoneNumber, const std::string& otpMode);
};

}  // namespace account
