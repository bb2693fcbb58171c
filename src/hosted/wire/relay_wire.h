#pragma once
#include "engine/kernel/record.h"

// What a client and the relay say to each other beside the commands. hosted/relay/README.md shows the frames.
namespace hosted::relay {

constexpr int kLastCommand = 90;  // opcodes from 0 to this are enciphered commands
constexpr int kSpectatorCount = 101, kMatchType = 132, kMatchedWithId = 155, kMatchedForGod = 156, kRoomData = 161;
constexpr int kAskHost = 173, kAcknowledge = 174;
constexpr int kSeated = 176, kAllSeated = 178;  // this client's table stands; everybody's does
constexpr int kPlaysElsewhere = 189;            // another device of the player has connected, and this one is cut off
constexpr int kStartRefused = 187, kSpectatorJoined = 196, kPlayerRejoined = 199;
constexpr int kHistory = 198;  // as a JSON array, to who comes back to a table without a host or after the end
constexpr int kFirstLobbyState = 200, kFirstChatState = 300, kLastChatState = 399;
constexpr int kSendChat = 320, kChatMessage = 321, kAskChatHistory = 360, kChatHistory = 365,
              kAskLobbyChatHistory = 370;

/// The match type of a developer's ticket. It plays like the simple match.
constexpr int kTestMatchType = 7;

/// The sender of a state that no seat sent.
constexpr int kFromRelay = -1;
constexpr int kAway = 0, kHere = 1;

inline constexpr const char* kMatchNotFound = "Match not found";
inline constexpr const char* kJoinRejected = "Match join rejected";
inline constexpr const char* kServerKeyHeader = "server-key";
inline constexpr const char* kNodeSuffix = ".nakama-node-1";

/// A match's id as the main server knows it.
inline std::string WithoutNode(std::string id) {
    if (const auto node = id.find(kNodeSuffix); node != id.npos) id.resize(node);
    return id;
}

struct MatchPresenceTableItem {
    int logicalId = 0;          // the seat
    std::string uid, username;  // the account's id and its UUID
    int currentStatus = kAway;
    int previousStatus = kAway;  // kept by the client
    FIELDS((logicalId, "logical_id"), uid, username, (currentStatus, "status"))
};

struct PresenceTable {
    int host = -1;
    std::vector<MatchPresenceTableItem> players, spectators;
    FIELDS(host, players, spectators)
};

}  // namespace hosted::relay
