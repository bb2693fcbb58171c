/*
 * Makes a new authenticator for the configured kind, owned by the caller, and builds the
 * authorization payload from the access token stored at that moment.
 */
#include "net/socket/socket_config.h"

#include "foundation/data/data_manager.h"

namespace net {

engine::Json SocketAuthenticator::GetAuthPayload() {
    return {{"authorization", foundation::Data<foundation::AccessToken>()}};
}

std::unique_ptr<ISocketAuthenticator> SocketAuthenticateConfig::GetAuthenticator() const {
    if (kind == Kind::MiddleWareAuthenticatorConfig) return std::make_unique<MiddleWareAuthenticator>();
    return std::make_unique<SocketAuthenticator>();
}

}  // namespace net
