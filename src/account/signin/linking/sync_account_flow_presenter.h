#pragma once
#include "account/signin/linking/contact_flow_presenter.h"

namespace account {

/// Links an e-mail address or a mobile number to this account, for a reward, so that the player can return to it. A
/// number that belongs to another account leads to the offer to switch there.
class SyncAccountFlowPresenter final : public ContactFlowPresenter {
public:
    static const engine::TypeOf<SyncAccountFlowPresenter> type;
    void StartSyncAccountFlow();
    /// Skips the choice, for what needs a number.
    void StartSyncMobileFlow();

private:
    EntryPrompt EmailPrompt() const override;
    EntryPrompt MobilePrompt() const override;
    Outcome SendEmailCode(std::string email) override;
    void OpenEnterEmailOtpPopup(const std::string& email) override;
    engine::Task<> ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists,
                                      SharedOverlay overlay) override;

    void CopyRewards();
    void OfferChangeAccountToRegisteredMobile(const std::string& phoneNumber, const std::string& otpMode);
    void OpenMobileOtpEnterPopup(const std::string& phoneNumber, const std::string& otpMode);
    Outcome VerifyEmail(std::string email, std::string code);
    Outcome VerifyMobile(std::string phoneNumber, std::string code);
    void FinishMobileFlow(const std::string& phoneNumber);

    // As they were when the flow began.
    RewardDto emailRewardDto_, mobileRewardDto_;
};

}  // namespace account
