#pragma once
#include "match/core/model/state_attributes.h"

namespace match {

/// All that this client knows of the running match, in the attributes that it is made of. Presenters write what the
/// server tells, and read it to decide what to show; the server knows the rules. It is empty when the match's scene
/// begins. Seats are named by their logical ids, players see one more.
struct GameModel final : engine::Object,
                         MyLogicalIdAttribute,
                         MyCurrentRoleAttribute,
                         MyTeammatesAttribute,
                         IsSpectatorAttribute,
                         ChatRoomIdAttribute,
                         PlayerVisualAttributesContainer,
                         EliminatedPlayersAttribute,
                         GameMasterIdAttribute,
                         PlayersRoleAttribute,
                         RevealedRolesAttribute,
                         InquiryVoteResultAttribute,
                         SpectatorPresenceAttribute,
                         DaySpeakingAttribute,
                         CurrentTimeOfDayAttribute,
                         CurrentDayTimeSection,
                         NightPartAttribute {
    /// Whether this client plays from that seat. Spectators only look from one.
    bool IsMe(int logicalId) const { return !IsSpectator && logicalId != kNobody && logicalId == MyLogicalId; }
    bool IsMyTurn() const { return IsMe(CurrentSpeakerId); }
    /// False for spectators, the game master and who is out.
    bool TakesPart() const { return !IsSpectator && !IsGameMaster() && IsAlive(MyLogicalId); }
    bool IsGameMaster() const { return GameMasterId != kNobody && GameMasterId == MyLogicalId; }

    /// A request in the name of this client's seat: `server_->SendRequest(model_->FromMe(PlayerLikeRequest()))`.
    template <class Request> Request FromMe(Request request) const {
        request.requesterId = MyLogicalId;
        return request;
    }

    /// Spectators get phases with a delay. For them, a phase that would start in the future starts now and keeps its
    /// length. Call it before each countdown.
    void Reanchor(DateTime now, DateTime& start, DateTime& end) const {
        if (IsSpectator && start > now) {
            end -= start - now;
            start = now;
        }
    }
};

}  // namespace match
