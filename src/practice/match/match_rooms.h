#pragma once
#include "match/transport/contract/session.h"
#include "practice/match/live_matches.h"
#include "practice/match/payout.h"
#include "practice/match/table.h"
#include "practice/server.h"

namespace practice {

/// All running matches, and the UDP and WebSocket connections of their players and spectators. Used only on the
/// server's thread.
class MatchRooms {
public:
    explicit MatchRooms(Server& server);

    /// Makes a match for these people and tells it to the devices that they searched on. Practice people take the other
    /// seats. `master`, if there is one, leads it: one of the people, or a practice person.
    void Make(const match::Guid& id, const std::string& type, const std::vector<Client>& people,
              const std::vector<std::int64_t>& others, std::int64_t master = 0, std::uint64_t seed = 0);
    /// Whether a person is at the table of a running match.
    bool IsPlaying(std::int64_t player) const;
    /// A match that goes on without its player, or whose result waits for them; or null.
    const Table* RunningFor(std::int64_t player) const;
    /// Whether somebody, who may be a practice person, sits at a table where people play.
    bool IsSeated(std::int64_t player) const;
    /// Whether a running match keeps the player from searching. One who is away from it may give up the seat instead.
    bool HoldsBack(std::int64_t player) const;
    /// The player plays another match; the seat in the running one, if there is one, is lost.
    void GiveUpSeat(std::int64_t player);
    const Table* Find(const std::string& id) const;
    bool CanBeWatched(const std::string& id);
    /// The player's seat in a match, or Referee::kWatchers for a spectator. Nothing for a stranger or who has quit.
    std::optional<int> SeatOf(const std::string& id, std::int64_t player) const;
    /// A moment of speech from a seat.
    void HearSpeech(const std::string& id, int seat);
    /// The seats of a match that were dealt to practice players.
    std::vector<int> PracticeSeats(const std::string& id) const;
    /// What resources/practice/match.json says, with the changes made since the start.
    MatchRules Rules() const;
    void ChangeRules(const Json& changes);
    Json List() const;
    /// Carries out what is due by the server's time. That happens by itself, too, a hundred times a second.
    void Advance();
    /// Closes all connections, to test reconnecting.
    void CloseConnections();

    /// The relay's matches, which only the older lists show.
    std::function<std::vector<LiveMatch>()> hostedMatches;

private:
    struct Person {
        std::int64_t player = 0;
        std::string device;  // that searched, and is told of the match
        match::Guid token;   // of the device that has the seat or had it last
        int seat = 0;
        bool quit = false;
        bool forfeited = false;  // quit while still in the game
        bool hasSeenResult = false;
        std::vector<match::Guid> otherDevices;  // their tokens
        bool Holds(const match::Guid& id) const { return id == token || std::ranges::count(otherDevices, id) > 0; }
    };
    struct Room {
        std::unique_ptr<Table> table;
        std::string type;
        DateTime start;
        std::vector<Person> people;
        std::vector<std::int64_t> all;
        std::optional<MatchOutcome> outcome;  // once its people are paid
        bool special = false;
        int watchers = 0;  // so far
        int audience = 0;  // practice people who watch
    };
    /// A client's connection. It takes part in one match at most.
    struct Connection {
        std::int64_t player = 0;
        std::string device;
        std::function<void(const std::string&)> send;
        std::function<void()> close;
        Room* room = nullptr;
        int seat = Referee::kWatchers;
        void Send(const match::Message& message) const { send(match::RpcProtocolV2_0::PackMessage(message)); }
        bool HasSearchedFor(const Person& seat) const {
            return player == seat.player && IsSameDevice(device, seat.device);
        }
    };

    Wallets WalletsOf(const Room& room);
    void Tick();
    void CatchUp(Room& room);
    void Receive(int connection, const std::string& packet);
    void Handle(Connection& connection, const match::Message& message);
    void ThrowEmote(Connection& connection, const match::Message& request);
    void Authenticate(Connection& connection, const Client& client);
    void MakeForced(const Connection& connection);
    void Join(Connection& connection, const match::JoinToRoomRequest& join);
    void Watch(Connection& connection, const match::JoinSpectatorToRoomRequest& join);
    void MakeSpecial(Connection& connection, const match::MakeMatchVipRequest& request);
    void Leave(Connection& connection);
    static void Quit(const Room& room, Person& person);
    void CountWatchers(Room& room);
    int PresentWatchers(const Room& room) const;
    bool IsPublic(const Room& room) const;
    Room* WakeExhibition(const match::Guid& id);
    std::vector<LiveMatch> LiveMatches();
    void AddLiveMatchRoutes();
    void Reward(Room& room);
    void PayWhatIsOwed(Room& room);
    static bool Owes(const Room& room, const Person& person);
    void Deliver(const Room& room, int seat, const match::Message& message);
    Room* RoomOf(const match::Guid& id);
    match::Profile ProfileOf(std::int64_t player) const;
    DateTime Now() const { return DateTime(std::chrono::milliseconds(server_.Now())); }

    Server& server_;
    std::map<match::Guid, Room> rooms_;
    std::map<int, Connection> connections_;  // UDP clients by their number, WebSockets below zero
    int sockets_ = 0;
    Exhibitions exhibitions_{server_};
    Json changes_ = Json::Object();
};

}  // namespace practice
