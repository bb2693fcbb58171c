/*
 * Registers the route that answers a player's request for their own wallet.
 */
#include "practice/features.h"
#include "practice/server.h"

namespace practice {

void Wallets(Server& on) {
    on.Get("/api/player/wallet/", [](Call& call) { return call.players.Wallet(call.player); });
}

}  // namespace practice
