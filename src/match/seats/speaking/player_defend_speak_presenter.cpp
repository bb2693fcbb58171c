/*
 * Gives the floor to a player on trial, either live with an announcement or after a rejoin, where
 * the header is resumed and the turn shown without one.
 */
#include "match/seats/speaking/player_defend_speak_presenter.h"

namespace match {

engine::Task<> PlayerDefendSpeakPresenter::Present(GeneralResponseModel<DefenseSpeakingTurnResponse> defense) {
    const PlayerTurnDto turn = defense.response.TurnDto;
    // The announcement suspends this method and the phase may change meanwhile. The number taken
    // now lets the check after it drop an outdated turn.
    const int phase = phase_->Number();
    Follow(turn);
    if (FollowsAnother()) PlayNextTurn(turn).Forget();
    co_await Announce(turn, HeaderTitleTextKey::YourDefenseTime,
                      PhaseAnnouncerAssetUniqueIdentifiers::MyDefendSpeakingTurn);
    if (phase_->Lasts(phase)) ShowTurn(turn, "pleading");
}

void PlayerDefendSpeakPresenter::Present(const RejoinResponseModel<DefenseSpeakingTurnResponse>& defense) {
    const PlayerTurnDto& turn = defense.response.TurnDto;
    Follow(turn);
    // Even a turn that is over has been followed by now; only its header and display are left out.
    if (IsOver(turn)) return;
    ResumeHeader(turn, HeaderTitleTextKey::YourDefenseTime);
    ShowTurn(turn, "pleading");
}

}  // namespace match
