#pragma once

namespace lobby {

/// Provides what watching needs of the lobby: the price of tagging a match, and the home page's way into a match.
void InstallSpectating();

}  // namespace lobby
