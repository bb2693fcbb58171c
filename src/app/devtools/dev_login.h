#pragma once
#include "engine/view/text_input.h"

namespace app {

/// A button of the tester's bar. It follows the finger and acts when it is released, also after a drag.
class DraggableButton final : public engine::Component, public engine::PressHandler, public engine::DragHandler {
public:
    static const engine::TypeOf<DraggableButton> type;
    engine::Event<> onClick;

    void OnPress(engine::Touch& touch) override;
    void OnClick(engine::Touch&) override { onClick.Raise(); }
    void OnDrag(engine::Touch& touch) override;
    void OnDragEnd(engine::Touch&) override { onClick.Raise(); }

private:
    engine::Vec2 dragOffset_;
};

/// The tester's bar over every scene: it signs in to test accounts, closes popups, rejoins the match, and drops the
/// connection to the game server. The console's option "Quick Login Bar" shows and hides it.
class DevLogin final : public engine::Component {
public:
    static const engine::TypeOf<DevLogin> type;
    void OnCreate() override;

private:
    void MakeButtons();
    void ListAccounts();
    void CloseMenu() { menu->SetActive(false); }
    void SendCode() { SendCodeTo(numberInput->Text()).Forget(); }
    void SignIn() { SignInAs(numberInput->Text(), otpInput->Text()).Forget(); }
    engine::Task<> SendCodeTo(std::string number);
    engine::Task<> SignInAs(std::string number, std::string otp);
    engine::Task<> Rejoin();

    // In this order: the check leaves the loading overlay up, and the request takes it down.
    engine::Task<bool> CheckPhoneExistState(std::string number);  // false: the server has no account with it
    /// For a number without an account it begins a sign-up, so that a test account is made at its first use.
    engine::Task<> RequestOtpCode(std::string number, bool hasAccount);
    engine::Task<bool> CheckOtp(std::string phoneNumberHolder, std::string otp);

    engine::Ref<engine::Node> bar;
    engine::Ref<engine::Node> menu;
    engine::Ref<engine::Node> accounts;
    engine::Ref<engine::TextInput> numberInput;
    engine::Ref<engine::TextInput> otpInput;
    engine::Ref<engine::TextInput> ip;
    engine::Ref<engine::TextInput> port;
};

}  // namespace app
