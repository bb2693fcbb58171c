#pragma once
#include "lobby/join/match_join_flow_handler_service.h"

namespace lobby {

/// The search of a player who is to be the game master.
class GodModeMatchJoinFlowHandlerService final : public MatchJoinFlowHandlerService {
    bool IsForGameMaster() const override { return true; }
    void RequestToFindMatch(Port& port, Port::MatchFound found, engine::Callback<void()> disableBackButton) override {
        port.GodModeRequestToFindMatch(std::move(found), std::move(disableBackButton));
    }
};

}  // namespace lobby
