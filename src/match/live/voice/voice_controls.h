#pragma once
#include "engine/view/button.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"
#include "match/flow/phases/current_phase.h"
#include "match/live/voice/voice_chat_factory.h"

namespace match {

/// Closes and opens the own microphone during the own turn.
class MuteMicrophoneView final : public VornView {
public:
    static const engine::TypeOf<MuteMicrophoneView> type;
    static constexpr auto place = &MatchScreen::footer;

    void SetClickAction(engine::Callback<void()> action);
    void SetMicrophoneVisibilityState(bool state);
    void SetMuteState(bool state);  // true: the microphone is live, and a tap mutes it
    /// Takes the whole row of the footer until it is shown anew: for a phase without other buttons.
    void FillRow();
    void ResetView() override { SetMicrophoneVisibilityState(false); }

private:
    engine::Ref<engine::Node> content, muteMicIcon, unMuteMicIcon, myTurnTransform;
    engine::Ref<engine::Button> micBtn;
};

/// What the player decides about voices by hand. It goes before the rules of the game: a speaker who was silenced, and
/// a microphone that was closed, stay so until the turn ends. The microphone does so even after a restart.
class VoiceControls final : public engine::Object {
public:
    void BeginPhase(const Message& phase);
    /// Null when the match has no voice.
    VoiceChat* Voice() const { return factory_->GetVoiceChat(); }

    /// Hears a player or doesn't, and says whether it is silenced now.
    bool ToggleSpeaker(int logicalId);
    bool IsSilenced(int logicalId) const { return silenced_.contains(logicalId); }

    /// The button of the own turn, for its phase to clean up. Null when the match has no voice.
    MuteMicrophoneView* ShowMicrophone(bool mine);
    /// A second one in the header, for the night, when the dialogs of the abilities cover the footer.
    MuteMicrophoneView* ShowNightMicrophone();
    /// Closes or opens the own microphone by hand.
    void SetMicrophoneClosed(bool closed);
    bool HasClosedMicrophone() const;

private:
    MuteMicrophoneView* Show(MuteMicrophoneView& view, bool mine);
    Needs<VoiceChatVornFactory> factory_;
    Needs<MatchScreen> screen_;
    Needs<CurrentPhase> phase_;
    engine::Ref<MuteMicrophoneView> nightButton_;
    std::set<int> silenced_;
    std::string turn_;  // the running phase, as the server has told it
};

}  // namespace match
