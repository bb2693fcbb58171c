#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/footers.h"
#include "match/core/views/seat_views.h"
#include "match/seats/panel/bottom_action_panel_view.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/contract/votes.h"

namespace match {

/// Raises the panel for this player's turn to speak, and lets an armed button take the taps on seats. Who takes no
/// part, or none any more, loses the panel for good.
class BottomActionPanelPresenter final : public engine::Object {
public:
    BottomActionPanelPresenter(BottomActionPanelView& view, PlayerFooterView& footerView);

    /// Both ignore blank ids and those that they know.
    void RegisterSegment(const BottomActionSegmentDefinition& definition);
    void RegisterButton(const std::string& segmentId, const BottomActionButtonDefinition& definition);
    bool IsLocalPlayerTurn() const { return isLocalPlayerTurn; }
    engine::Event<bool> LocalPlayerTurnChanged;

    /// A tap on a seat; false when no armed button has a use for it. The button stays armed.
    bool TryHandleTarget(int logicalId);

    void Present(const GameMasterModeStartGameSuccessResponseModel&) { RefreshAvailability(); }
    void Present(const DayPlayerSpeakingResponse& speaking) { UpdateTurn(speaking.PlayerTurnDto.CurrentTurn); }
    void Present(const BlindDayPlayerSpeakingResponse& speaking) { UpdateTurn(speaking.PlayerTurnDto.CurrentTurn); }
    void Present(const DefenseSpeakingTurnResponse& speaking) { UpdateTurn(speaking.TurnDto.CurrentTurn); }
    // What can follow the last of these turns
    void Present(const DefenseVotingAnnouncementResponse&) { UpdateTurn(GameModel::kNobody); }
    void Present(const NormalEliminationVotePlayerTurnResponse&) { UpdateTurn(GameModel::kNobody); }
    void Present(const MidDayEliminationVoteAnnouncementResponse&) { UpdateTurn(GameModel::kNobody); }
    void Present(const DayToNightTransitionResponse&) { UpdateTurn(GameModel::kNobody); }
    void Present(const IntroNightAnnouncementResponse&) { UpdateTurn(GameModel::kNobody); }
    void Present(const NightAnnouncementResponse&) { UpdateTurn(GameModel::kNobody); }

    void Present(const EliminatedPlayerAnnouncementResponse& out) {
        Eliminate({out.EliminatedPlayerId}, out.DeadPlayers);
    }
    void Present(const NightEliminationResponse& out) { Eliminate(out.NewEliminatedPlayers, out.AlreadyDeadPlayers); }
    void Present(const FinishGameResponse&) { Finish(); }
    void Present(const SpectatorFinishGameResponse&) { Finish(); }

private:
    void OnButtonTapped(const BottomActionButtonDefinition& definition);
    void Arm(const BottomActionButtonDefinition& definition);
    void Disarm();
    void UpdateTurn(int speaker);
    void Eliminate(const std::vector<int>& now, const std::vector<int>& earlier);
    void Finish();
    void OnViewReset();
    void SetExpanded(bool expanded, bool animate);
    void RefreshAvailability();
    bool TakesPart() const;

    Needs<GameModel> model_;
    engine::Ref<BottomActionPanelView> view;
    engine::Ref<PlayerFooterView> footerView;
    std::set<std::string> segments;
    std::map<std::string, BottomActionButtonDefinition> definitions;
    const BottomActionButtonDefinition* selectedDefinition = nullptr;
    bool isLocalPlayerTurn = false, isLocalPlayerEliminated = false, isExpanded = false, isGameFinished = false;
};

}  // namespace match
