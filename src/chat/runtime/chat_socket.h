#pragma once
#include "chat/application/chat_ports.h"
#include "net/socket/best_socket_io_client.h"

namespace chat {

/// A chat's live connection, which is kept up from Open to Close. The client comes back by itself from a short break.
/// When that takes longer, or the server has refused or ended the connection, a new client is made with new tokens.
class ChatSocket final : public ChatObject {
public:
    struct Settings {
        std::string LogTag;  // "[ClanChat] "
        engine::Callback<std::string()> ServerUrl;
        /// Gets what the next client shows the server. False: that failed, so it is tried again later.
        engine::Callback<engine::Task<bool>()> RenewTokens;
        net::BestSocketIOOptions Client;
        double LongestRetryDelay = 30;
    };
    explicit ChatSocket(Settings settings) : settings_(std::move(settings)) {}

    /// To be called before Open.
    void On(const std::string& eventName, net::BestSocketIOClient::Handler handler);
    void Open();
    void Close();
    bool IsOpen() const { return isOpen_; }
    bool IsConnected() const { return client_ && client_->IsConnected(); }
    /// Without a connection the event is dropped.
    void Emit(const std::string& eventName, const engine::Json& data);

    engine::Event<> Connected, Disconnected;

private:
    static constexpr double kFirstRetryDelay = 2;  // seconds

    engine::Task<> Connect(engine::Lifetime&);
    void CreateClient(const std::string& url);
    void OnConnectionLost(const std::string& why);
    void ScheduleRetry();
    engine::Task<> RetryAfter(engine::Lifetime& pause, double delay);
    void Retry();

    const Settings settings_;
    std::vector<std::pair<std::string, net::BestSocketIOClient::Handler>> handlers_;
    engine::Own<net::BestSocketIOClient> client_;
    engine::Lifetime whileOpen_{this}, pause_{this};
    double retryDelay_ = kFirstRetryDelay;
    bool isOpen_ = false, isRetryScheduled_ = false;
};

}  // namespace chat
