#pragma once
#include "hosted/wire/lobby_wire.h"
#include "lobby/join/can_join_data.h"
#include "net/http/main_server_request.h"
#include "net/socket/social_records.h"

namespace lobby {

/// The entry "Friendly" of the list of match types.
struct GetFriendlyMatchTypesResponseData {
    int matchTypeID = 0, normalMatchEntryCost = 0, sharedRatio = 0;
    int winCupAmount = 25, loseCupAmount = 0, winCoinAmount = 0, loseCoinAmount = 0;
    std::string matchMakingQuery;
};
GetFriendlyMatchTypesResponseData ReadFriendlyMatchType(const engine::Json& types);

/// A lobby of friends or of a group, and with "servers" the permission to be in it. The lobby is the response itself or
/// its member "lobby"; its owner is an id or a card.
///
/// Holds credentials: never log it.
struct LobbyResponseData {
    int lobbyID = 0, matchType = 0, group = 0;
    std::string link, lobbyName, uuid, createdAt;
    bool isActive = false, isShared = false;
    net::ChatUser owner;
    CanJoinResponseData permission;
    std::vector<std::string> serverKeys, serverTexts;  // of each server: its key, and its whole entry

    FIELDS()
    void AfterRead(const engine::Json& from);
};

using CanCreateFriendlyLobbyResponseData = LobbyResponseData;
using AlreadyHasLobbyResponseData = LobbyResponseData;
using CreateFriendlyLobbyResponseData = LobbyResponseData;
using CanJoinFriendlyLobbyResponseData = LobbyResponseData;
using CreateGroupLobbyResponse = LobbyResponseData;
using GroupCanJoinLobbyResponse = LobbyResponseData;
using GroupLobbyCanJoinResponse = LobbyResponseData;
using AddFriendToGroupLobbyDto = LobbyResponseData;  // the ticket to a group's lobby

struct StartMatchResponseData {
    std::string matchID;
    FIELDS((matchID, "uuid"))
};

struct CreateLobbyDto {
    std::vector<std::string> servers;
    bool isShared = false;
    std::string link, uuid, name;
    int ownerId = 0;
    engine::Json Body() const;
};

struct GetFriendlyMatchTypesRequest : net::Request<engine::Json> {
    GetFriendlyMatchTypesRequest() : Request(GET, "/api/match/type/") { SetHandleError(false); }
};

/// Status 208 and the lobby, when the player owns one already.
struct CanCreateFriendlyLobbyRequest : net::Request<CanCreateFriendlyLobbyResponseData> {
    explicit CanCreateFriendlyLobbyRequest(bool shared)
        : Request(POST, Path("/api/match/type/{}/can_create_friendly/", hosted::relay::kFriendlyMatchType),
                  {{"shared", shared}}) {}
};

struct CreateFriendlyLobbyRequest : net::Request<CreateFriendlyLobbyResponseData> {
    explicit CreateFriendlyLobbyRequest(const CreateLobbyDto& lobby) : Request(POST, "/api/lobby/", lobby.Body()) {}
};

struct CanJoinFriendlyLobbyRequest : net::Request<CanJoinFriendlyLobbyResponseData> {
    explicit CanJoinFriendlyLobbyRequest(int lobbyID) : Request(POST, Path("/api/lobby/{}/can_join/", lobbyID)) {}
};

struct DeleteFriendlyLobbyRequest : net::Request<> {
    explicit DeleteFriendlyLobbyRequest(int lobbyID) : Request(DELETE, Path("/api/lobby/{}/", lobbyID)) {}
};

struct CreateFriendlyMatchRequest : net::Request<StartMatchResponseData> {
    CreateFriendlyMatchRequest(int lobbyID, const std::vector<std::string>& players)
        : Request(POST, "/api/match/friendly/", {{"lobby", lobbyID}, {"players", engine::ToJson(players)}}) {}
};

// Invitations

struct ListedInvitation {
    int id = 0, lobby = 0, owner = 0;
    std::string inviterName, inviterAvatar;
    bool isShared = false;
    FIELDS(kLenient, id, (lobby, "lobby.id"), (owner, "lobby.owner"), (isShared, "lobby.shared"),
           (inviterName, "inviter.profile_name"), (inviterAvatar, "inviter.avatar.current"))
};

struct FriendDataDeserializer {
    int id = 0, status = 0, xp = 0, cupCount = 0;
    int cityWins = 0, cityLoses = 0, vavuzWins = 0, vavuzLoses = 0;
    std::string zolvaneId, avatarId, profileName, createdTime;
    FIELDS(kSnakeCase, kLenient, id, status, xp, (cupCount, "cup"), cityWins, cityLoses, vavuzWins, vavuzLoses,
           zolvaneId, (avatarId, "avatar.current"), profileName, createdTime)
};

/// The created invitation, with what the server tells of its lobby.
struct InviteFriendToLobbyResponse {
    int ID = 0, Visibility = 0, MatchType = 0, Owner = 0;
    std::string IsActive, UpdatedTime, CreatedTime, Uuid, Name, Link, CreatedAt;
    engine::Json Servers = engine::Json::Array();
    bool Shared = false;
    FIELDS(kSnakeCase, kLenient, (ID, "id"), Visibility, MatchType, Owner, IsActive, UpdatedTime, CreatedTime, Uuid,
           Name, Link, CreatedAt, Servers, Shared)
};

struct AcceptInvitationResponse {
    int lobbyID = 0, invitee = 0;
    FIELDS(kLenient, (lobbyID, "lobby"), invitee)
};

struct InviteFriendToLobbyRequest : net::Request<InviteFriendToLobbyResponse> {
    InviteFriendToLobbyRequest(int lobby, int invitee)
        : Request(POST, "/api/lobby/invitation/", {{"lobby", lobby}, {"invitee", invitee}}) {}
};

struct GetAllInvitationsRequest : net::Request<std::vector<ListedInvitation>> {
    GetAllInvitationsRequest() : Request(GET, "/api/lobby/invitation/") {}
};

struct AcceptInvitationRequest : net::Request<AcceptInvitationResponse> {
    explicit AcceptInvitationRequest(int id) : Request(POST, Path("/api/lobby/invitation/{}/accept/", id)) {}
};

struct DeclineInvitationRequest : net::Request<> {
    explicit DeclineInvitationRequest(int id) : Request(POST, Path("/api/lobby/invitation/{}/decline/", id)) {}
};

struct GetFriendRequestListRequest : net::Request<std::vector<FriendDataDeserializer>> {
    GetFriendRequestListRequest() : Request(GET, "/api/social/friendship/") {}
};

// Groups

struct GroupLobbyResponse {
    int Count = 0;
    std::vector<LobbyResponseData> Lobbies;
    FIELDS((Count, "count"), (Lobbies, "results"))
};

using GetGroupActiveMatchesResponse = GroupLobbyResponse;
using CreateGroupLobbyDto = CreateLobbyDto;

struct CreateGroupLobbyRequest : net::Request<CreateGroupLobbyResponse> {
    CreateGroupLobbyRequest(const CreateGroupLobbyDto& lobby, int groupId)
        : Request(POST, "/api/group_lobby/", lobby.Body()) {
        Body().Set("group", groupId);
    }
};

struct CreateGroupMatchRequest : net::Request<StartMatchResponseData> {
    CreateGroupMatchRequest(int lobbyId, const std::vector<std::string>& players)
        : Request(POST, "/api/match/group/", {{"lobby", lobbyId}, {"players", engine::ToJson(players)}}) {}
};

struct DeleteGroupLobbyRequest : net::Request<> {
    explicit DeleteGroupLobbyRequest(int lobbyId) : Request(DELETE, Path("/api/group_lobby/{}/", lobbyId)) {}
};

struct GetGroupLobbiesRequest : net::Request<GroupLobbyResponse> {
    explicit GetGroupLobbiesRequest(int groupId) : Request(GET, Path("/api/group_lobby/?group={}", groupId)) {}
};

struct GetGroupActiveMatchesRequest : net::Request<GetGroupActiveMatchesResponse> {
    explicit GetGroupActiveMatchesRequest(int groupId)
        : Request(GET, Path("/api/match/group/active_match?group={}", groupId)) {}
};

struct GroupCanJoinLobbyRequest : net::Request<GroupCanJoinLobbyResponse> {
    explicit GroupCanJoinLobbyRequest(int lobbyId) : Request(GET, Path("/api/group_lobby/{}/can_join/", lobbyId)) {}
};

/// The same check, for servers that take it as a POST.
struct GroupLobbyCanJoinRequest : net::Request<GroupLobbyCanJoinResponse> {
    explicit GroupLobbyCanJoinRequest(int lobbyId) : Request(POST, Path("/api/group_lobby/{}/can_join/", lobbyId)) {}
};

struct RetrieveGroupLobbyRequest : net::Request<> {
    explicit RetrieveGroupLobbyRequest(int lobbyId) : Request(GET, Path("/api/group_lobby/{}", lobbyId)) {}
};

/// An id that is stored as text; 0 when there is none.
int StoredId(const std::string& text);

}  // namespace lobby
