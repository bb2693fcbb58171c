#pragma once
#include "foundation/util/date_time.h"
#include "match/transport/contract/guid.h"

namespace match {

// The messages that the game and the game server exchange. Both sides include these headers; the members' names are
// those of the JSON. Seats are numbered by the server.

using foundation::DateTime;

/// A part of a message.
struct Record {
    FIELDS()
};

/// What a player's game asks of the game server; sent inside GeneralGameRequestModel.
struct Request : Record {
    int requesterId = -1;
    FIELDS(requesterId)
};

/// What the game server tells; it comes inside GeneralResponseModel, or RejoinResponseModel when it is told again.
struct Response : Record {
    Guid MatchId;
    FIELDS(MatchId)
};

// Envelopes.

template <class T> struct GeneralResponseModel {
    T response;
};  // as it happens
template <class T> struct RejoinResponseModel {
    T response;
};  // told again to who comes back to a running match

template <class T = void> struct GeneralGameRequestModel;
template <> struct GeneralGameRequestModel<void> : Record {
    Guid matchGuid, requesterGuid;  // the match, and the sender's id in it
    FIELDS(matchGuid, requesterGuid)
};
template <class T> struct GeneralGameRequestModel : GeneralGameRequestModel<> {
    T request;
};

}  // namespace match
