#pragma once
#include "engine/kernel/task.h"
#include "foundation/config/common_config_dto.h"
#include "foundation/services/service_locator.h"
#include "net/http/main_server_request.h"

/// What the start-up asks of others. Each is a service; the install list says who it is.
namespace app {

using foundation::MessagePopupFromServer;
using foundation::MessagePopupFromServerPlace;

/// The server's configuration.
struct StartupConfiguration : foundation::Service {
    /// Fetches it, or takes the copy that is kept, and hands its parts to the features. Whoever asks while it is on its
    /// way gets the same answer. It tells the player nothing: the start-up does.
    virtual engine::Task<net::RawReply> Load() = 0;
    /// Asks the player to update an old build. Over when the start-up may go on: never for a build that is too old.
    virtual engine::Task<> HandleForceUpdateIfItsNeccessary() = 0;
    std::vector<MessagePopupFromServer> popupsList;
};

}  // namespace app
