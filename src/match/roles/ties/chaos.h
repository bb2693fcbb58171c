#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/live/voice/voice_controls.h"
#include "match/roles/prompts/seat_question.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/link/game_server.h"

namespace match {

// Chaos: the last players all speak at once, and then each picks whose hand to shake. Without two who pick each other
// it begins again.

class ChaosSpeakingPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<ChaosStartedAnnouncementResponse> started);
    void Present(const RejoinResponseModel<ChaosStartedAnnouncementResponse>& started);

private:
    bool TakesPart(const ChaosStartedAnnouncementResponse& chaos) const;
    engine::Task<> Speak(ChaosStartedAnnouncementResponse chaos);
    engine::Task<> ShowSpeaker(int player, DateTime start, DateTime end);
    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<VoiceControls> voices_;
    foundation::TimeSpan announcerAnimationDuration_{};
};

/// Asks this player whose hand to shake.
class ChaosTargetSelectionPresenter final : public engine::Object {
public:
    void Present(const ChaosHandshakingResponse& offer);
    void Present(const RejoinResponseModel<ChaosHandshakingResponse>& offer);

private:
    void ChoosePlayerToHandShake(int player);
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<SeatQuestions> questions_;
};

/// At a seat: the number of the player whom it has picked.
class ChaosHandshakingResultView final : public VornView {
public:
    static const engine::TypeOf<ChaosHandshakingResultView> type;
    void Show();
    void SetNumber(int number) { numberText->SetText(ui::NumberText(number)); }
    /// A pick that has only just come stays until it has been read.
    void ResetView() override;

private:
    engine::Ref<engine::Label> numberText;
    engine::Ref<engine::SkeletonGraphic> spine;
    std::string spineAnimation;
    double readAt_ = 0;  // game time
};

class ChaosHandshakingResultPresenter final : public engine::Object {
public:
    void Present(const ChaosHandshakeSelectResponse& pick);

private:
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<HeaderTitleViewManager> title_;
};

class ChaosResultPresenter final : public engine::Object {
public:
    engine::Task<> Present(ChaosHandshakingResultResponse result);

private:
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
