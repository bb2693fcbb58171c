#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace lobby {

/// Turns what the relay says of a lobby into what the player sees: a message, or the match's scene.
class LobbyManager final : public engine::Object, public foundation::Service {
public:
    LobbyManager();
    static void ClearCacheAll();

private:
    engine::Task<> HandleLoadGameScene();
};

}  // namespace lobby
