#pragma once
#include "net/http/main_server_request.h"

namespace lobby {

// Why there is no match. All ways into one end here, so none of them ends without a word.

/// Tells a reason that all ways into a match have, also one that comes with a success. False for any other.
bool ShowJoinRefusal(const net::RawReply& reply, bool asGameMaster = false);
/// For whoever searches: tells any other refusal and a lost answer, too.
void ShowSearchRefusal(const net::RawReply& reply);
/// The main server answers, but another one doesn't.
void ShowServerNotAvailable();
/// The search has ended because the player looked away from the game. It waits on the screen until the return.
void ShowSearchWasLeft();

/// Whether the player wants to lead the match that is searched.
bool SearchesAsGameMaster();

}  // namespace lobby
