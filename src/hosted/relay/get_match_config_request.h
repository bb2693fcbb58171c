#pragma once
#include "net/http/main_server_request.h"

namespace hosted {

/// The response holds the key of the commands: never log it.
struct GetMatchConfigRequest : net::Request<engine::Json> {
    GetMatchConfigRequest() : Request(GET, "/api/match/configuration/") { SetHandleError(false); }
};

}  // namespace hosted
