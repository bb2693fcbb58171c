// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "net/http/main_server_request.h"

namespace lobby {

struct MatchMakingInfo {
    std::vector<std::string> players;
    FIELDS(kLenient, (players, "matchmaking_info.player"))
};

/// Who waits for a match at this moment.
struct GetMatchInfoRequest : net::Request<MatchMakingInfo> {
    GetMatchInfoRequest() : Request(GET, "/api/match/type/match_make_info/") {}
};

}  // namespace lobby
