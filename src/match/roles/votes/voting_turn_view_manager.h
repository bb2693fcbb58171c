#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/header/header.h"
#include "match/roles/prompts/table_notice.h"
#include "match/seats/widgets/player_timer.h"
#include "match/transport/contract/votes.h"

namespace match {

enum class VoteKind { Defense, Elimination };

/// The turn of a vote as everybody sees it: whom it is about, and the time that is left. One turn at a time.
class VotingTurnViewManager final : public engine::Object {
public:
    /// A turn that is over is not replayed.
    static bool IsRunning(const VoteTurnResponse& turn);
    void ShowTurn(const PlayerTurnDto& turn, VoteKind kind);
    /// Names a voter on the table.
    void AddHand(int voter);
    engine::Event<> TurnEnded;

private:
    void EndTurn();

    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PlayerTimerViewManager> timers_;
    Needs<TableNotices> notices_;
    engine::Ref<TableNoticeView> notice_;
    int votee_ = GameModel::kNobody;  // between the turns
};

}  // namespace match
