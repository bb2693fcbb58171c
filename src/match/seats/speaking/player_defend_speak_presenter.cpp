#include "match/seats/speaking/player_defend_speak_presenter.h"

namespace match {

engine::Task<> PlayerDefendSpeakPresenter::Present(GeneralResponseModel<DefenseSpeakingTurnResponse> defense) {
    const PlayerTurnDto turn = defense.response.TurnDto;
    const int phase = phase_->Number();
    Follow(turn);
    CleanLastPhase();
    if (FollowsAnother()) sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::NextTurn).Forget();
    co_await Announce(turn, HeaderTitleTextKey::YourDefenseTime,
                      PhaseAnnouncerAssetUniqueIdentifiers::MyDefendSpeakingTurn);
    if (phase_->Lasts(phase)) ShowDefence(turn);
}

void PlayerDefendSpeakPresenter::Present(const RejoinResponseModel<DefenseSpeakingTurnResponse>& defense) {
    const PlayerTurnDto& turn = defense.response.TurnDto;
    Follow(turn);
    if (IsOver(turn)) return;
    CleanLastPhase();
    ShowDefence(turn);
}

/// It ends with its phase: the mayor may have a say before the vote cleans up.
void PlayerDefendSpeakPresenter::ShowDefence(const PlayerTurnDto& turn) {
    ShowTurn(turn, "defending");
    phase_->AtEnd({this, [this] { cleaner_->CleanState<PlayerDefendSpeakState>(); }});
}

void PlayerDefendSpeakPresenter::CleanLastPhase() {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<VotingTurnState>();
    cleaner_->CleanState<MyVoteOptionState>();
}

}  // namespace match
