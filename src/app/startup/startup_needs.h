#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "net/http/main_server_request.h"

/// What the start-up asks of others. Each is a service; the install list says who it is.
namespace app {

enum class MessagePopupFromServerPlace { Startup, MainMenu };
/// A notice that the server has for every player.
struct MessagePopupFromServer {
    std::string title, message, confirmButtonText, declineButtonText;
    bool shouldHaltGame = false;  // the game ends when it is confirmed
    MessagePopupFromServerPlace place = MessagePopupFromServerPlace::Startup;
};

/// The server's configuration.
struct StartupConfiguration : foundation::Service {
    /// Fetches it, or takes the copy that is kept, and hands its parts to the features. Whoever asks while it is on its way gets
    /// the same answer. It tells the player nothing: the start-up does.
    virtual engine::Task<net::RawReply> Load() = 0;
    /// Asks the player to update an old build. False: the start-up goes on; true: the player went to the store. A build that is too
    /// old is never answered.
    virtual engine::Task<bool> MustForceUpdate() = 0;
    std::vector<MessagePopupFromServer> popupsList;
};

/// Signs the player in, as a new guest if there is no account yet.
struct StartupSignIn : foundation::Service {
    /// Over when the player is signed in. Until then it tells what is wrong, and lets the player try again.
    virtual engine::Task<> AuthenticateUser() = 0;
    /// Tells the server which store the build is for.
    virtual void ReportMarket() = 0;
};

}  // namespace app
