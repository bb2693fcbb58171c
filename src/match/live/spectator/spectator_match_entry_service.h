#pragma once
#include "engine/kernel/task.h"
#include "match/transport/contract/guid.h"

namespace match {

struct SpectatorDisabled : std::runtime_error {
    SpectatorDisabled() : runtime_error("Server-authoritative spectator is disabled.") {}
};
struct SpectatorNotConnected : std::runtime_error {
    SpectatorNotConnected() : runtime_error("Game server socket is not connected.") {}
};

/// Prepares the client to watch a match and loads the match's scene, which then sends the join. Make one for each
/// entry; dropping it cancels the entry. The tasks throw std::invalid_argument for a bad id, or one of the two above.
class SpectatorMatchEntryService final : public engine::Object {
public:
    /// With the client id that is stored, or else that of the connection.
    engine::Task<> EnterAsync(Guid matchId) { return Enter(matchId, std::nullopt); }
    engine::Task<> EnterAsync(Guid matchId, Guid spectatorClient) { return Enter(matchId, spectatorClient); }
    engine::Task<> EnterAsync(std::string matchIdRaw, std::string spectatorClientRaw);

    /// From here on the entry can't be cancelled.
    bool IsLoadingScene() const { return loadingScene_; }

private:
    engine::Task<> Enter(Guid matchId, std::optional<Guid> spectatorClient);
    engine::Task<> EnsureGameServerConnection();

    bool loadingScene_ = false;
};

}  // namespace match
