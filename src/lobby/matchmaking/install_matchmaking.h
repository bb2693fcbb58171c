#pragma once

namespace lobby {

/// Makes what leads from the home page into a match, for the whole game. Needs the HomeBoard and the link to the game
/// server.
void InstallMatchmaking();

}  // namespace lobby
