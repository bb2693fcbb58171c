#pragma once
#include "account/signin/linking/email_code_popup.h"

namespace account {

/// Signs in to the account of an e-mail address, in one window.
class Popup_ChangeAccountByEmail final : public EmailCodePopup {
public:
    static const engine::TypeOf<Popup_ChangeAccountByEmail> type;

private:
    engine::Task<std::string> SendCode(std::string email) override;
    engine::Task<std::string> VerifyCode(std::string email, std::string code) override;
    void OnVerified() override { Close(); }
};

}  // namespace account
