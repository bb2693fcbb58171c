#include "match/flow/phases/eliminations.h"

#include "match/core/model/gameplay_states.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Task;

namespace match {

Task<> AnnounceEliminatedPlayersPresenter::Present(GeneralResponseModel<EliminatedPlayerAnnouncementResponse> day) {
    const int player = day.response.EliminatedPlayerId;
    title_->SetRawTitle(engine::Texts::Get("match_flow.voted_out", {SeatNumber(player)}));
    return Announce({player}, PhaseAnnouncerAssetUniqueIdentifiers::DayEliminatedPlayers);
}

Task<> AnnounceEliminatedPlayersPresenter::Present(GeneralResponseModel<NightEliminationResponse> night) {
    return Announce(night.response.NewEliminatedPlayers, PhaseAnnouncerAssetUniqueIdentifiers::NightEliminatedPlayers);
}

void AnnounceEliminatedPlayersPresenter::Present(const RejoinResponseModel<EliminatedPlayerAnnouncementResponse>& day) {
    ShowAtOnce(day.response.DeadPlayers, {day.response.EliminatedPlayerId});
}

void AnnounceEliminatedPlayersPresenter::Present(const RejoinResponseModel<NightEliminationResponse>& night) {
    ShowAtOnce(night.response.AlreadyDeadPlayers, night.response.NewEliminatedPlayers);
}

/// They are out at once, for all that is decided while the banner is shown; their seats change after it.
Task<> AnnounceEliminatedPlayersPresenter::Announce(std::vector<int> players,
                                                    PhaseAnnouncerAssetUniqueIdentifiers banner) {
    std::ranges::sort(players);
    model_->EliminatedPlayers.insert(players.begin(), players.end());
    co_await announcer_->AnnounceEliminatedPlayers(players, banner);
    for (int player : players)
        SetPlayerEliminated(player, false);
}

void AnnounceEliminatedPlayersPresenter::ShowAtOnce(std::vector<int> before, const std::vector<int>& now) {
    before.insert(before.end(), now.begin(), now.end());
    for (int player : before)
        SetPlayerEliminated(player, true);
}

void AnnounceEliminatedPlayersPresenter::SetPlayerEliminated(int player, bool atOnce) {
    if (atOnce)
        eliminations_->EliminateWithFastForward(player);
    else
        eliminations_->Eliminate(player);
    if (auto* lost = seats_->TryGetView<PlayerConnectionView>(player)) lost->ResetView();
}

}  // namespace match
