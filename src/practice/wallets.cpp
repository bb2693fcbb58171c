#include "practice/features.h"
#include "practice/players.h"
#include "practice/server.h"

namespace practice {

void Wallets(Server& on) {
    on.Get("/api/player/wallet/", [](Call& call) { return Players(call.server).Wallet(call.player); });
}

}  // namespace practice
