#pragma once
#include "engine/view/button.h"
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/seat_views.h"
#include "match/flow/speaking/listener_buttons.h"
#include "match/seats/reactions/hand_gesture_view.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/link/game_server.h"

namespace match {

/// A raised finger: its player asks the speaker for some time to answer. For the speaker it is a button.
class PlayerChallengeView final : public HandGestureView {
public:
    static const engine::TypeOf<PlayerChallengeView> type;
    static constexpr int layer = 7;
    static constexpr bool standsOut = true;
    void ConfigureChallengeBtn(engine::Callback<void()> action) { challengeBtn->SetClick(this, std::move(action)); }
    void SetIntractableState(bool tappable);
    void Show();
    void Hide();
    void ResetView() override { Hide(); }
    void OnEnable() override { WhileEnabled(Beckon()).Forget(); }

private:
    engine::Task<> Beckon();
    engine::Ref<engine::Button> challengeBtn;
    engine::Ref<engine::Node> invitation;  // tells the speaker to tap
};

/// The speaker has granted this player's challenge.
class PlayerChallengeAcceptedView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerChallengeAcceptedView> type;
    static constexpr bool standsOut = true;
};

/// Shows who asks the speaker for a challenge, until one of them gets it or the turn is over. Who has asked can't do so
/// again, and nobody can once it is granted.
class PlayerChallengePresenter final : public engine::Object {
public:
    void Present(const ChallengeDemandResponse& demand);
    void Present(const ChallengeAcceptResponse&);

private:
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<ListenerButtons> listeners_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
};

/// Shows who gets it, until the speeches move on.
class PlayerChallengeAcceptedPresenter final : public engine::Object {
public:
    void Present(const ChallengeAcceptResponse& accepted);

private:
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
};

}  // namespace match
