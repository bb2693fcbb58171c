#pragma once

// The states of a friendly lobby, which is a room of the relay whose match hasn't begun.
namespace hosted::relay {

// From a member.
constexpr int kLobbyReady = 201;       // the member's own RoomPlayerInfo
constexpr int kLobbyJoined = 210;      // the same
constexpr int kLobbyRegistered = 211;  // the main server's id of the lobby
constexpr int kLobbyLeft = 220;
constexpr int kLobbyStart = 250;

// From the relay.
constexpr int kLobbyStarted = 251;
constexpr int kLobbyPlayers = 261;  // a list of RoomPlayerInfo
constexpr int kLobbyTimeOver = 287;

constexpr int kFriendlyMatchType = 10;
constexpr int kLobbySeats = 10;

}  // namespace hosted::relay
