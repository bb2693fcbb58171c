#pragma once

namespace match {

/// For a match's scene that runs without the game's services: registers a stand-in for each one that the seats' menu
/// needs and that is missing. They answer at once, with success.
void RegisterSeatServiceMocks();

}  // namespace match
