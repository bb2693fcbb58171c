#pragma once
#include "foundation/util/date_time.h"
#include "match/transport/contract/guid.h"

namespace match {

// The messages that the game and the game server exchange. Both sides include these headers; the members' names are
// those of the JSON. Seats are numbered by the server.

using foundation::DateTime;

/// The names of a message's members, taken from their declaration.
class FieldNames {
public:
    explicit FieldNames(std::string_view listed) {
        for (std::size_t end; !listed.empty(); listed.remove_prefix(std::min(listed.size(), end + 2))) {
            end = std::min(listed.find(','), listed.size());
            names_.emplace_back(listed.substr(0, end));
        }
    }
    template <class V, class... M> void Visit(V& v, M&... members) const {
        auto* name = names_.data();
        (v((name++)->c_str(), members), ...);
    }

private:
    std::vector<std::string> names_;
};

/// FIELDS(Response, Day, Count): what travels of a message, its base first.
#define FIELDS(Base, ...)                                   \
    template <class V> void Fields(V& v) {                  \
        Base::Fields(v);                                    \
        static const match::FieldNames names(#__VA_ARGS__); \
        names.Visit(v, __VA_ARGS__);                        \
    }

/// A part of a message.
struct Record {
    template <class V> void Fields(V&) {}
};

/// What a player's game asks of the game server; sent inside GeneralGameRequestModel.
struct Request : Record {
    int requesterId = -1;
    FIELDS(Record, requesterId)
};

/// What the game server tells; it comes inside GeneralResponseModel, or RejoinResponseModel when it is told again.
struct Response : Record {
    Guid MatchId;
    FIELDS(Record, MatchId)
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
    FIELDS(Record, matchGuid, requesterGuid)
};
template <class T> struct GeneralGameRequestModel : GeneralGameRequestModel<> {
    T request;
};

}  // namespace match
