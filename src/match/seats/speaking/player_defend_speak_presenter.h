#pragma once
#include "match/core/model/gameplay_states.h"
#include "match/flow/speaking/speaking_floor.h"
#include "match/transport/contract/votes.h"

namespace match {

/// Players who stand trial defend themselves, one after another.
class PlayerDefendSpeakPresenter final : public SpeakingFloor {
public:
    PlayerDefendSpeakPresenter() : SpeakingFloor(&UIStateCleaner::RegisterViewToGetClean<PlayerDefendSpeakState>) {}
    engine::Task<> Present(GeneralResponseModel<DefenseSpeakingTurnResponse> defense);
    void Present(const RejoinResponseModel<DefenseSpeakingTurnResponse>& defense);
};

}  // namespace match
