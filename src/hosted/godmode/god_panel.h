#pragma once
#include "hosted/godmode/god_actions.h"
#include "hosted/screen/widgets.h"

namespace hosted {

/// The two choices above a button of the game master's panel.
class GodSubMenu final : public engine::Component {
public:
    static const engine::TypeOf<GodSubMenu> type;

    void OnCreate() override;
    void OnPressed();
    void Open();
    void CloseWithAnimation();
    void BackButton();

private:
    engine::Ref<engine::Node> contentTransform;
    bool isOpen_ = false;
};
using GodKickSubMenu = GodSubMenu;
using GodWarningSubMenu = GodSubMenu;

/// Pulses at the seat that the game master's actions are for.
class GodTargetIndictor final : public match::VornView {
public:
    static const engine::TypeOf<GodTargetIndictor> type;
    void OnEnable() override;

private:
    double startScale = 0.7, targetScale = 1.2;
};

/// The game master's footer: the abilities while a player speaks, the microphone while the game master does.
class GodPanel final : public engine::Component {
public:
    static const engine::TypeOf<GodPanel> type;
    enum class Face { GodPanel, GodAbility, GodVoice };  // the first is none

    void OnCreate() override;
    void SetActive(Face face);
    /// Shows the target.
    void SetData();
    void OnChangeMicrophoneState();
    /// The microphone may be switched elsewhere, such as when the application is paused.
    void OnFrame(double seconds) override;

private:
    void RequestSpeakingTurn();

    engine::Ref<engine::Node> abilityPresenter, voicePresenter, micOff;
    engine::Ref<match::PlayerPortraitView> abilityInfoPresenter, speakInfoPresenter;
    engine::Ref<engine::Button> skipButton, silentButton;
    engine::Ref<HoldButtonComponent> holdButton;
};

}  // namespace hosted
