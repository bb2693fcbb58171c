/*
 * Keeps one web socket to the relay open and sorts what arrives on it. Connect retries until the
 * socket opens, then sends the frames that were queued meanwhile. Call matches replies to callers
 * by number, while incoming states go by opcode to the chat, the lobby, the match search or the
 * match. A presence frame replaces the whole table, from which seats are looked up. When the
 * socket closes, pending calls fail first, and then the match, the lobby or the search is told.
 */
#include "hosted/relay/nakama_manager.h"

#include "engine/link/web_socket.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "hosted/chat/chat_manager.h"
#include "hosted/rules/match_analytics.h"
#include "net/http/access_token_refresher.h"

namespace hosted {

using engine::Json;
using engine::Task;
using foundation::LogInfo;
using foundation::LogWarning;
using Status = NakamaConnectionStatus;

namespace {

constexpr double kConnectRetrySeconds = 2, kCallTimeoutSeconds = 15;
constexpr double kRelayPingSeconds = 3, kRelaySilenceSeconds = 10;
constexpr const char* kNotConnected = "Not connected";

// Looks among the players first, then the spectators. The pointer goes into the given table and is
// invalid once that table is replaced.
const MatchPresenceTableItem* RowOf(const PresenceTable& table, const std::string& username) {
    for (auto* rows : {&table.players, &table.spectators})
        if (auto row = std::ranges::find(*rows, username, &MatchPresenceTableItem::username); row != rows->end())
            return &*row;
    return nullptr;
}

}  // namespace

int NakamaMatchPresenceManager::SeatOf(const std::string& username) const {
    const auto* row = RowOf(table_, username);
    return row ? row->logicalId : -1;
}

void NakamaMatchPresenceManager::Update(PresenceTable table) {
    // Each new row takes over the old row's current status as its previous one, so this must
    // happen before table_ is overwritten. A user who was not in the old table keeps the value
    // that came with the new row.
    for (auto* rows : {&table.players, &table.spectators})
        for (auto& row : *rows)
            if (const auto* before = RowOf(table_, row.username)) row.previousStatus = before->currentStatus;
    table_ = std::move(table);
    updated_.Raise(table_);
}

NakamaManager::NakamaManager(bool isFriendly)
    : matchmaker(engine::Make<NakamaMatchmaker>(*this)),
      presence(engine::Make<NakamaMatchPresenceManager>()),
      isFriendly_(isFriendly) {
    foundation::ServiceLocator::Register(matchmaker.get());
    foundation::ServiceLocator::Register(presence.get());
}

NakamaManager::~NakamaManager() = default;

void NakamaManager::OnRetire() {
    KillTheSession();
    matchmaker->Retire();
    presence->Retire();
}

void NakamaManager::SetCredentials(std::string username, std::string accessToken) {
    username_ = std::move(username);
    accessToken_ = std::move(accessToken);
}

Task<> NakamaManager::HandleNakamaActivityPrequesites(bool isFriendlyMatch) {
    isFriendly_ |= isFriendlyMatch;  // a friendly match stays one when it is rejoined
    // Callers that arrive during an attempt share it. A new one starts only when there was none or
    // the last is done; if the connection still stands, its loop ends at once.
    if (!connecting_ || connecting_->Done()) connecting_ = Connect();
    return *connecting_;
}

Task<> NakamaManager::Connect() {
    while (connectionStatus != Status::Connected) {
        connectionStatus = Status::IsConnecting;
        // Checked again on each attempt, as the token may need a refresh while the relay is out of
        // reach. With a token of its own the client skips this.
        if (accessToken_.empty() && net::AccessTokenRefresher::Get().NeedsRefresh()) {
            co_await net::AccessTokenRefresher::Get().Refresh();
        }
        if (!co_await OpenSocket()) co_await engine::RealSeconds(kConnectRetrySeconds);
    }
    // The queue is emptied before sending, and the frames keep their order.
    for (auto& frame : std::exchange(unsent_, {}))
        socket_->Send(std::move(frame));
}

Task<bool> NakamaManager::OpenSocket() {
    socket_ = engine::WsLink::Make();
    socket_->opened.Add(this, [this] {
        connectionStatus = Status::Connected;
        opened_->Set(true);
    });
    socket_->closed.Add(this, [this](const auto&) { HandleClosed(); });
    socket_->received.Add(this, [this](const std::string& text, bool) { HandleFrame(text); });

    const std::string scheme = clientSettings.scheme == "https" ? "wss://" : "ws://";
    const std::string token = accessToken_.empty() ? foundation::Data<foundation::AccessToken>() : accessToken_;
    // A fresh completion for this attempt. It must exist before Open, because the opened and
    // closed handlers set it.
    opened_.emplace();
    socket_->Open(
        fmt::format("{}{}:{}/relay", scheme, clientSettings.host, clientSettings.port),
        {.headers = {{"Authorization", "Bearer " + token}, {relay::kServerKeyHeader, clientSettings.serverKey}},
         .pingInterval = kRelayPingSeconds,
         .silenceTimeout = kRelaySilenceSeconds});
    return opened_->Result();
}

void NakamaManager::HandleClosed() {
    // Closed before it ever opened: this is a failed attempt, so OpenSocket gives false and
    // Connect waits and tries again. Nobody else is told.
    if (connectionStatus != Status::Connected) {
        opened_->Set(false);
        return;
    }
    LogWarning("[NakamaManager]: the connection is lost");
    // The status changes before the calls fail, so a caller that tries again at once gets an error
    // instead of writing to the closed socket.
    connectionStatus = Status::Disconnected;
    FailCalls();
    if (isInMatch)
        connectionLost.Raise();
    else if (isFriendly_)
        onSocketCloseInLobbyCallback();
    else if (matchmaker->matchmakingStatus != NakamaMatchmaker::Status::Done)  // a match that is found waits
        onSocketCloseInMatchmakingCallback();
}

void NakamaManager::KillTheSession() {
    // Stops the retry loop first, or it could open another socket after this one is closed.
    if (connecting_) connecting_->Stop();
    connectionStatus = Status::Disconnected;
    unsent_.clear();
    FailCalls();
    if (!socket_) return;
    // Not destroyed here: this may run inside one of its events.
    socket_->opened.Clear();
    // Without its handlers the socket's closing doesn't reach HandleClosed, so a deliberate end is
    // not reported as a lost connection.
    socket_->closed.Clear();
    socket_->received.Clear();
    socket_->Close();
}

void NakamaManager::FailCalls() {
    // Takes the calls out of the map first, so a caller that reacts to the failure can't change
    // the map during the loop.
    for (auto& [id, call] : std::exchange(calls_, {}))
        call.Set(RelayReply{.error = kNotConnected});
}

Task<RelayReply> NakamaManager::Call(std::string name, Json args) {
    if (connectionStatus != Status::Connected) co_return RelayReply{.error = kNotConnected};
    // Numbers start at 1, so a frame without an id, read as 0 in HandleFrame, matches no call.
    const int id = ++lastCallId_;
    auto reply = calls_[id].Result();
    socket_->Send(Json{{"id", id}, {"call", name}, {"args", args}}.Text());
    co_await engine::WhenAny(reply, engine::RealSeconds(kCallTimeoutSeconds));
    // Whoever extracts the entry sets the reply, so it is set once. If call 7 is answered in time,
    // HandleFrame has already removed it and nothing happens here. Otherwise it ends as "Timeout"
    // after 15 seconds, and a late answer to 7 finds no entry.
    if (auto unanswered = calls_.extract(id)) unanswered.mapped().Set(RelayReply{.error = "Timeout"});
    co_return co_await reply;
}

void NakamaManager::SendMessage_AsMatchState(int opCode, const std::string& message, const std::vector<int>& seats) {
    Json frame{{"op", opCode}, {"data", message}};
    if (!seats.empty()) frame.Set("to", engine::ToJson(seats));
    LogInfo("[NakamaManager]: Sending a message: {}", opCode);
    if (connectionStatus == Status::Connected)
        socket_->Send(frame.Text());
    else if (!isInMatch)
        unsent_.push_back(frame.Text());
}

ChatManager& NakamaManager::Chat() {
    if (!chat_) chat_ = engine::Make<ChatManager>(ChatServiceType::Nakama);
    return *chat_;
}

Task<RelayReply> NakamaManager::LeaveMatchAsync(std::string matchId) {
    // Forgotten before the relay is asked, so this holds even if the call fails.
    matchmaker->ForgetMatch(matchId);
    return Call("leave", {{"id", matchId}});
}

Task<std::optional<std::vector<std::string>>> NakamaManager::GetCommandHistoryFromServer() {
    const RelayReply reply = co_await Call("history");
    // A failed call gives nullopt, which differs from the empty list of a match without history.
    if (!reply.result.IsList()) co_return std::nullopt;
    std::vector<std::string> texts;
    for (auto& text : reply.result.Items())
        if (text.IsString()) texts.push_back(text.String());
    co_return texts;
}

Task<std::optional<std::int64_t>> NakamaManager::GetCurrentUTCTimeFromServer() {
    const RelayReply reply = co_await Call("get_utc_time");
    if (!reply.result["raw_time"].IsInt()) co_return std::nullopt;
    co_return reply.result["raw_time"].Int();
}

void NakamaManager::HandleFrame(const std::string& text) {
    // Text that is not JSON becomes an empty value, matches none of the branches and ends in the
    // last warning.
    const Json frame = Json::TryParse(text).value_or(Json());
    if (frame["op"].IsInt()) {
        HandleState(frame.Get("op", 0), frame.Get("data", ""), frame.Get("from", relay::kFromRelay));
    } else if (auto call = calls_.extract(frame.Get("id", 0))) {
        call.mapped().Set(RelayReply{frame["result"], frame.Get("error", "")});
    } else if (frame["matched"].IsString()) {
        matchmaker->HandleMatched(frame["matched"].String()).Forget();
    } else if (frame["presence"].IsMap()) {
        try {
            // If the conversion throws, Update is not reached and the previous table stays.
            presence->Update(engine::FromJson<PresenceTable>(frame["presence"]));
        } catch (const engine::JsonError& error) {
            LogWarning("[NakamaManager]: a presence table can't be read: {}", error.what());
        }
    } else {
        LogWarning("[NakamaManager]: a frame can't be read");
    }
}

void NakamaManager::HandleState(int opCode, const std::string& data, int senderId) {
    using namespace relay;
    // Chat and lobby states are split off whoever sent them: 250 goes to the lobby, 300 to the
    // chat.
    if (opCode >= kFirstChatState && opCode <= kLastChatState) return chatState_.Raise(opCode, data);
    if (opCode >= kFirstLobbyState && opCode < kFirstChatState) return lobbyState_.Raise(opCode, data);
    // These control codes count only when they come from the relay itself. The same code from a
    // seat goes on to matchState as an ordinary message.
    if (senderId == kFromRelay) {
        if (opCode == kRoomData) return matchDataRetrievedCallback(data);
        if (opCode == kMatchedWithId) return matchmaker->HandleMatchedWithId(data);
        if (opCode == kMatchedForGod) return recievedMatchMakingMatchedForGod(data);
        // During a match a refusal is not a failed search, so it falls through to matchState.
        if (opCode == kStartRefused && !isInMatch) {
            MatchAnalytics::OnCanceledInSearch();
            return matchStartFailedCallback(kRelayRefused);
        }
    }
    matchState.Raise(opCode, data, senderId);
}

}  // namespace hosted
