#include "match/seats/speaking/player_defend_speak_presenter.h"

namespace match {

engine::Task<> PlayerDefendSpeakPresenter::Present(GeneralResponseModel<DefenseSpeakingTurnResponse> defense) {
    const PlayerTurnDto turn = defense.response.TurnDto;
    const int number = BeginTurn();
    Follow(turn);
    CleanLastPhase();
    if (FollowsAnother()) sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::NextTurn).Forget();
    co_await Announce(turn, HeaderTitleTextKey::YourDefenseTime, PhaseAnnouncerAssetUniqueIdentifiers::MyDefendSpeakingTurn);
    if (Runs(number, turn)) ShowTurn(turn);
}

void PlayerDefendSpeakPresenter::Present(const RejoinResponseModel<DefenseSpeakingTurnResponse>& defense) {
    const PlayerTurnDto& turn = defense.response.TurnDto;
    Follow(turn);
    if (IsOver(turn)) return;
    BeginTurn();
    CleanLastPhase();
    ShowTurn(turn);
}

void PlayerDefendSpeakPresenter::CleanLastPhase() {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<VotingTurnState>();
    cleaner_->CleanState<MyVoteOptionState>();
}

}  // namespace match
