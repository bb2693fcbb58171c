#pragma once
#include "practice/server.h"

/// What people have paid to enter the matches that run. It is kept in the store, since a match ends with the server.
namespace practice::EntryFees {

/// Takes the coins, or as many as the player has.
void Take(Server& server, const std::string& match, std::int64_t player, std::int64_t coins);
/// The match is over, and its fees are spent.
void Settle(Server& server, const std::string& match);
/// The match was cancelled: gives its fees back, and tells the players.
void Return(Server& server, const std::string& match);
/// For the server's start: gives back the fees of all matches that its last run left unfinished, and tells the players.
void ReturnAll(Server& server);

}  // namespace practice::EntryFees
