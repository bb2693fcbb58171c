#pragma once
#include "net/http/main_server_request.h"

namespace matchside {

/// Reports a player of a match. The server knows the reporter by the token.
struct ReportRequest : net::Request<> {
    ReportRequest(const std::string& description, int reported, const std::vector<int>& reasons,
                  const std::string& matchId)
        : Request(POST, "/api/report/",
                  {{"description", description},
                   {"reported", reported},
                   {"match_uuid", matchId},
                   {"reason", engine::ToJson(reasons)}}) {
        SetHandleError(false);
    }
};

}  // namespace matchside
