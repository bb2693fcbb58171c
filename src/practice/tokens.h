#pragma once

namespace practice {

class Server;

/// The game of a player on one of their devices.
struct Client {
    std::int64_t player = 0;
    std::string device;  // an id from the sign-in there, handed on in all later tokens; older ones have none
};

/// A device without an id may be any.
inline bool IsSameDevice(const std::string& a, const std::string& b) { return a.empty() || b.empty() || a == b; }

/// The server's signed tokens: they name a client and an expiry time. The key is made at the first start and kept.
class Tokens {
public:
    static constexpr int accessSeconds = 3600, refreshSeconds = 30 * 24 * 3600;

    explicit Tokens(Server& server) : server_(server) {}
    std::string Make(const Client& client, const std::string& kind, std::int64_t seconds) const;
    /// Its player is 0 for a token that is forged, of another kind, or expired.
    Client Read(const std::string& token, const std::string& kind) const;
    /// What the player's device signs in with later; stays the same.
    std::string Password(const Client& client) const;
    /// The device that a password was given to; nothing for an older one.
    static std::string DeviceIn(const std::string& password);

private:
    std::string Sign(const std::string& text) const;
    Server& server_;
};

}  // namespace practice
