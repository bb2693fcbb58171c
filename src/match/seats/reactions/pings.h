#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/match_screen.h"
#include "match/core/views/seat_views.h"
#include "match/transport/contract/flow.h"
#include "match/transport/link/game_server.h"

namespace match {

// With a ping a speaker accuses another player, or stands up for one, before everybody's eyes.

/// The server has switched pings on, and this build may have them.
bool IsPingingActive();

/// A badge on the seat that a ping is about, and a trail of arrows that leads there from its sender. Each kind of ping
/// has its template: "PingIndication_Accuse".
class PingingIndicatorView final : public VornView {
public:
    static const engine::TypeOf<PingingIndicatorView> type;
    static constexpr auto place = &MatchScreen::pings;
    /// False while the receiver's last one is still shown, and for a kind that has no look.
    bool TryIndicate(const VornView& sender, const VornView& receiver, PingType pingType);
    void ResetView() override;

private:
    void LayTrail(engine::Node& indication, engine::Vec2 from);
    double appearDuration = 0.2, receiverHoldDuration = 3, disappearDuration = 0.2, disappearScale = 0.8;
    std::map<const VornView*, engine::Ref<engine::Node>> activeIndications;  // by their receivers
};

class PingingIndicatorPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<PlayerPingResponse>& ping);
    void Present(const RejoinResponseModel<PlayerPingResponse>&) {}

private:
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
};

struct PingingIndicatorDevTool {
    /// Shows a ping as if the server had relayed it. False when the match has nobody to show it.
    static bool TrySimulateServerPing(int senderLogicalID, int receiverLogicalID, PingType pingType);
};

/// Sends this player's pings.
class PlayerPingActionExecutor {
public:
    void Execute(PingType pingType, int receiverId);

private:
    Needs<GameModel> model_;
    Needs<GameServer> server_;
};

}  // namespace match
