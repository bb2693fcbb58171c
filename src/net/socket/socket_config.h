// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "foundation/services/configuration_manager.h"

namespace net {

struct ISocketAuthenticator {
    virtual ~ISocketAuthenticator() = default;
};
/// For BestSocketIOOptions::AuthProvider.
struct SocketAuthenticator final : ISocketAuthenticator {
    /// {"authorization": the access token as it is stored now}
    static engine::Json GetAuthPayload();
};
struct MiddleWareAuthenticator final : ISocketAuthenticator {};

/// Names the authenticator of a socket.
struct SocketAuthenticateConfig {
    enum class Kind { SocketAuthenticatorConfig, MiddleWareAuthenticatorConfig };
    Kind kind = Kind::SocketAuthenticatorConfig;
    FIELDS(kind)

    std::unique_ptr<ISocketAuthenticator> GetAuthenticator() const;
};

struct SocketBaseConfig {
    std::string serverUri = "<Address>";
    float timeoutInSeconds = 20;
    FIELDS(serverUri, timeoutInSeconds)
};
struct BestHttpConfig : SocketBaseConfig {
    bool autoConnect = false;
    int transportTypes = 0, loglevel = 0;
    std::string socketNamespace;
    DERIVED_FIELDS(SocketBaseConfig, autoConnect, transportTypes, socketNamespace, loglevel)
};

/// Describes one socket endpoint.
struct SocketConfig {
    std::string id;
    SocketAuthenticateConfig socketAuthenticateConfig;
    BestHttpConfig socketBaseConfig;
    FIELDS(id, socketAuthenticateConfig, socketBaseConfig)
};

}  // namespace net
