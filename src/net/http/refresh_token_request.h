#pragma once
#include "net/http/main_server_request.h"

namespace net {

struct RefreshTokenResponseData {
    std::string access;  // the new access token
    FIELDS(access)
};

/// Renews the player's access token.
struct RefreshTokenRequest : Request<RefreshTokenResponseData> {
    RefreshTokenRequest(const std::string& refreshToken, const std::string& deviceId)
        : Request(POST, "/api/player/token/refresh/", {{"refresh", refreshToken}, {"device_id", deviceId}}) {
        WithoutToken();
        NeverResendAsLast();
    }
};

}  // namespace net
