/*
 * Defines the messages that carry a match from its start to its end, as plain records without
 * behaviour. The start gives the seats, their profiles and voice chats; later messages refer to
 * players by number. Those derived from PhaseResponse are tied to a stage of the match, while
 * those derived from Response report something without naming a stage. Each data member is
 * repeated in the field list of its struct, so a new one has to be added in both places.
 */
#pragma once
#include "match/transport/contract/requests.h"

namespace match {

// The frame of a match: its start, days and nights, speaking turns, who leaves, reactions between seats, its end.

namespace Providers {
struct Clan : Record {
    std::string Tag, Role;
    int Id = 0;
    FIELDS(Tag, Role, Id)
};
}  // namespace Providers

struct CurrencyData : Record {
    // These constants are not in FIELDS and so are no part of the data. Type stays an int, which
    // can also hold values other than these two.
    static constexpr int kWornItem = 4, kItemOnTable = 5;  // values of Type
    std::string Name, ImageUrl;
    std::map<std::string, std::string> Config;
    std::string MonetaryType;
    int Type = 0;
    std::string SecondaryTypeId, AssetKind;
    FIELDS(Name, ImageUrl, Config, MonetaryType, Type, SecondaryTypeId, AssetKind)
};
struct ItemData : Record {
    int Id = 0;
    CurrencyData Currency;
    FIELDS(Id, Currency)
};
struct InventoryItem : Record {
    int Id = 0;
    ItemData Item;
    // The values stay as Json because they need not be of one kind, whereas those in
    // CurrencyData::Config are text.
    std::map<std::string, engine::Json> Config;
    FIELDS(Id, Item, Config)
};
struct Profile : Record {
    int playerId = 0;
    std::string name, avatarId;
    int sId = 0;
    std::string serverUuid;
    Providers::Clan clan;
    // Whether an item is worn shows two records further down: Item.Currency.Type equals
    // CurrencyData::kWornItem.
    std::vector<InventoryItem> inventoryItems;
    std::string profileTheme;
    FIELDS(playerId, name, avatarId, sId, serverUuid, clan, inventoryItems, profileTheme)
};
struct PlayerVoiceChatDto : Record {
    Guid matchId;
    int playerId = 0;
    std::string voiceChatId;
    FIELDS(matchId, playerId, voiceChatId)
};

// Start and end.
struct StartGameSuccessResponseModel : Response {
    int playerLogicalId = 0;  // this client's seat
    // A seat is a number, not an index. Find its position here and use that in profiles: with the
    // seats 4 and 7, the profile of seat 7 is profiles[1].
    std::vector<int> allPlayerLogicalIds;
    std::vector<Profile> profiles;  // in the same order
    // Entries name their player, so match them by playerId and not by position.
    std::vector<PlayerVoiceChatDto> playersVoiceChats;
    bool reduvOdAvailable = false;  // others may watch
    DERIVED_FIELDS(Response, playerLogicalId, allPlayerLogicalIds, profiles, playersVoiceChats, reduvOdAvailable)
};
// Repeats the fields of StartGameSuccessResponseModel and adds the game master's seat. It does not
// derive from that struct, so a change to the shared fields has to be made in both.
struct GameMasterModeStartGameSuccessResponseModel : Response {
    int playerLogicalId = 0;
    std::vector<int> allPlayerLogicalIds;
    int gameMasterLogicalId = 0;
    std::vector<Profile> profiles;
    std::vector<PlayerVoiceChatDto> playersVoiceChats;
    bool reduvOdAvailable = false;
    DERIVED_FIELDS(Response, playerLogicalId, allPlayerLogicalIds, gameMasterLogicalId, profiles, playersVoiceChats,
                   reduvOdAvailable)
};
struct MatchRewards : Record {
    int coin = 0, cups = 0, gem = 0, xpLevel = 0, seasonPassToken = 0, coEfficient = 0, star = 0;
    FIELDS(coin, cups, gem, xpLevel, seasonPassToken, coEfficient, star)
};
struct FinishGameResponse : PhaseResponse<Phase::End> {
    std::vector<PlayerRoleDto> rolePlayers;  // everyone
    WinnerSide side{};
    MatchRewards playerRewards;
    DERIVED_FIELDS(Response, rolePlayers, side, playerRewards)
};
// Ends the match for those who only watch: the same phase, roles and side as in
// FinishGameResponse, but no rewards. Code that handles the end has to accept both types.
struct SpectatorFinishGameResponse : PhaseResponse<Phase::End> {
    std::vector<PlayerRoleDto> rolePlayers;
    WinnerSide side{};
    DERIVED_FIELDS(Response, rolePlayers, side)
};
struct GameEnded : Response {};
// Its base is Record and not Response for that reason. CancelReason is plain text, to be compared
// with the constants in cancel_reasons.h, and a value unknown there is still valid.
struct CancelGameNotification : Record {  // travels without an envelope
    Guid MatchId;
    std::string CancelReason;
    FIELDS(MatchId, CancelReason)
};
struct FailedResponseModel : Response {  // a request of this seat failed
    int playerId = 0;
    std::string message;
    DERIVED_FIELDS(Response, playerId, message)
};

// Days, nights and what lies between them.
struct RoleDistributionResponse : PhaseResponse<Phase::Dealing> {
    RoleType Role{};
    DERIVED_FIELDS(Response, Role)
};
struct BlindDayAnnouncementResponse : PhaseResponse<Phase::FirstDay> {};
struct IntroNightAnnouncementResponse : PhaseResponse<Phase::IntroNight> {};
// Tied to no Phase itself; the intro night is announced by the message above, and this one adds
// the roles that may be seen.
struct IntroNightVisiblePlayersResponse : Response {
    std::vector<PlayerRoleDto> visiblePlayers;
    DERIVED_FIELDS(Response, visiblePlayers)
};
struct DayAnnouncementResponse : PhaseResponse<Phase::Day> {
    int Day = 0, ChallengeRemainedCount = 0;
    DERIVED_FIELDS(Response, Day, ChallengeRemainedCount)
};
// Has a window of time, which DayAnnouncementResponse lacks, and calls its number NightNumber
// where that one has Day.
struct NightAnnouncementResponse : PhaseResponse<Phase::Night> {
    DateTime StartTime, EndTime;
    int NightNumber = 0;
    DERIVED_FIELDS(Response, StartTime, EndTime, NightNumber)
};
struct DayToNightTransitionResponse : PhaseResponse<Phase::Dusk> {};
struct NightToDayTransitionResponse : PhaseResponse<Phase::Dawn> {};
struct LastInquiryData : Record {
    std::vector<RoleType> RevealedRoles;
    int LastInquiryDayNumber = 0;
    FIELDS(RevealedRoles, LastInquiryDayNumber)
};
struct NightActionResultResponse : PhaseResponse<Phase::NightReport> {
    bool HasDieHardRequestedInquiry = false;
    // Compare with -1 outright, since a plain test for truth would take -1 for a player.
    int PsychiatristMutedPlayer = 0;  // nobody is -1
    // Qualified because the member has the name of its type, as with the turns and the ping below.
    match::LastInquiryData LastInquiryData;
    // The two causes are kept apart, so whoever needs all the players lost in the night has to
    // join both lists.
    std::vector<int> PlayersEliminatedByInactivity, PlayersEliminatedByNightActions;
    DERIVED_FIELDS(Response, HasDieHardRequestedInquiry, PsychiatristMutedPlayer, LastInquiryData,
                   PlayersEliminatedByInactivity, PlayersEliminatedByNightActions)
};
// The earlier dead and the new ones come in separate lists, so the new ones can be shown without
// comparing with the previous state.
struct NightEliminationResponse : PhaseResponse<Phase::NightFarewell> {
    std::vector<int> AlreadyDeadPlayers, NewEliminatedPlayers;
    DERIVED_FIELDS(Response, AlreadyDeadPlayers, NewEliminatedPlayers)
};
struct PlayerDeathResponse : Response {};  // to the victim alone

// Speaking turns.
struct BlindDayPlayerSpeakingResponse : PhaseResponse<Phase::Introduction> {
    match::PlayerTurnDto PlayerTurnDto;
    DERIVED_FIELDS(Response, PlayerTurnDto)
};
// Carries the same data as BlindDayPlayerSpeakingResponse; the two differ in type and Phase, so a
// field needed in both has to be added twice.
struct DayPlayerSpeakingResponse : PhaseResponse<Phase::Speech> {
    match::PlayerTurnDto PlayerTurnDto;
    DERIVED_FIELDS(Response, PlayerTurnDto)
};

// Players go and come back.
struct LeftGameResponseModel : Response {
    int InactivePlayerId = 0;
    DERIVED_FIELDS(Response, InactivePlayerId)
};
// Brings the list of players online and their voice chats, not just the one who came back, so a
// receiver can renew what it holds about the others too.
struct RejoinNotificationResponse : Response {
    int RejoinedPlayer = 0;
    std::vector<int> OnlinePlayers;
    std::vector<PlayerVoiceChatDto> PlayersVoiceChats;
    DERIVED_FIELDS(Response, RejoinedPlayer, OnlinePlayers, PlayersVoiceChats)
};

// Reactions between seats.
struct PlayerLikeResponse : Response {
    int PlayerId = 0;
    DERIVED_FIELDS(Response, PlayerId)
};
// Has the same field as a like, so only the type tells the two apart.
struct PlayerDislikeResponse : Response {
    int PlayerId = 0;
    DERIVED_FIELDS(Response, PlayerId)
};
struct PlayerStickerResponse : Response {
    int PlayerId = 0;
    std::string StickerId;
    DERIVED_FIELDS(Response, PlayerId, StickerId)
};
struct EmoteRecordData : Record {
    int ReceiverId = 0;
    std::string EmoteName;
    FIELDS(ReceiverId, EmoteName)
};
struct PlayerEmoteResponse : Response {
    // A list, although it has the name of its element type. Its entries have a ReceiverId and an
    // EmoteName of their own, beside the single pair further down in this message.
    std::vector<match::EmoteRecordData> EmoteRecordData;
    int PlayerId = 0;
    std::string EmoteId, EmoteName;
    int ReceiverId = 0;
    DERIVED_FIELDS(Response, EmoteRecordData, PlayerId, EmoteId, EmoteName, ReceiverId)
};
struct PlayerPingResponse : Response {
    int PlayerId = 0, ReceiverId = 0;
    match::PingType PingType{};
    DERIVED_FIELDS(Response, PlayerId, ReceiverId, PingType)
};

}  // namespace match
