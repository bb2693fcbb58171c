#pragma once
#include "engine/kernel/task.h"
#include "match/transport/contract/session.h"

namespace lobby {

/// A match on the game server that goes on without this player, who fell out of it.
struct RunningMatch {
    /// Nothing as well when the game server can't be asked.
    static engine::Task<std::optional<match::MatchData>> Find();
    /// Asks the player whether to go back into it. At home that waits for its turn among the popups that open by themselves.
    static void Offer(match::MatchData match);
    static engine::Task<> OfferAtHome();
    /// For a player who was refused because of it, when that search is left.
    static engine::Task<> OfferAfter(engine::Task<> left);
};

}  // namespace lobby
