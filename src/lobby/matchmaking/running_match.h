#pragma once
#include "engine/kernel/task.h"
#include "match/transport/contract/session.h"

namespace lobby {

/// A match on the game server that goes on without this player, who fell out of it.
struct RunningMatch {
    /// Nothing as well when the game server can't be asked.
    static engine::Task<std::optional<match::MatchData>> Find();
    /// Asks the player whether to go back into one, if there is one, and goes. True when there was one.
    static engine::Task<bool> Offer();
    /// For a player who was refused because of it, when that search is left.
    static engine::Task<> OfferAfter(engine::Task<> left);
};

}  // namespace lobby
