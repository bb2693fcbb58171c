#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"

/// Small components of the conversation screen.
namespace social {

/// Covers the input bar while the server asks for a phone number that the player has not linked.
class SocialChatPhoneNumberGate final : public engine::Component {
public:
    static const engine::TypeOf<SocialChatPhoneNumberGate> type;

    /// True when the gate is shut.
    bool Refresh();
    void OnFrame(double) override;

private:
    void Connect();

    engine::Ref<engine::Node> panel;
    double nextCheck_ = 0;
};

/// Explains, on a tap, that chatting needs a phone number.
struct PhoneNumberRequiredClickHandler final : engine::Component {
    static const engine::TypeOf<PhoneNumberRequiredClickHandler> type;
    void ShowPopup();
};

/// The sheet of reasons for a report. A reason is its button's text.
class SocialChatReportReasonView final : public engine::Component {
public:
    static const engine::TypeOf<SocialChatReportReasonView> type;

    void Show(engine::Callback<void(std::string)> onSelected);
    void Hide();
    void OnCreate() override;

private:
    void Choose(std::string reason);

    std::vector<engine::Ref<engine::Button>> reasonButtons;
    engine::Callback<void(std::string)> selected_;
};

/// Keeps its node as wide as the part of its parent that is on the screen.
struct SocialDirectChatLayout final : engine::Component {
    static const engine::TypeOf<SocialDirectChatLayout> type;

    void FitToViewport();
    void OnEnable() override { FitToViewport(); }
    void AfterFrame(double) override { FitToViewport(); }
};

}  // namespace social
