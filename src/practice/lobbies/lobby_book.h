#pragma once
#include <set>

#include "practice/relay/relay.h"

namespace practice {

/// A lobby of friends or of a group. Like the relay's rooms, it ends with the server.
struct FriendlyLobby {
    std::int64_t id = 0, owner = 0, created = 0;
    int group = 0;  // 0: among friends
    bool shared = false;
    int discountPercent = 0;  // off each share: the group's, when the lobby was opened
    bool isListed = false;    // registered with the main server
    bool hasStarted = false;
    std::string room;  // a practice player's lobby gets one when a person wants to join
    std::string link;
    std::set<std::int64_t> admitted, ready;  // admitted: who may come in, with the practice friends who were invited
    int wait = 0;                            // the number of the last wait for a practice player who fills a seat
    bool startIsAllowed = false;
};

struct LobbyInvitation {
    std::int64_t id = 0, lobby = 0, invitee = 0;
    bool isAccepted = false;
};

/// The lobbies and their rooms on the relay, with the practice players who come, get ready and make way for people.
/// resources/practice/lobbies.json has the prices and the seconds.
class LobbyBook {
public:
    LobbyBook(Server& server, Relay& relay);

    FriendlyLobby* Find(std::int64_t id);  // only one that waits for its match
    FriendlyLobby* OfRoom(const std::string& room);
    FriendlyLobby* OwnedBy(std::int64_t player);
    std::vector<FriendlyLobby*> OfGroup(int group, bool started);

    void List(FriendlyLobby& lobby);
    FriendlyLobby& OpenForPracticePlayer(std::int64_t owner, int group, bool shared);
    /// Lets the player join the lobby's room.
    void Admit(FriendlyLobby& lobby, std::int64_t player);
    void Close(FriendlyLobby& lobby);
    /// Refuses unless all seats are taken, all guests are ready and all can pay.
    void CheckStart(FriendlyLobby& lobby);
    /// A practice player who is invited comes after a moment, or once their match is over.
    void Summon(FriendlyLobby& lobby, std::int64_t guest);

    /// Strangers begin to take the free seats, unless the owner does something before.
    void FillAfter(FriendlyLobby& lobby, const char* delay = "filling");

    std::int64_t CostFor(const FriendlyLobby& lobby, std::int64_t player) const;
    Json Describe(const FriendlyLobby& lobby) const;
    const Json& Rules() const { return server_.Data("lobbies.json"); }

    std::vector<LobbyInvitation> invitations;
    std::int64_t lastInvitation = 0;

private:
    FriendlyLobby& Add(std::int64_t owner);
    RelayRoom& OpenRoom(FriendlyLobby& lobby);
    void CloseOnceDeserted(std::int64_t lobby);
    bool MakeRoomFor(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player);
    void HandleState(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player, int opCode, const std::string& data);
    void HandleLeft(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player);
    void SendPlayers(FriendlyLobby& lobby, RelayRoom& room);
    void SeatGuest(FriendlyLobby& lobby, RelayRoom& room, std::int64_t guest);
    void Fill(FriendlyLobby& lobby, RelayRoom& room);
    void Start(FriendlyLobby& lobby, RelayRoom& room);
    /// Stores whether the group has a lobby, and how many of its matches run.
    void UpdateGroupStatus(int group);
    void TellGroup(const FriendlyLobby& lobby, const std::string& event);
    /// Acts after the delay of that name, if the lobby still waits then.
    void Later(const FriendlyLobby& lobby, const char* delay, std::function<void(FriendlyLobby&, RelayRoom&)> act);

    Server& server_;
    Relay& relay_;
    std::map<std::int64_t, FriendlyLobby> lobbies_;
};

}  // namespace practice
