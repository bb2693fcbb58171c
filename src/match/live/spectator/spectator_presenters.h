#pragma once
#include "engine/view/button.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"
#include "match/transport/contract/spectators.h"

namespace match {

/// Turns the spectator's snapshot into a replayed start, so that the table is built as for a player who rejoins.
/// Without a snapshot in time, it leads home.
class SpectatorStartGamePresenter final : public engine::Object {
public:
    SpectatorStartGamePresenter();
    void Present(const SpectatorStartGameResponse& snapshot);

private:
    engine::Task<> WatchJoinTimeout();
    engine::Task<> ShowNeutralRole(Guid matchId);
    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
};

class SpectatorPresenceResponsePresenter final : public engine::Object {
public:
    void Present(const SpectatorPresenceResponse& presence);

private:
    Needs<GameModel> model_;
};

class SpectatorLeaveButtonView final : public VornView {
public:
    static const engine::TypeOf<SpectatorLeaveButtonView> type;
    static constexpr auto place = &MatchScreen::header;
    engine::Ref<engine::Button> leaveButton;
};

/// Shows the button with which a spectator leaves at once.
class SpectatorLeavePresenter final : public engine::Object {
public:
    void Present(const SpectatorStartGameResponse&);

private:
    void Leave();
    Needs<MatchScreen> screen_;
};

/// A spectator who saw the end finds the list open at home.
class SpectatorFinishGamePresenter final : public engine::Object {
public:
    void Present(const FinishGameResponse&) { OnFinish(); }
    void Present(const SpectatorFinishGameResponse&) { OnFinish(); }

private:
    void OnFinish();
    Needs<GameModel> model_;
};

class SpectatorJoinFailurePresenter final : public engine::Object {
public:
    void Present(const CannotJoinAsSpectatorResponse& refusal);
};

}  // namespace match
