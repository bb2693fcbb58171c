#pragma once

namespace practice {

class Server;

/// The server's signed tokens: they name a player and an expiry time. The key is made at the first start and kept.
class Tokens {
public:
    static constexpr int accessSeconds = 3600, refreshSeconds = 30 * 24 * 3600;

    explicit Tokens(Server& server) : server_(server) {}
    std::string Make(std::int64_t player, const std::string& kind, std::int64_t seconds) const;
    /// The player, or 0 for a token that is forged, of another kind, or expired.
    std::int64_t Read(const std::string& token, const std::string& kind) const;
    /// What the player's device signs in with later; stays the same.
    std::string Password(std::int64_t player) const;

private:
    std::string Sign(const std::string& text) const;
    Server& server_;
};

}  // namespace practice
