#include "match/flow/speaking/player_speak_presenter.h"

#include "match/core/model/gameplay_states.h"
#include "match/seats/emotes/player_emote_button_view.h"

using engine::Task;

namespace match {

PlayerSpeakPresenter::PlayerSpeakPresenter()
    : SpeakingFloor(&UIStateCleaner::RegisterViewToGetClean<DaySpeakingState>) {}

/// In the introduction round nobody has done anything yet that one could suspect, and the game master knows all roles.
std::string PlayerSpeakPresenter::WhatSpeakersDo(Kind kind) {
    if (kind == Kind::GameMaster) return "leading";
    if (kind == Kind::Challenge) return "challenging";
    return kind == Kind::BlindDay ? "introducing" : "speaking";
}

HeaderTitleTextKey PlayerSpeakPresenter::TitleOfOthers(Kind kind) {
    return kind == Kind::GameMaster ? HeaderTitleTextKey::GameMasterSpeaking : HeaderTitleTextKey::PlayerSpeaking;
}

Task<> PlayerSpeakPresenter::Speak(PlayerTurnDto turn, Kind kind) {
    const int phase = phase_->Number();
    // Before the challenge that was granted, the game master may speak, or who granted it may finish a turn that was
    // interrupted.
    if (kind != Kind::GameMaster && turn.CurrentTurn != grantedBy_ &&
        std::exchange(granted_, GameModel::kNobody) == turn.CurrentTurn)
        kind = Kind::Challenge;
    if (kind != Kind::GameMaster) Follow(turn);
    if (FollowsAnother()) ShowOnTable(turn, WhatSpeakersDo(kind));
    co_await PlayCue(turn);
    if (!phase_->Lasts(phase)) co_return;
    co_await Announce(turn, HeaderTitleTextKey::YourSpeakTime, PhaseAnnouncerAssetUniqueIdentifiers::MySpeakingTurn,
                      TitleOfOthers(kind));
    if (!phase_->Lasts(phase)) co_return;
    if (granted_ != GameModel::kNobody && model_->IsAlive(granted_)) turn.NextTurn = granted_;
    ShowAll(turn, kind);
}

/// A sound between two speakers, a pause before the first. Neither uses up a short turn.
Task<> PlayerSpeakPresenter::PlayCue(PlayerTurnDto turn) {
    const double atMost = std::chrono::duration<double>(turn.TurnEndTime - turn.TurnStartTime).count() / 5;
    if (FollowsAnother())
        co_await engine::WhenAny(PlayNextTurn(turn), engine::Seconds(atMost));
    else
        co_await engine::Seconds(std::min(1.0, atMost));
}

void PlayerSpeakPresenter::ResumeTurn(const PlayerTurnDto& turn, Kind kind) {
    if (kind != Kind::GameMaster) Follow(turn);
    if (IsOver(turn)) return;
    if (kind == Kind::BlindDay) return Speak(turn, kind).Forget();
    ResumeHeader(turn, HeaderTitleTextKey::YourSpeakTime, TitleOfOthers(kind));
    ShowAll(turn, kind);
}

void PlayerSpeakPresenter::ShowAll(const PlayerTurnDto& turn, Kind kind) {
    ShowTurn(turn, WhatSpeakersDo(kind));
    ShowEmoteOptions();
    if (model_->TakesPart()) ShowListenerButtons(turn, kind);
}

void PlayerSpeakPresenter::ShowEmoteOptions() {
    for (auto& [id, player] : model_->Players) {
        auto* button = seats_->TryGetView<PlayerEmoteButtonView>(id);
        if (!button) continue;
        if (model_->TakesPart())
            button->Show();
        else
            button->Hide();
    }
}

void PlayerSpeakPresenter::ShowListenerButtons(const PlayerTurnDto& turn, Kind kind) {
    listeners_->Show(turn.CurrentTurn);
    if (kind == Kind::Day || kind == Kind::Challenge) listeners_->ShowChallenge(_hasPlayerChallengeAbility);
    if (kind != Kind::BlindDay) _hasPlayerChallengeAbility = false;
}

void PlayerSpeakPresenter::Present(const PlayerChallengeAvailabilityResponse& challenge) {
    _hasPlayerChallengeAbility = model_->TakesPart() && challenge.IsChallengeAvailable;
}

void PlayerSpeakPresenter::Present(const ChallengeAcceptResponse& accepted) {
    if (model_->CurrentSpeakerId == GameModel::kNobody || !model_->Players.contains(accepted.playerId)) return;
    granted_ = accepted.playerId;
    grantedBy_ = model_->CurrentSpeakerId;
    ShowNext(granted_);
}

}  // namespace match
