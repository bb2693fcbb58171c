#pragma once
#include "lobby/join/god_mode_match_join_flow_handler_service.h"
#include "lobby/join/match_join_flow_page.h"

namespace lobby {

/// The waiting page of a player who is to be the game master.
class GodModeMatchJoinFlowPage final : public MatchJoinFlowPage {
public:
    static const engine::TypeOf<GodModeMatchJoinFlowPage> type;

private:
    MatchJoinFlowHandlerService& Service() const override {
        return foundation::ServiceLocator::Find<GodModeMatchJoinFlowHandlerService>();
    }
};

}  // namespace lobby
