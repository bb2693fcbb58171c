#pragma once
#include "engine/kernel/task.h"
#include "foundation/config/common_config_dto.h"
#include "foundation/services/service_locator.h"
#include "net/http/main_server_request.h"

namespace app {

using foundation::MessagePopupFromServer;
using foundation::MessagePopupFromServerPlace;

/// The server's configuration.
struct StartupConfiguration : foundation::Service {
    /// Fetches it, or takes the cached copy, and hands its parts to the features. A call during a running request
    /// shares its response. It shows no error: the start-up does.
    virtual engine::Task<net::RawReply> Load() = 0;
    /// Asks the player to update an old build. Done when the start-up may go on: never for a build that is too old.
    virtual engine::Task<> HandleForceUpdateIfItsNeccessary() = 0;
    std::vector<MessagePopupFromServer> popupsList;
};

}  // namespace app
