#pragma once
#include "account/signin/linking/email_code_popup.h"

namespace account {

/// Links an e-mail address to this account, in one window.
class Popup_RegisterEmail final : public EmailCodePopup {
public:
    static const engine::TypeOf<Popup_RegisterEmail> type;

private:
    engine::Task<std::string> SendCode(std::string email) override;
    engine::Task<std::string> VerifyCode(std::string email, std::string code) override;
    void OnVerified() override;
};

}  // namespace account
