/*
 * Keeps a Socket.IO connection up between Open and Close by replacing its client after a loss.
 * Connect renews the tokens, creates a client with the stored handlers and waits for it to
 * connect. A failure on the way there, or a later loss, leads to ScheduleRetry, whose pause ends
 * in Retry and so in Connect again.
 */
#include "chat/runtime/chat_socket.h"

#include "foundation/application/look_again.h"
#include "foundation/util/log.h"

namespace chat {

using engine::Task;
using foundation::LogWarning;

void ChatSocket::On(const std::string& eventName, net::BestSocketIOClient::Handler handler) {
    // Kept here and not on a client, since each new client has to get them again.
    handlers_.emplace_back(eventName, std::move(handler));
}

void ChatSocket::Open() {
    if (std::exchange(isOpen_, true)) return;
    retryDelay_ = kFirstRetryDelay;
    foundation::Listen<foundation::LookAgain>(&whileOpen_, [this] { Retry(); });  // the server is back
    Connect(whileOpen_).Forget();
}

void ChatSocket::Close() {
    isOpen_ = isRetryScheduled_ = false;
    // Ends the running attempt and the LookAgain listener, as the next line ends the pause, so
    // that none of them makes a client after closing.
    whileOpen_.End();
    pause_.End();
    client_.reset();
}

void ChatSocket::Emit(const std::string& eventName, const engine::Json& data) {
    if (IsConnected()) client_->EmitAsync(eventName, data);
}

Task<> ChatSocket::Connect(engine::Lifetime&) {
    const std::string url = settings_.ServerUrl();
    if (IsBlankText(url)) co_return LogWarning("{}No socket address yet; the socket stays closed.", settings_.LogTag);
    const auto renewed = settings_.RenewTokens();
    renewed.StopWith(whileOpen_);
    if (!co_await renewed) co_return OnConnectionLost("no token");
    try {
        CreateClient(url);
    } catch (const std::invalid_argument& error) {
        co_return LogWarning("{}Opening the socket failed: {}", settings_.LogTag, error.what());
    }
    const engine::Ref<net::BestSocketIOClient> opened = client_.get();
    // The client may have been dropped during the wait; then its failure no longer counts.
    if (!co_await opened->ConnectAsync() && opened) ScheduleRetry();
}

void ChatSocket::CreateClient(const std::string& url) {
    client_ = engine::Make<net::BestSocketIOClient>(url, settings_.Client);
    auto* client = client_.get();  // owns these listeners, so that a dropped client is heard no more
    client->Connected.Add(client, [this] {
        retryDelay_ = kFirstRetryDelay;
        Connected.Raise();
    });
    client->Disconnected.Add(client, [this](std::string why) {
        OnConnectionLost(why);
        Disconnected.Raise();
    });
    client->Error.Add(client, [this](std::string message) { OnConnectionLost(message); });
    for (const auto& [eventName, handler] : handlers_)
        client->On(eventName, handler);
}

void ChatSocket::OnConnectionLost(const std::string& why) {
    LogWarning("{}Socket: {}", settings_.LogTag, why);
    ScheduleRetry();
}

void ChatSocket::ScheduleRetry() {
    // Several reports of one loss lead to a single retry.
    if (IsConnected() || std::exchange(isRetryScheduled_, true)) return;
    // Waits the current delay and doubles it for the next time: 2, 4, 8, 16, then 30 seconds with
    // the default limit.
    RetryAfter(pause_, std::exchange(retryDelay_, std::min(settings_.LongestRetryDelay, 2 * retryDelay_))).Forget();
}

Task<> ChatSocket::RetryAfter(engine::Lifetime&, double delay) {
    co_await engine::RealSeconds(delay);
    Retry();
}

void ChatSocket::Retry() {
    // Both the pause and LookAgain end here. Whichever comes first clears the flag, and the other
    // finds nothing to do.
    if (!std::exchange(isRetryScheduled_, false) || IsConnected()) return;
    pause_.End();
    client_.reset();
    Connect(whileOpen_).Forget();
}

}  // namespace chat
