// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/task.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/session.h"
#include "match/transport/packet/packet.h"

// The contract's other half: what a game server needs of its surroundings.
namespace match::Ports {

// Common root of the interfaces below. The virtual destructor lets an owner delete an
// implementation through a pointer to any of them.
struct Port {
    virtual ~Port() = default;
};
using AnyResponse = std::shared_ptr<const Response>;

// ---- Settings and time

struct Configurator : Port {
    virtual int TestModeLastMoveCardWaitTime() const = 0;
    virtual bool IsTestMode() const = 0;
    virtual int GetSufficientPlayerCount() const = 0;
    virtual int GetStartGameWaitTime() const = 0;
    virtual std::string GetRequestFailedMessage() const = 0;
    virtual int GetDaySpeakingTimeInSec() const = 0;
    virtual int GetSpecialChallengeSpeakingTimeInSec() const = 0;
    virtual int GetSpectatorCountBroadcastIntervalInSec() const = 0;
    virtual int GetChaosSpeakingTimeInSec() const = 0;
    virtual int GetChaosHandshakingTimeInSec() const = 0;
    virtual int GetStartingPlayerOffset() const = 0;
    virtual int GetMaxChallengeLimit() const = 0;
    virtual int GetRoleDistributionWaitTimeInSec() const = 0;
    virtual int GetDayAnnouncementWaitTimeInSec() const = 0;
    virtual int GetIntroNightAnnouncementWaitTimeInSeconds() const = 0;
    virtual int GetIntroNightStateWaitTime() const = 0;
    virtual int GetDefenseVotingAnnouncementWaitTimeInSec() const = 0;
    virtual int GetDefenseVoteTimeInSec() const = 0;
    virtual int GetDefendantSpeakingTimeInSec() const = 0;
    // In minutes, unlike its neighbours: a threshold of 5 is 300 for a timer that takes seconds.
    virtual int GetInactivityThresholdMinutes() const = 0;
    virtual int GetInquiryResultWaitTimeInSeconds() const = 0;
    virtual int GetMinimumPlayerCount() const = 0;
    // Unsigned, so a difference must not go below zero: with a 32-bit unsigned, 5 - 8 gives
    // 4294967293, a wait of over a century. Convert to a signed type or to double before
    // subtracting.
    virtual unsigned GetNightPartThreeTimeInSec() const = 0;
    virtual unsigned GetNightPartOneTimeInSec() const = 0;
    virtual int GetNormalEliminationVotingTimeInSeconds() const = 0;
    virtual int GetMidDayEliminationVotingTimeInSeconds() const = 0;
    virtual int GetMidDayEliminationVoteResultAnnouncementTimeInSeconds() const = 0;
    virtual int GetNightTimeInSeconds() const = 0;
    virtual int GetEliminationResultTimeInSeconds() const = 0;
    virtual int GetBombDefusalTimeInSeconds() const = 0;
    virtual int GetGuardianDefusalTimeInSeconds() const = 0;
    virtual int GetDefuseAttemptTimeInSeconds() const = 0;
    virtual int GetMessageAnnouncerTimeInSeconds() const = 0;
    virtual int GetDeadAnnouncerTimeInSeconds() const = 0;
    virtual int GetReactionCooldownTimeInSec() const = 0;
    virtual unsigned GetNightActionResultWaitTimeInSec() const = 0;
    // A time for one character, to be multiplied by the length of the text: 0.25 with 40
    // characters makes 10 seconds.
    virtual float GetZodiacLetterWaitTimePerCharacterInSec() const = 0;
    virtual unsigned GetDayToNightTransitionTimeInSec() const = 0;
    virtual unsigned GetNightPartOneToTwoTransitionTimeInSec() const = 0;
    virtual unsigned GetNightPartTwoToThreeTransitionTimeInSec() const = 0;
    virtual unsigned GetNightToDayTransitionTimeInSec() const = 0;
    // In milliseconds. For WaitForSeconds divide by 1000.0, so that 1500 becomes 1.5; dividing by
    // the integer 1000 would cut it to 1.
    virtual int GetPostGameDelayInMilliseconds() const = 0;
    virtual int GetNightActionsResultAnnouncementTimeInSeconds() const = 0;
    virtual int GetBlindDayToIntroNightTransitionDurationInSec() const = 0;
    virtual int GetIntroNightToDayTransitionDurationInSec() const = 0;
    virtual int GetRandomExitWaitTimeInSec() const = 0;
    virtual int GetHandshakingResultWaitTimeInSec() const = 0;
    virtual float GetWaitTimeBetweenEachStepInSec() const = 0;
    virtual float GetMayorDecisionMakingWaitTimeInSeconds() const = 0;
    virtual float GetMayorDecisionAnnouncementWaitTimeInSeconds() const = 0;
    virtual std::vector<LastMoveCardType> GetLastMoveCards() const = 0;
    virtual float GetLastMoveCardSelectionWaitTimeInSec() const = 0;
    virtual float GetLastMoveCardShowWaitTimeInSec() const = 0;
    virtual float GetGreenPathPlayerSelectionWaitTime() const = 0;
    virtual float GetGreenPathPlayerSelectionAnnounceWaitTime() const = 0;
    virtual float GetRedCarpetPlayerSelectionWaitTime() const = 0;
    virtual float GetRedCarpetPlayerSelectionAnnounceWaitTime() const = 0;
    virtual float GetVertigoPlayerSelectionWaitTime() const = 0;
    virtual float GetVertigoPlayerSelectionAnnounceWaitTime() const = 0;
    virtual float GetBeautifulMindAnnouncementWaitTimeInSec() const = 0;
    virtual float GetBeautifulMindResultWaitTimeInSec() const = 0;
    virtual float GetTimeoutOffsetTimeInSeconds() const = 0;
    virtual int GetGameMasterEliminationWaitTimeInSeconds() const = 0;
};

// A timer that has been started: Task is what to await, and Id is what CancelTimer takes. Keep the
// Id if the wait may have to end early.
struct ScheduleDto {
    Guid Id;
    engine::Task<> Task;
};

struct TimeSchedulerService : Port {
    virtual ScheduleDto WaitForSeconds(double seconds) = 0;
    // The action runs after this call has returned, so whatever it captures by reference or
    // pointer must still be alive then, or the timer must be cancelled before that object goes.
    virtual ScheduleDto InvokeAfterSec(double seconds, std::function<void()> action) = 0;
    // Returns nothing, so the caller doesn't learn from it whether the timer was still pending or
    // had already run out.
    virtual void CancelTimer(const Guid& id) = 0;
};

// The current time comes through an interface, so that code which depends on it can be run against
// a clock of the caller's choosing.
struct TimeProvider : Port {
    virtual DateTime Now() const = 0;
};

// ---- The history that a rejoin replays

struct CommandToInitializationGame {
    Guid gameId;
    std::vector<int> playerIds;
};
// The caller supplies sentTime; the recorder is not asked to take the time itself. The response is
// shared and const, so the history can keep the very object that was sent, and nobody may alter it
// afterwards through this pointer.
struct CommandToRecordPublicResponse {
    Guid gameId;
    AnyResponse response;
    DateTime sentTime;
};
struct CommandToRecordPrivateResponse {
    Guid gameId;
    int playerId = 0;
    AnyResponse response;
    DateTime sentTime;
};
struct QueryForLatestPlayerResponses {
    Guid gameId;
    int playerId = 0;
};
struct QueryForGameLatestPublicResponses {
    Guid gameId;
};

// Keeps public responses per game and private ones per game and player, hence the two pairs of
// record and query. The queries give back responses without their sentTime, so a caller can rely
// only on the order within each vector. Their result type is that of RejoinGameData::GameHistory.
struct HistoryRecorder : Port {
    virtual void InitializeGame(const CommandToInitializationGame&) = 0;
    virtual void RecordPublicResponse(const CommandToRecordPublicResponse&) = 0;
    virtual void RecordPrivateResponse(const CommandToRecordPrivateResponse&) = 0;
    virtual std::vector<AnyResponse> GetLatestPlayerResponses(const QueryForLatestPlayerResponses&) = 0;
    virtual std::vector<AnyResponse> GetGameLatestPublicResponses(const QueryForGameLatestPublicResponses&) = 0;
    virtual void DeleteGameHistory(const Guid& matchId) = 0;
};

// ---- Start and finish, as the main server hears of them

struct QueryForPlayerProfile {
    Guid matchId;
    int playerId = 0;
};
struct QueryForPlayerProfilesInGame {
    Guid matchId;
    std::vector<int> playerIds;
};

struct ProfileProvider : Port {
    virtual Profile GetProfile(const QueryForPlayerProfile&) = 0;
    virtual std::vector<Profile> GetProfiles(const QueryForPlayerProfilesInGame&) = 0;
};

// playerIds and voiceChatIds are separate vectors, and nothing in the struct ties their lengths
// together; whoever fills or reads them has to see to that.
struct StartGameRequest {
    std::string matchTypeName;
    Guid guidMatch;
    std::vector<int> playerIds;
    std::vector<std::string> voiceChatIds;
};
// Converts silently to const StartGameRequest&. Handed to the normal gateway it still compiles,
// but the game master's three fields are out of sight there.
struct GameMasterModeStartGameRequest : StartGameRequest {
    int gameMasterId = 0;
    Guid gameMasterGuid;
    std::string gameMasterVoiceChatId;
};

// Each T makes an interface of its own, unrelated to the others, so one class can implement
// several and the argument's type picks the Request. As it returns nothing, a failure has to be
// thrown.
template <class T> struct StartGameGateway : Port {
    virtual void Request(const T&) = 0;
};
using NormalModeStartGameGateway = StartGameGateway<StartGameRequest>;
using GameMasterModeStartGameGateway = StartGameGateway<GameMasterModeStartGameRequest>;

struct FinishGameRequest {
    Guid MatchId;
    match::WinnerSide WinnerSide{};
    std::vector<PlayerRoleDto> PlayerRoles;
};
// Adds no fields, but being a type of its own it selects
// FinishGameGateway<NormalFinishGameRequest>, apart from the game master's variant.
struct NormalFinishGameRequest : FinishGameRequest {};
struct GameMasterFinishGameRequest : FinishGameRequest {
    // The score is a plain int here. GameMasterScoreType is a scoped enum and needs a cast to get
    // in: Satisfied becomes 2, Disqualified -2.
    int GameMasterId = 0, GameMasterScore = 0;
};
struct FinishGameResult {
    // Look players up with find or at: operator[] would add default rewards for a key that is
    // missing.
    std::map<int, MatchRewards> rewards;
};

template <class T> struct FinishGameGateway : Port {
    virtual FinishGameResult Request(const T&) = 0;
};

// ---- Chat, voice and spectators

struct JoinOrCreateChannelRequest {
    std::string ChannelId;
    int PlayerId = 0;
};

// Channels are addressed by their string id, without a match. JoinOrCreate takes a PlayerId but
// SendMessage a seat; both are int, so the compiler won't notice if one is passed for the other.
struct ChatService : Port {
    virtual void JoinOrCreate(const JoinOrCreateChannelRequest&) = 0;
    virtual void DeleteChannel(const std::string& channelId) = 0;
    virtual Chat::ChatHistory GetHistory(const std::string& channelId, int limit) = 0;
    virtual void SendMessage(const std::string& channelId, int seat, const Chat::ChatMessage&) = 0;
};

struct CommandToInitializeVoiceRoom {
    Guid matchGuid;
    std::map<int, std::string> playersVoiceChatIds;
};
using CommandToAddOrUpdateVoiceChat = PlayerVoiceChatDto;

struct GameVoiceChatRoomRepository : Port {
    virtual void Initialize(const CommandToInitializeVoiceRoom&) = 0;
    virtual void AddOrUpdateVoiceChat(const CommandToAddOrUpdateVoiceChat&) = 0;
    virtual std::vector<PlayerVoiceChatDto> QueryForMatchPlayersVoice(const Guid& matchId) = 0;
    virtual void DeleteRoom(const Guid& matchId) = 0;
};

struct SpectatorConnectionInfo {
    Guid matchId;
    int spectatorId = 0;
    Guid clientId;
};

// Ties a client's Guid to the int id under which it watches a match. Client messages name the
// Guid, whereas Disconnect and SpectatorMetaGateway want the int; GetBoundId leads from one to the
// other. A client can be watching several matches, so GetSpectatingMatches returns a list.
struct SpectatorConnectionRepository : Port {
    virtual void Connect(const SpectatorConnectionInfo&) = 0;
    virtual void Disconnect(const Guid& matchId, int spectatorId) = 0;
    // Empty means that no id is bound. Test the optional itself and not the number, since 0 is a
    // value like any other.
    virtual std::optional<int> GetBoundId(const Guid& matchId, const Guid& clientId) = 0;
    virtual bool IsMatchParticipant(const Guid& matchId, const Guid& clientId) = 0;
    virtual std::vector<Guid> GetSpectatingMatches(const Guid& clientId) = 0;
};

struct SpectatorMetaResult {
    bool Success = false;
    int StatusCode = 0;
    std::string Code, Detail;
    // The braces fill the members in the order of their declaration and leave Code and Detail
    // empty. Swapping those two strings in the struct would still compile, but Fail would then put
    // each text in the other's place.
    static SpectatorMetaResult Ok(int statusCode) { return {true, statusCode}; }
    static SpectatorMetaResult Fail(int statusCode, std::string code, std::string detail) {
        return {false, statusCode, std::move(code), std::move(detail)};
    }
};

struct SpectatorMetaGateway : Port {
    virtual SpectatorMetaResult JoinAsSpectator(const Guid& matchId, int spectatorId) = 0;
    virtual SpectatorMetaResult LeaveAsSpectator(const Guid& matchId, int spectatorId) = 0;
};

struct TagMatchAsSpecialResult {
    bool Success = false;
    int StatusCode = 0;
    std::string Detail;
    // Success is fixed at status 200 with the detail "ok"; unlike SpectatorMetaResult, the caller
    // can't choose another status.
    static TagMatchAsSpecialResult Ok() { return {true, 200, "ok"}; }
    static TagMatchAsSpecialResult Fail(int statusCode, std::string detail) {
        return {false, statusCode, std::move(detail)};
    }
};

struct TagMatchAsSpecialGateway : Port {
    virtual TagMatchAsSpecialResult TagAsSpecial(const Guid& matchId, int seat) = 0;
};

// ---- What players pay for

struct EmoteRequest {
    Guid matchId;
    int playerId = 0;
    std::string emoteId, emoteName;
};
struct StickerGatewayData {
    Guid matchId;
    int playerId = 0;
    std::string stickerId;
};
struct PlaceBidRequest {
    Guid matchId;
    int playerId = 0, previousBidder = 0, dayNumber = 0;
};
// Has no flag for success, so a normal return has to mean that the bid was taken; a refusal needs
// an exception, such as InsufficientBidCreditException.
struct PlaceBidResult {
    std::vector<Inventory::Currency> nextBidPurchaseOptions, currentOwnerUpdatedInventory,
        previousOwnerUpdatedInventory;
};
struct AuctionStartingPriceRequest {
    Guid matchId;
    int dayNumber = 0;
};
struct StartingPriceResult {
    std::vector<Inventory::Currency> startingPriceOptions;
};

struct InventoryValidatorGateway : Port {
    virtual bool CanUseEmote(const EmoteRequest&) = 0;
    virtual bool CanUseSticker(const StickerGatewayData&) = 0;
    virtual PlaceBidResult PlaceBid(const PlaceBidRequest&) = 0;
    virtual StartingPriceResult GetAuctionStartingPrice(const AuctionStartingPriceRequest&) = 0;
};

// ---- Notifications

struct AbandonNotificationInfo {
    Guid matchGuid;
    int abandonedPlayer = 0;
};
struct CancelGameExecutionData {
    Guid MatchId;
    std::string CancelReason;
};
struct ExitFromGameExecuteeData {
    Guid MatchId;
    int ExitPlayerId = 0;
};
struct KillInGameNotificationInfo {
    Guid matchGuid;
    int killedPlayer = 0;
};
// Copying this copies the pointers of the history, not the responses, which stay shared with
// whoever else holds them.
struct RejoinGameData {
    Guid MatchId;
    std::vector<AnyResponse> GameHistory;
    int PlayerId = 0;
};

struct GameTerminator : Port {
    virtual void Execute(const Guid& matchId) = 0;
};

struct AbandonGameNotifier : Port {
    virtual void Abandon(const AbandonNotificationInfo&) = 0;
};

struct CancelGameExecutee : Port {
    virtual void Execute(const CancelGameExecutionData&) = 0;
};

struct ExitFromGameExecutee : Port {
    virtual void Execute(const ExitFromGameExecuteeData&) = 0;
};

struct KillInGameNotifier : Port {
    virtual void KillInGame(const KillInGameNotificationInfo&) = 0;
};

struct CheatNotifier : Port {
    virtual void ReportCheat(int seat, const std::string& reason) = 0;
};

// Addresses players by seat and names no match for it, so an implementation must know its match
// from elsewhere. MessageSender below works with client Guids; between the two, a seat has to be
// turned into a client.
struct ClientNotifier : Port {
    virtual void RequestFailed(const FailedResponseModel&) = 0;
    virtual void NotifyAllPlayers(AnyResponse response) = 0;
    virtual void NotifySinglePlayer(int seat, AnyResponse response) = 0;
    virtual void SendRejoinToPlayer(const RejoinGameData&) = 0;
    virtual void SendCancel(const CancelGameNotification&) = 0;
};

// ---- Rooms and their clients

struct LeaveFromRoomRequest {
    Guid matchId, leftClient;
};
struct LeaveNotification {
    Guid leftClient;
};
struct LinkRequest {
    Guid matchId;
    std::vector<Guid> clientIds;
};
struct UnlinkRequest {
    Guid matchId, clientId;
};
// The client comes first here, the match first in UnlinkRequest. Both are Guids, so a braced list
// in the wrong order compiles and asks about the wrong pair.
struct IsClientInMatchQuery {
    Guid clientId, matchId;
};
struct MatchMadeInputData {
    std::string matchType;
    Guid guidMatch;
    std::vector<Guid> guidClients;
    Guid godGuid;
};

// Links matches and clients in both directions; a client may be in several matches. Arguments are
// taken by value because a coroutine can go on after the caller's expression has ended, when a
// reference might dangle. Two awaited calls are not one step: a match that existed at the check
// may be gone by LinkAsync.
struct MatchAndClientRepository : Port {
    virtual engine::Task<std::vector<Guid>> GetClientsAsync(Guid matchId) = 0;
    virtual engine::Task<std::vector<Guid>> GetMatchesAsync(Guid clientId) = 0;
    virtual engine::Task<bool> DoesMatchExistAsync(Guid matchId) = 0;
    virtual engine::Task<bool> IsClientInAnyMatchAsync(Guid clientId) = 0;
    virtual engine::Task<bool> IsClientInMatchAsync(IsClientInMatchQuery) = 0;
    virtual engine::Task<> LinkAsync(LinkRequest) = 0;
    virtual engine::Task<> UnlinkAsync(UnlinkRequest) = 0;
    virtual engine::Task<> DeleteMatchAsync(Guid matchId) = 0;
};

struct MatchTypeDataRepository : Port {
    virtual engine::Task<> SaveMatchDataAsync(Guid matchGuid, MatchData) = 0;
    virtual engine::Task<MatchData> LoadMatchDataAsync(Guid matchGuid) = 0;
    virtual engine::Task<> DeleteMatchDataAsync(Guid matchGuid) = 0;
    // Moves the state on only from the expected one, and the bool tells whether it did. Two
    // callers may both expect WaitingForStart and aim for TryingToStartGame; if the comparison and
    // the change are one step, just one of them gets true. Loading and saving separately would let
    // both go ahead.
    virtual engine::Task<bool> TryTransitionStateAsync(Guid matchGuid, Shared::MatchState expected,
                                                       Shared::MatchState target) = 0;
};

struct TerminatedMatchesRepository : Port {
    // Returns a vector of its own, so a caller can loop over it and call Remove for its entries
    // without disturbing the loop.
    virtual std::vector<Guid> GetTerminatedMatches() const = 0;
    virtual void Add(Guid terminatedMatchId) = 0;
    virtual void Remove(Guid terminatedMatchId) = 0;
};

struct TerminatedMatchsGarbageCollector : Port {
    virtual void Collect() = 0;
};

struct MatchCancelNotifier : Port {
    virtual void CancelMatch(Guid guidMatch, const std::vector<Guid>& guidClients) = 0;
};

struct MessageSender : Port {
    virtual void SendDataToClient(Guid targetClient, const Message& data) = 0;
    virtual void SendDataToClients(const std::vector<Guid>& targetClients, const Message& data) = 0;
};

// ---- What takes the clients' messages

struct UseCase : Port {};
template <class T> struct StartGameUseCase : UseCase {
    virtual void Execute(const T& start) = 0;
};
struct GameMasterScoreUseCase : UseCase {
    virtual void CommitScore(const GameMasterScoreRequest&) = 0;
};

struct Authenticator : Port {
    virtual std::pair<std::string, int> GetAuthenticationId(const AuthInfo&) = 0;
};

struct GetRunningMatchesRequestController : Port {
    // Returns nothing: the answer, a RunningMatchesResponse, has to go out by another way, and the
    // query's clientId says to whom.
    virtual void GetRunningMatchesRequest(const QueryForRunningMatches&) = 0;
};

struct PostMatchMadeController : Port {
    virtual void OnMatchMade(const MatchMadeInputData&) = 0;
};

struct GameRoomController : Port {
    virtual void Join(const JoinToRoomRequest&) = 0;
    virtual void Left(const LeaveFromRoomRequest&) = 0;
    // This form names only the client, so its matches have to be looked up; the one above leaves a
    // given match. Write the type at the call: Left({id}) fits both and is ambiguous.
    virtual void Left(const LeaveNotification&) = 0;
    virtual void JoinSpectator(const JoinSpectatorToRoomRequest&) = 0;
    virtual void LeaveSpectator(const LeaveSpectatorFromRoomRequest&) = 0;
    virtual void MakeMatchVip(const MakeMatchVipRequest&) = 0;
};

struct GameRequestController : Port {
    // The message is untyped at this point. Body<T>() gives the request if it is a T and null
    // otherwise, so an implementation can try the types it handles.
    virtual void HandleRequest(const Message& request) = 0;  // any GeneralGameRequestModel
};

struct ChatRequestController : Port {
    virtual void Join(const JoinToChatRoomRequest&) = 0;
    virtual void SendMessageFromClient(const SendMessageRequest&) = 0;
};

// ---- Reusing envelopes. They hold their response by value, so an empty one holds a default response.

template <class T> void Flush(GeneralResponseModel<T>& envelope) { envelope.response = {}; }
// Overloaded on the envelope, with T deduced from it. T must be default-constructible and
// assignable.
template <class T> void Flush(RejoinResponseModel<T>& envelope) { envelope.response = {}; }
/// A message that is no T leaves the envelope empty.
template <class T> void Fill(RejoinResponseModel<T>& envelope, const Message& message) {
    // Null when the message holds something other than a T, so it must be tested before it is
    // read.
    const T* response = message.Body<T>();
    // Assigns in both cases, so that a reused envelope can't keep the response of an earlier
    // message. The response is copied, and the envelope doesn't depend on the message afterwards.
    envelope.response = response ? *response : T();
}

// ---- Failures

struct MatchNotFoundException : std::runtime_error {
    using runtime_error::runtime_error;
};
struct AuthenticationFailed : std::runtime_error {
    using runtime_error::runtime_error;
};
struct FailedToStartMatch : std::runtime_error {
    using runtime_error::runtime_error;
};
struct FailedToFinishMatch : std::runtime_error {
    using runtime_error::runtime_error;
};
struct FailedToAbandonGame : std::runtime_error {
    using runtime_error::runtime_error;
};
struct FailedToCancelMatch : std::runtime_error {
    using runtime_error::runtime_error;
};
struct FailedToExitFromGame : std::runtime_error {
    using runtime_error::runtime_error;
};
struct RejoinFailedException : std::runtime_error {
    using runtime_error::runtime_error;
};
// Derives from std::exception directly, so a handler for std::runtime_error, which catches the
// other failures here, lets this one pass. It carries no text of its own; what() says nothing
// about the bid.
struct InsufficientBidCreditException : std::exception {};

}  // namespace match::Ports
