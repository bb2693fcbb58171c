#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/button.h"
#include "engine/view/indicators.h"
#include "match/core/views/match_screen.h"
#include "match/seats/widgets/identity_views.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Around the seat of who speaks: a ring that runs empty with the turn, what the player speaks into, and a button to
/// hear no more of it.
class PlayerSpeakView final : public VornView {
public:
    static const engine::TypeOf<PlayerSpeakView> type;
    static constexpr int layer = 17;

    void ShowView(PlayerNameView* name);  // which turns green for so long
    void HideView();
    /// The ring, from now to the end of the turn by the match's clock.
    void StartUpdating(DateTime start, DateTime end, std::optional<double> interval = {});
    void SetRemainingPercent(double percent);
    void SetMuteState(bool hasMuted);
    void SetMuteAction(engine::Callback<void()> action);  // without one there is no button
    void SetSpeaker(const engine::Sprite& item) { playerSpeaker->sprite = item; }
    void ResetView() override { HideView(); }

private:
    engine::Task<> Run(DateTime start, DateTime end, double interval);
    engine::Ref<engine::Node> muteIcon;
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;  // a loudspeaker that moves, in place of the icon
    engine::Ref<engine::Button> micBtn;
    engine::Ref<engine::Ring> timer;
    engine::Ref<engine::Image> playerSpeaker;
    engine::Color startColor = engine::Color::Hex(0x4BE3A5), endColor = engine::Color::Hex(0xFFB52E);
    double timerUpdateInterval = 0.2;
    engine::Ref<PlayerNameView> name_;
    std::optional<engine::Task<>> updating_;
};

/// Light behind the speaker's portrait.
class PlayerSpeakGlowView final : public VornView {
public:
    static const engine::TypeOf<PlayerSpeakGlowView> type;
    static constexpr int layer = 1;
};

/// In the middle of the table: who speaks, and that there is a voice.
class SpeakerTitleView final : public VornView {
public:
    static const engine::TypeOf<SpeakerTitleView> type;
    static constexpr auto place = &MatchScreen::table;
    /// The bars below the name move while `isTalking` holds.
    void Show(const std::string& speaker, const std::string& next, engine::Callback<bool()> isTalking);
    /// Somebody else comes next: the speaker has granted a challenge.
    void ShowNext(const std::string& next) { nextName->SetText(next); }

private:
    void OnFrame(double seconds) override;

    engine::Ref<engine::Label> speakerName, nextName;
    engine::Ref<engine::SoundBars> voice;
    engine::Callback<bool()> isTalking_;
};

/// Ends the own turn.
class SkipTurnView final : public VornView {
public:
    static const engine::TypeOf<SkipTurnView> type;
    static constexpr auto place = &MatchScreen::footer;
    void Setup(engine::Callback<void()> OnInputAction);
    void FillRow() { GetNode().rect.SetWidth(widthAlone); }  // where there is no microphone beside it
    void ActivateView() { GetNode().SetActive(true); }
    void DeactivateView() { GetNode().SetActive(false); }

private:
    engine::Ref<engine::Button> button;
    double widthAlone = 1016;
};

}  // namespace match
