#pragma once
#include "engine/view/button.h"
#include "engine/view/canvas.h"
#include "engine/view/graphics.h"
#include "match/core/views/match_screen.h"
#include "match/live/voice/player_voice_status_presenter.h"

namespace match {

/// A bar below the header, which slides in while the voice is away, and for a moment when it is back or when
/// there is no microphone.
class VoiceStatusBarView final : public VornView {
public:
    static const engine::TypeOf<VoiceStatusBarView> type;
    static constexpr auto place = &MatchScreen::overlay;

    void ShowReconnecting(const std::string& title, const std::string& reason) {
        Show(State::Reconnecting, title, reason);
    }
    void ShowFailed(const std::string& title, const std::string& retryLabel, const std::string& rejoinLabel,
                    engine::Callback<void()> onRetry, engine::Callback<void()> onRejoin);
    void ShowConnected(const std::string& title, double seconds);
    void ShowNoMicrophone(const std::string& title, const std::string& reason, double seconds);
    void Hide();
    void OnFrame(double) override { MoveButtonsDown(); }

private:
    enum class State { Reconnecting, Failed, Connected, NoMicrophone };
    void Show(State state, const std::string& title, const std::string& reason);
    void Slide(bool in);
    void MoveButtonsDown();
    engine::Task<> HideAfter(double seconds);

    Needs<MatchScreen> screen_;
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Label> titleText, reasonText, retryText, rejoinText;
    engine::Ref<engine::Node> mutedIcon, connectedIcon, spinner, buttonsRow;
    engine::Ref<engine::Button> retryButton, rejoinButton;
    engine::Color reconnectingColor = engine::Color::Hex(0xFBC14B), failedColor = engine::Color::Hex(0xFF6B5E),
                  connectedColor = engine::Color::Hex(0x7ED957);
    double topOffset = 204, slideDistance = 24, fadeSeconds = 0.2;
    std::optional<engine::Task<>> autoHide_;
};

/// Tells the player how the own voice stands, and offers ways back.
class VoiceStatusBarPresenter final : public engine::Object {
public:
    VoiceStatusBarPresenter(VoiceChat& voiceChat, VoiceConnectionState& connection);

private:
    void HandleStatusChanged();
    void ShowNoMicrophone();
    static std::string ReasonOf(const std::string& error);
    void Rejoin();

    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
    engine::Ref<VoiceChat> voiceChat_;
    engine::Ref<VoiceConnectionState> connection_;
    engine::Ref<VoiceStatusBarView> view_;
    VoiceConnectionStatus lastStatus_{};
    bool knowsOfNoMicrophone_ = false;  // being told once is enough
};

/// All that the player sees of the voice connection, in a match that has one.
class VoiceStatusBarInitializer final : public engine::Object {
public:
    engine::Task<> Initialize();

private:
    Needs<VoiceChatInitializer> voice_;
    engine::Own<VoiceStatusBarPresenter> voiceStatusBarPresenter_;
    engine::Own<PlayerVoiceStatusPresenter> playerVoiceStatusPresenter_;
};

}  // namespace match
