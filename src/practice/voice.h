#pragma once
#include "net/voice/voice_packet.h"
#include "practice/match/match_rooms.h"

namespace practice {

class Relay;

/// The voice server as an entry of the "servers" that let a player into a match.
Json VoiceServerEntry(Server& server);

/// The voice server: a room for each match, open to its players and spectators. A route of the main server hands out
/// the passes that open it. It forwards a player's frames to the others in the room without decoding them.
/// net/voice/voicePacket.h has the protocol.
class VoiceRooms {
public:
    VoiceRooms(Server& server, MatchRooms& matches, Relay& relay);

private:
    struct Guest {
        std::int64_t player = 0;
        std::string room, user;
        bool speaks = false;
        int talk = 0;                               // grows with speech
        std::string key;                            // of the pass, for all packets
        std::uint64_t lastSent = 0, lastFrame = 0;  // numbers of packets
        engine::SenderBudget budget{net::voicePacket::kSpeakersFrames};
    };
    struct Pass {
        Guest guest;
        std::int64_t expires = 0;
    };
    enum class Right { None, Listen, Speak };

    Json MakePass(Call& call);
    void HandleHello(int client, const std::string& packet);
    void HandleFrame(int client, const std::string& packet);
    void TellPracticePlayers(Guest& sender, const std::string& frame);
    void Send(int client, const std::string& packet, bool reliable = true);
    Right RightOf(const Guest& guest) const;
    bool IsTaken(const Guest& guest) const;
    void Remove(int client);
    void Dismiss(const std::function<bool(const Guest&)>& which);
    void DismissStrangers();
    void SendMembers(const std::string& room);

    Server& server_;
    UdpServer& udp_;
    MatchRooms& matches_;
    Relay& relay_;
    std::map<int, Guest> guests_;         // by their clients
    std::map<std::string, Pass> passes_;  // by their tokens, until they are used
};

}  // namespace practice
