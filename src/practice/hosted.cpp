#include "practice/features.h"
#include "practice/relay/relay.h"

namespace practice {

Relay& Hosted(Server& on) {
    const auto relay = std::make_shared<Relay>(on);
    on.Keep(relay);
    RelayMatchMaking(on, *relay);
    RelayResults(on, *relay);
    Lobbies(on, *relay);
    return *relay;
}

}  // namespace practice
