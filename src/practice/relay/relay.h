#pragma once
#include "hosted/wire/records.h"
#include "hosted/wire/relay_wire.h"
#include "practice/match/live_matches.h"
#include "practice/server.h"

namespace practice {

class RelayGuests;

/// Somebody who has a seat in a room of the relay, or watches it.
struct RelayMember {
    enum class State {
        Away,
        Arriving,    // connected, but the table doesn't stand yet
        CatchingUp,  // waits for the host's snapshot
        Here,
    };
    std::int64_t player = 0;
    std::string uuid;
    int seat = 0;
    bool isGuest = false;  // a practice player, played by the relay
    State state = State::Away;
    std::int64_t awaySince = 0;  // the server's time, in a lobby that keeps seats
    int connection = 0;
    int messages = 0;  // to the host, in this match
    bool quit = false;
    bool forfeited = false;  // was away at the end, still in the game, and hasn't come back

    bool IsSpectator() const { return seat > hosted::kGodSeat; }
};

struct RelayRoom {
    enum class Stage { Lobby, Seating, Playing, Finished };

    std::string id;    // without the node's suffix; the main server's id of the match too
    std::string type;  // the name of its match type
    Stage stage = Stage::Lobby;
    std::vector<RelayMember> members;  // by seat
    int host = hosted::kNobody;
    int group = 0;  // whose match it is; 0: nobody's

    // A lobby's own rules. They may change the room and close it.
    /// Whether a newcomer may come in; asked before a seat is looked for. Without it anybody may.
    std::function<bool(RelayRoom&, std::int64_t player)> admits;
    /// The opcodes from 200 to 299 that a member sends.
    std::function<void(RelayRoom&, std::int64_t player, int opCode, const std::string& data)> onLobbyState;
    /// A person has left the lobby or lost the connection, and has no seat any more.
    std::function<void(RelayRoom&, std::int64_t player)> onLeft;
    double secondsToReturn = 0;  // how long a lost connection leaves the seat
    /// A person has lost the connection, and still has the seat.
    std::function<void(RelayRoom&)> onAway = [](RelayRoom&) {};
    /// Its match is finished, or the room is closed.
    std::function<void()> onOver = [] {};
    /// Set once the others are paid: somebody who had no connection at the end is back.
    std::function<void(std::int64_t player)> payLate = [](std::int64_t) {};

    std::string RawId() const { return id + hosted::relay::kNodeSuffix; }
    RelayMember* Find(std::int64_t player);
    RelayMember* AtSeat(int seat);
    bool IsRunning() const { return stage == Stage::Seating || stage == Stage::Playing; }

    // The relay's own.
    std::vector<std::string> history;
    std::size_t historyBytes = 0;
    Json::List lobbyChat, matchChat;
    int lastHost = hosted::kNobody;  // who sent the host's last command
    int nextSpectatorSeat = hosted::kGodSeat + 1;
    std::int64_t start = 0, lastHosted = 0;  // the server's time
    bool hostIsNew = false, outOfPatience = false, paid = false;
    int unansweredQuestions = 0;  // since the host's last frame
    std::shared_ptr<RelayGuests> guests;
};

/// The relay of the matches that a player's device hosts. It forwards texts within a room, keeps their history, and
/// knows who is there and who is the host. src/hosted/relay/README.md has the protocol.
class Relay {
public:
    explicit Relay(Server& server);

    /// A call of the socket. The handler returns the result; the code of a Refusal is the error.
    using Procedure = std::function<Json(std::int64_t player, const Json& args)>;
    void OnCall(const std::string& name, Procedure procedure) { procedures_[name] = std::move(procedure); }
    /// A player's connection has ended.
    std::vector<std::function<void(std::int64_t player)>> disconnectListeners;

    /// An empty lobby. The first person who joins is its host. Look a room up by its id in timers: it may be gone.
    RelayRoom& Open(const std::string& type);
    RelayRoom* Find(const std::string& id);  // with or without the suffix
    void Close(RelayRoom& room);
    /// Gives a practice player, or a person who is still to join, that seat or the lowest free one. False when full.
    bool Seat(RelayRoom& room, std::int64_t player, bool isGuest, int seat = hosted::kNobody);
    void Unseat(RelayRoom& room, std::int64_t player);
    /// Ends the lobby: closes the gaps between the seats and sends the presence table and the room's data. The match
    /// starts when everybody's table stands.
    void BeginMatch(RelayRoom& room);

    /// A state from the relay itself, to those seats or to all.
    void Send(RelayRoom& room, int opCode, const std::string& data, const hosted::SeatIds& to = {});
    /// A state of a seat.
    void Forward(RelayRoom& room, int sender, int opCode, const std::string& data, const hosted::SeatIds& to = {});
    void Chat(RelayRoom& room, const Json& message);
    void Push(std::int64_t player, const Json& frame);

    /// The answer that lets a player in: the relay's and the voice server's addresses, under "servers".
    Json Servers() const;
    /// {"players": [...]}, as the main server lists them.
    Json RoomData(const RelayRoom& room) const;
    /// A moment of speech from a seat.
    void HearSpeech(const std::string& id, int seat);
    /// The seat under which a player may be in a room's voice room.
    std::optional<int> SeatOf(const std::string& id, std::int64_t player);
    std::vector<int> PracticeSeats(const std::string& id);
    bool CanRejoin(const std::string& id, std::int64_t player);
    /// Whether another device of the player searches or has a seat. A connection of this one would put it out.
    bool IsUsedElsewhere(const Client& client);
    /// Whether a person is at the table of a running match.
    bool IsPlaying(std::int64_t player) const;
    /// Whether somebody, who may be a practice player, is in a lobby or at the table of a running match.
    bool IsSeated(std::int64_t player) const;
    /// By whoever has its link. The list of live matches only shows the public ones.
    bool CanBeWatched(const std::string& id);
    std::vector<LiveMatch> LiveMatches() const;
    const std::string& MatchKey() const { return matchKey_; }
    std::string Encipher(const Json& command) const;
    /// Null for a text that doesn't decipher.
    Json Decipher(const std::string& text) const;
    /// A number of seconds from relay.json, at its speed.
    double Seconds(const std::string& name) const;

private:
    struct Connection {
        std::int64_t player = 0;
        std::string device;
        std::shared_ptr<WebSocket> socket;
        std::string room;
    };
    int Accept(const WebRequest& request, const std::shared_ptr<WebSocket>& socket);
    void Disconnect(int connection);
    void Receive(int connection, const std::string& text);
    Json RunCall(int connection, const std::string& name, const Json& args);
    void HandleState(RelayRoom& room, RelayMember& sender, const Json& frame);
    bool MayPass(RelayMember& sender, const std::string& sealed) const;
    void HandleChat(RelayRoom& room, const RelayMember& sender, int opCode, const std::string& data);

    Json Join(int connection, const Json& args);
    RelayMember& Admit(RelayRoom& room, std::int64_t player);
    void Depart(int connection, bool forGood);
    void LeaveLobby(RelayRoom& room, std::int64_t player);
    void KeepSeat(RelayRoom& room, RelayMember& member);
    void HandleSeated(RelayRoom& room, RelayMember& member);
    void StartWhenSeated(RelayRoom& room, bool outOfPatience);
    void ChooseHost(RelayRoom& room);
    void ResumeUnderNewHost(RelayRoom& room);
    void RestoreHost(RelayRoom& room);
    void SendHistory(RelayRoom& room, int seat);
    void QuestionHosts();
    static bool CanBeWatched(const RelayRoom& room);
    bool IsPublic(const RelayRoom& room) const;
    void Record(RelayRoom& room, int sender, int opCode, const std::string& data);
    void HandleHostCommand(RelayRoom& room, int opCode, const hosted::SeatIds& to);
    void SendPresence(RelayRoom& room);
    void SendTo(const RelayMember& member, const std::string& frame);
    void CloseAbandonedRooms();
    void AddControlRoutes();

    Server& server_;
    std::string serverKey_, matchKey_;
    std::map<std::string, Procedure> procedures_;
    std::map<std::string, RelayRoom> rooms_;
    std::map<int, Connection> connections_;
    int lastConnection_ = 0;
};

/// Tickets, and the game master's search.
void RelayMatchMaking(Server& on, Relay& relay);
/// The main server's calls about a relayed match: its key, its players and its result.
void RelayResults(Server& on, Relay& relay);
/// All people have left. Those who were out by then are paid like anybody who goes home early.
void PayForsakenMatch(Server& server, RelayRoom& room);
/// The lobbies of friends and of groups.
void Lobbies(Server& on, Relay& relay);

}  // namespace practice
