#pragma once
#include "engine/link/web_socket.h"
#include "foundation/services/service_locator.h"

namespace inbox {

struct PushMessage {
    std::string from, id;
    std::map<std::string, std::string> data;
    bool opened = false;  // by a tap on its notification
};

/// The device's end of the push service: a WebSocket to /push/ of the main server's host, on which the device is known
/// by a random token. While the game is not in use, a push is shown in the tray.
class PushClient final : public engine::Object, public foundation::Service {
public:
    static constexpr auto kChannel = "push";

    bool CheckDependencies() const;
    /// Connects, and reports the push whose tap has started the game.
    void Start();
    /// Makes one when there is none.
    std::string GetToken();
    /// Makes a new one. Pushes to the old token reach nobody from now on.
    void ReplaceToken();

    engine::Event<std::string> TokenReceived;
    engine::Event<const PushMessage&> MessageReceived;

private:
    void Connect();
    engine::Task<> ReconnectLater();
    void HandlePacket(const std::string& text);
    void ReportTap();

    std::unique_ptr<engine::WsLink> socket_;
    engine::Lifetime waiting_{this};
    int failedConnects_ = 0;
};

}  // namespace inbox
