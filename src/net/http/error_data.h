// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/record.h"

namespace net {

struct ClientErrorData {
    std::string url, lastUrl, requestBody, lastRequestBody, response, lastResponse, gamePage, playerId, ip;
    int requestNumber = 0;
    FIELDS(url, lastUrl, requestBody, lastRequestBody, response, lastResponse, gamePage, playerId, ip, requestNumber)
};

/// A failed request, as the log shows it.
struct ErrorData {
    ClientErrorData clientData;
    std::string sendData, response, stackTrace, message, url, error;
    FIELDS(clientData, sendData, response, stackTrace, message, url, error)
};

}  // namespace net
