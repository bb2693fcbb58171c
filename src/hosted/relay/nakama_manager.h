#pragma once
#include "engine/kernel/task.h"
#include "hosted/relay/nakama_matchmaker.h"
#include "hosted/relay/relay_match_search.h"
#include "hosted/wire/relay_wire.h"

namespace engine {
class WsLink;
}

namespace hosted {

class ChatManager;

using relay::MatchPresenceTableItem;
using relay::PresenceTable;

/// Who is in the relay's room, as the relay last told.
class NakamaMatchPresenceManager final : public engine::Object, public foundation::Service {
public:
    using Rows = std::vector<MatchPresenceTableItem>;

    const Rows& GetUserPresencesTable() const { return table_.players; }
    const Rows& GetSpectatorPresencesTable() const { return table_.spectators; }
    int GetPlayersInLobbyCount() const { return int(table_.players.size()); }
    int HostId() const { return table_.host; }
    /// The seat of the player or spectator with that UUID, or -1.
    int SeatOf(const std::string& username) const;

    void RegisterCallBackForMatchPresenceLobbyUpdate(engine::Callback<void(const PresenceTable&)> callback) {
        updated_.Add(std::move(callback));
    }
    void Update(PresenceTable table);

private:
    PresenceTable table_;
    engine::Event<const PresenceTable&> updated_;
};

struct NakamaClientSettings {
    std::string scheme, host;
    int port = 0;
    std::string serverKey;
};

enum class NakamaConnectionStatus { Connected, IsConnecting, Disconnected };

/// The relay's answer to a call.
struct RelayReply {
    engine::Json result;
    std::string error;  // empty on success
    explicit operator bool() const { return error.empty(); }
};

/// The relay client: one socket, with calls that are answered and states that are passed on.
class NakamaManager final : public engine::Object, public RelayMatchSearch {
public:
    /// Registers its match-maker and its presence table, which end with it.
    explicit NakamaManager(bool isFriendly);
    ~NakamaManager() override;

    /// Without a token of its own it uses the signed-in player's.
    void SetCredentials(std::string username, std::string accessToken = "");
    const std::string& Username() const { return username_; }
    bool IsFriendly() const { return isFriendly_; }
    int MySeat() const { return presence->SeatOf(username_); }

    /// Done when connected. Tries again and again until then.
    engine::Task<> HandleNakamaActivityPrequesites(bool isFriendlyMatch);
    /// Never throws: a lost connection and a timeout are errors of the reply.
    engine::Task<RelayReply> Call(std::string name, engine::Json args = engine::Json::Object());
    /// To those seats of the current room; with none, to all. Before the first connection it waits for it. While a
    /// match's connection is lost the text is dropped, since the match has moved on by the time it is back.
    void SendMessage_AsMatchState(int opCode, const std::string& message, const std::vector<int>& seats = {});
    engine::Task<RelayReply> LeaveMatchAsync(std::string matchId);
    /// The enciphered texts that went to all, oldest first.
    engine::Task<std::optional<std::vector<std::string>>> GetCommandHistoryFromServer();
    /// In Unix seconds.
    engine::Task<std::optional<std::int64_t>> GetCurrentUTCTimeFromServer();
    void KillTheSession();

    using StateCallback = engine::Callback<void(int opCode, const std::string& text)>;
    /// For opcodes 200 to 299.
    void RegisterLobbyStateCallback(StateCallback callback) { lobbyState_.Add(std::move(callback)); }
    /// For opcodes 300 to 399.
    void RegisterChatStateCallback(StateCallback callback) { chatState_.Add(std::move(callback)); }

    /// The match's talk. It lasts as long as the relay's session.
    ChatManager& Chat();

    NakamaClientSettings clientSettings;
    NakamaConnectionStatus connectionStatus = NakamaConnectionStatus::Disconnected;
    const engine::Own<NakamaMatchmaker> matchmaker;
    const engine::Own<NakamaMatchPresenceManager> presence;
    engine::Callback<void()> onSocketCloseInLobbyCallback;
    engine::Callback<void(std::string)> recievedMatchMakingMatchedForGod;

    /// Once this is set a lost connection raises `connectionLost`, and no longer calls the search or the lobby.
    bool isInMatch = false;
    engine::Event<> connectionLost, connectionRestored;
    /// The commands and the match's control states, with the sender's seat or relay::kFromRelay.
    engine::Event<int, const std::string&, int> matchState;

private:
    engine::Task<> Connect();
    engine::Task<bool> OpenSocket();
    void HandleClosed();
    void HandleFrame(const std::string& text);
    void HandleState(int opCode, const std::string& data, int senderId);
    void FailCalls();
    void OnRetire() override;

    bool isFriendly_;
    std::string username_, accessToken_;
    std::unique_ptr<engine::WsLink> socket_;
    std::optional<engine::Task<>> connecting_;
    std::optional<engine::Completion<bool>> opened_;
    std::vector<std::string> unsent_;
    std::map<int, engine::Completion<RelayReply>> calls_;
    int lastCallId_ = 0;
    engine::Event<int, const std::string&> lobbyState_, chatState_;
    engine::Own<ChatManager> chat_;
};

}  // namespace hosted
