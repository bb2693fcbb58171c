#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace net {

/// Keeps the access token usable for sockets. A request that is refused for its token is resent by itself, but a socket
/// shows the token only once, when it connects, and over UDP the server just hangs up.
class AccessTokenRefresher final : public foundation::StateService<AccessTokenRefresher> {
public:
    /// Whether the stored token was refused or is about to expire, and there is a refresh token to renew it with.
    bool NeedsRefresh() const;
    void MarkRefused(std::string token) { refused_ = std::move(token); }
    /// Stores a new token. After a failure the old one stays.
    engine::Task<> Refresh();

private:
    std::optional<std::string> refused_;
};

}  // namespace net
