#pragma once

namespace match {

/// What the player shows to the game server. Over UDP and plain WebSocket anyone on the way can read it, so it is the
/// account's access token only where the main server gives out none that opens matches alone.
const std::string& MatchToken();

}  // namespace match
