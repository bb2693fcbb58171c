#pragma once
#include "engine/link/http.h"
#include "engine/link/simulated_network.h"
#include "practice/udp_server.h"
#include "practice/web_server.h"

namespace test {

/// Carries the game's requests and sockets to a stepped server in the same thread. Whatever is sent arrives in the next
/// frame, and delays and timeouts follow the test's clock. Every other address refuses the connection.
class LocalNetwork final : public engine::SimulatedNetwork, public engine::HttpPort, public engine::Object {
public:
    LocalNetwork(practice::WebServer& web, std::vector<practice::UdpServer*> udp);
    ~LocalNetwork() override;

    /// Offline, open sockets are lost and the server can't be reached.
    void SetOnline(bool online);
    /// A device that sleeps: nothing reaches the sockets that it has opened with this header, or comes from them, and
    /// none is closed. Awake, it gets and sends all at once.
    void SetAsleep(const std::string& authorization, bool asleep);

    int Send(engine::HttpRequest request, Answer answer, engine::Callback<void(double)> progress = {}) override;
    void Cancel(int request) override { waiting_.erase(request); }
    std::unique_ptr<engine::WsLink> MakeWebSocket() override;
    std::unique_ptr<engine::UdpPort> MakeUdpPort() override;

private:
    class Connection;
    class WebSocketClient;
    class UdpClient;
    using Headers = std::vector<std::pair<std::string, std::string>>;

    /// The request as the server sees it; none when the URL doesn't lead there.
    std::optional<practice::WebRequest> RequestTo(const std::string& url, const Headers& headers) const;
    practice::UdpServer* UdpServerAt(const std::string& host, int port) const;  // null when there is none
    void Serve(int id, const engine::HttpRequest& request);
    void Respond(int id, double delay, engine::HttpResponse response);
    std::shared_ptr<Connection> NewConnection(const std::string& authorization = "");

    practice::WebServer& web_;
    std::vector<practice::UdpServer*> udp_;
    bool online_ = true;
    std::set<std::string> asleep_;  // by their headers
    std::map<int, Answer> waiting_;
    int lastId_ = 0;
    std::vector<std::shared_ptr<Connection>> connections_;
};

}  // namespace test
