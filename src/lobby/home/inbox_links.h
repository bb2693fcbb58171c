#pragma once

namespace lobby {

/// Connects the inbox with the features that lie beside or above it: the season, the match and the table of bans.
void InstallInboxLinks();

}  // namespace lobby
