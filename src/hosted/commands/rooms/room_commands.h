// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "hosted/commands/core/command.h"

// The commands as a rooms server sends them, which keeps the books itself: they carry what the seat needs and leave
// most of the model alone. Their keys are the members' names. No transport of this game delivers them yet.
namespace hosted {

/// One seat's night: whom it may choose, the role it acts as, and the seats of a second choice.
struct RoleInfo {
    int MyId = kNobody;
    bool CanAction = false;
    SeatIds CustomProperty1;
    RoleList CustomProperty2 = RoleList::Default;
    SeatIds CustomProperty3;
    FIELDS(MyId, CanAction, CustomProperty1, CustomProperty2, CustomProperty3)
};

struct PhotonPresence {
    int lobbyId = 0;
    std::string userId;
    FIELDS(lobbyId, userId)
};

struct RoomPlayersInfoCommandData : CommandData {
    std::vector<PhotonPresence> userModels;
    DERIVED_FIELDS(CommandData, userModels)
};

struct PlayerLeftData : CommandData {
    int playerID = kNobody;
    DERIVED_FIELDS(CommandData, playerID)
};

struct RejoinPlayerInfoData : CommandData {
    int actorNumber = 0;
    int playerId = kNobody;
    DERIVED_FIELDS(CommandData, actorNumber, playerId)
};

struct RejoinCommandData : CommandData {
    std::vector<UserSmallData> users;
    std::vector<PlayerData> playersData;
    std::string roomId;
    std::vector<PlayerModel> players;
    int playerId = kNobody;
    std::vector<RoleList> playerRoles;
    SeatIds whoCanSpeak;
    int vertigoPlayerId = kNobody;
    bool amIKilled = false;
    bool isNight = false;
    int dayCounter = 0;
    SeatIds spectatorsId;
    int greenPathPlayerId = kNobody;
    int redCarpetPlayerId = kNobody;
    int tempVavuzId = kNobody;
    int silencedId = kNobody;
    SeatIds inDefensePlayerIds;
    SeatIds offlinesId;
    SeatIds exposedRolePlayers;
    DERIVED_FIELDS(CommandData, users, playersData, roomId, players, playerId, playerRoles, whoCanSpeak,
                   vertigoPlayerId, amIKilled, isNight, dayCounter, spectatorsId, greenPathPlayerId, redCarpetPlayerId,
                   tempVavuzId, silencedId, inDefensePlayerIds, offlinesId, exposedRolePlayers)
};

struct SetupGameCommandData_Photon : CommandDataOf<OpCode::SetupGame, "SetupGame"> {
    std::vector<UserSmallData> users;
    std::vector<PlayerData> playersData;
    int firstPartyCardReceiver = 0;
    std::string roomId;
    std::vector<PlayerModel> players;
    DERIVED_FIELDS(CommandData, users, playersData, firstPartyCardReceiver, roomId, players)
};

struct StartGameCommandData_Photon : CommandDataOf<OpCode::StartGame, "StartGame"> {
    std::vector<RoleList> playerRoles;
    SeatIds whoCanSpeak;
    DERIVED_FIELDS(CommandData, playerRoles, whoCanSpeak)
};

struct ActivateVoiceCommandData_Photon : CommandDataOf<OpCode::ActivateVoice, "ActivateVoice"> {
    int currentSpeakerId = kNobody;
    SeatIds inQueuePlayerList;
    bool isDefence = false;
    bool isCurrentTurnChallenge = false;
    SeatIds whoCanGetChallenge;
    SeatIds whoCanEmote;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, currentSpeakerId, inQueuePlayerList, isDefence, isCurrentTurnChallenge,
                   whoCanGetChallenge, whoCanEmote, startTime)
};

struct AnnounceChallengeCommandData_Photon : CommandDataOf<OpCode::AnnounceChallenge, "AnnounceChallenge"> {
    IntPair ids;
    bool canGiveChallenge = false;
    DERIVED_FIELDS(CommandData, ids, canGiveChallenge)
};

struct SetChallengeSpeakerCommandData_Photon : CommandDataOf<OpCode::SetChallengeSpeaker, "SetChallengeSpeaker"> {
    IntPair ids;
    DERIVED_FIELDS(CommandData, ids)
};

struct AnnounceStartVoteCommandData_Photon : CommandDataOf<OpCode::AnnounceStartVote, "Announce Start Vote"> {
    SeatIds whoCanBeVoted;
    SeatIds inGamePlayerIds;
    DERIVED_FIELDS(CommandData, whoCanBeVoted, inGamePlayerIds)
};

struct WaitForInitialVoteCommandData_Photon : CommandDataOf<OpCode::WaitForInitialVote, " WaitForInitialVote"> {
    int toBeVoted = kNobody;
    SeatIds remianToBeVoted;
    DateTime startTime;
    SeatIds inGamePlayerIds;
    SeatIds inDefensePlayerIds;
    DERIVED_FIELDS(CommandData, toBeVoted, remianToBeVoted, startTime, inGamePlayerIds, inDefensePlayerIds)
};

struct AnnounceInitialVoteCommandData_Photon : CommandDataOf<OpCode::AnnounceInitialVote, "UpdateInitalVotes"> {
    IntTriple voteData;
    SeatIds inDefensePlayerIds;
    DERIVED_FIELDS(CommandData, voteData, inDefensePlayerIds)
};

struct AnnounceInitialVoteResultsCommandData_Photon
    : CommandDataOf<OpCode::AnnounceInitialVoteResults, "AnnounceInitialVoteResults"> {
    VoteTable playersAndVotes;
    SeatIds inDefensePlayerIds;
    DERIVED_FIELDS(CommandData, playersAndVotes, inDefensePlayerIds)
};

struct WaitForFinalVoteCommandData_Photon : CommandDataOf<OpCode::WaitForFinalVote, "WaitForFinalVote"> {
    SeatIds inGamePlayerIds;
    SeatIds inDefensePlayerIds;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, inGamePlayerIds, inDefensePlayerIds, startTime)
};

struct UpdateFinalVotesCommandData_Photon : CommandDataOf<OpCode::UpdateFinalVotes, "UpdateFinalVotes"> {
    int voterId = kNobody;
    DERIVED_FIELDS(CommandData, voterId)
};

struct WaitForMayorActionCommandData_Photon : CommandDataOf<OpCode::WaitForMayorAction, "WaitForMayorAction"> {
    bool canMayorAction = false;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, canMayorAction, startTime)
};

struct AnnounceMayorActionCommandData_Photon : CommandDataOf<OpCode::AnnounceMayorAction, "AnnounceMayorAction"> {
    VoteTable finalVotes;
    MayorAction mayorAction;
    DERIVED_FIELDS(CommandData, finalVotes, mayorAction)
};

struct AnnounceFinalVoteResultsCommandData_Photon
    : CommandDataOf<OpCode::AnnounceFinalVoteResults, " AnnounceFinalVoteResultsCommand"> {
    VoteTable finalVotes;
    SeatIds exitPlayers;
    bool canIShowTheResults = false;
    DERIVED_FIELDS(CommandData, finalVotes, exitPlayers, canIShowTheResults)
};

struct RandomPlayerExitCommandData_Photon : CommandDataOf<OpCode::RandomPlayerExit, "RandomPlayerExit_Photon"> {
    int exitId = kNobody;
    SeatIds equalVotes;
    DERIVED_FIELDS(CommandData, exitId, equalVotes)
};

struct WaitForLastMoveSelectCommandData_Photon : CommandDataOf<OpCode::WaitForLastMoveSelect, "WaitForLastMoveSelect"> {
    int exitPlayerId = kNobody;
    DateTime utc;
    std::vector<LastMove> lastMoves;
    DERIVED_FIELDS(CommandData, exitPlayerId, utc, lastMoves)
};

struct AnnounceLastMoveCommandData_Photon : CommandDataOf<OpCode::AnnounceLastMove, "AnnounceLastMove"> {
    Pair<int, LastMove> selectorLastMove;
    DERIVED_FIELDS(CommandData, selectorLastMove)
};

struct WaitForVertigoSelectCommandData_Photon : CommandDataOf<OpCode::WaitForVertigoSelect, "WaitForVertigoSelect"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, exitPlayerId, utcNow)
};

struct WaitForGreenPathSelectCommandData_Photon : CommandDataOf<OpCode::WaitForGreenPathSelect, "AnnounceGreenPath"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, exitPlayerId, utcNow)
};

struct WaitForRedCarpetSelectCommandData_Photon
    : CommandDataOf<OpCode::WaitForRedCarpetSelect, "WaitForRedCarpetSelect"> {
    int exitPlayerId = kNobody;
    DateTime spentTime;
    DERIVED_FIELDS(CommandData, exitPlayerId, spentTime)
};

struct WaitForBeautifulMindSelectCommandData_Photon
    : CommandDataOf<OpCode::WaitForBeautifulMindSelect, "waitForBeautifulMindSelect"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, exitPlayerId, utcNow)
};

struct SetVertigoOnPlayerCommandData_Photon : CommandDataOf<OpCode::SetVertigoOnPlayer, "SetVertigoOnPlayer"> {
    int vertigoPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, vertigoPlayerId, exitPlayerId)
};

struct AnnounceGreenPathCommandData_Photon : CommandDataOf<OpCode::AnnounceGreenPath, "AnnounceGreenPath"> {
    int greenPathPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, greenPathPlayerId, exitPlayerId)
};

struct AnnounceRedCarpetCommandData_Photon : CommandDataOf<OpCode::AnnounceRedCarpet, "AnnounceRedCarpet"> {
    int redCarpetPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, redCarpetPlayerId, exitPlayerId)
};

struct AnnounceBeautifulMindCommandData_Photon : CommandDataOf<OpCode::AnnounceBeautifulMind, "AnnounceBeautifulMind"> {
    Pair<int, RoleList> beautifulMindData;
    bool success = false;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, beautifulMindData, success, exitPlayerId)
};

struct SetFinalShotCommandData_Photon : CommandDataOf<OpCode::SetFinalShot, "SetFinalShot"> {
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, exitPlayerId)
};

struct HandleNightCommandData_Photon : CommandDataOf<OpCode::HandleNight, "HandleNightCommand_Photon"> {
    SeatIds inGamePlayerIds;
    bool resetSpecialData = false;
    int exitedPlayer = kNobody;
    std::vector<RoleList> shuffeledCardIds;
    DERIVED_FIELDS(CommandData, inGamePlayerIds, resetSpecialData, exitedPlayer, shuffeledCardIds)
};

struct WaitForNightActionsCommandData_Photon
    : CommandDataOf<OpCode::WaitForNightActions, "WaitForNightActionsCommand_Photon"> {
    SeatIds inGamePlayerIds;
    DateTime utcNow;
    std::vector<RoleInfo> customClass;
    DERIVED_FIELDS(CommandData, inGamePlayerIds, utcNow, customClass)
};

struct UpdateNightActionSelectionCommandData_Photon
    : CommandDataOf<OpCode::UpdateNightActionSelection, "UpdateNightActionSelectionCommand_Photon"> {
    RoleActionsData roleActionsData;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, roleActionsData, startTime)
};

struct EndOfTheNightCommandData_Photon : CommandDataOf<OpCode::EndOfTheNight, "EndOfTheNight"> {
    NightResultsData nightResults;
    DayAnnouncementData dayAnnouncementData;
    bool shouldShowDetectiveInquiry = false;
    DERIVED_FIELDS(CommandData, nightResults, dayAnnouncementData, shouldShowDetectiveInquiry)
};

struct DayAnnouncementCommandData_Photon : CommandDataOf<OpCode::DayAnnouncement, "DayAnnouncement"> {
    DayAnnouncementData dayAnnouncementData;
    SeatIds deadOfflines;
    DERIVED_FIELDS(CommandData, dayAnnouncementData, deadOfflines)
};

struct ActivateSimVoiceCommandData_Photon : CommandDataOf<OpCode::ActivateSimVoice, "ActivateSimVoice"> {
    SeatIds remainingSpeakers;
    DateTime utcNow;
    int lastExitedId = kNobody;
    bool equalHandshake = false;
    DERIVED_FIELDS(CommandData, remainingSpeakers, utcNow, lastExitedId, equalHandshake)
};

struct WaitForHandshakeCommandData_Photon : CommandDataOf<OpCode::WaitForHandshake, "WaitForHandshake"> {
    int voterId = kNobody;
    int startedHandshakes = 0;
    DateTime utcNow;
    SeatIds remainPlayers;
    SeatIds inGames;
    std::map<int, int> playerVotes;
    DERIVED_FIELDS(CommandData, voterId, startedHandshakes, utcNow, remainPlayers, inGames, playerVotes)
};

struct AnnounceHandshakeSelectCommandData_Photon
    : CommandDataOf<OpCode::AnnounceHandshakeSelect, "AnnounceHandshakeSelect"> {
    IntPair selectorSelected;
    int startedHandshakes = 0;
    DERIVED_FIELDS(CommandData, selectorSelected, startedHandshakes)
};

struct AnnounceHandshakeResultCommandData_Photon
    : CommandDataOf<OpCode::AnnounceHandshakeResult, "AnnounceHandshakeResult"> {
    int alonePlayer = kNobody;
    bool isLoopResult = false;
    DERIVED_FIELDS(CommandData, alonePlayer, isLoopResult)
};

struct FinishGameCommandData_Photon : CommandDataOf<OpCode::FinishGame, "FinishGameCommand_Photon"> {
    int isVavuzWon = -1;
    MatchStatsData matchStatsData;
    DERIVED_FIELDS(CommandData, isVavuzWon, matchStatsData)
};

#define ROOM_COMMAND(Name)                            \
    using Name##_Photon = Command<Name##Data_Photon>; \
    template <> void Name##_Photon::Execute()

ROOM_COMMAND(SetupGameCommand);
ROOM_COMMAND(StartGameCommand);
ROOM_COMMAND(ActivateVoiceCommand);
ROOM_COMMAND(AnnounceChallengeCommand);
ROOM_COMMAND(SetChallengeSpeakerCommand);
ROOM_COMMAND(AnnounceStartVoteCommand);
ROOM_COMMAND(WaitForInitialVoteCommand);
ROOM_COMMAND(AnnounceInitialVoteCommand);
ROOM_COMMAND(AnnounceInitialVoteResultsCommand);
ROOM_COMMAND(WaitForFinalVoteCommand);
ROOM_COMMAND(UpdateFinalVotesCommand);
ROOM_COMMAND(WaitForMayorActionCommand);
ROOM_COMMAND(AnnounceMayorActionCommand);
ROOM_COMMAND(AnnounceFinalVoteResultsCommand);
ROOM_COMMAND(RandomPlayerExitCommand);
ROOM_COMMAND(WaitForLastMoveSelectCommand);
ROOM_COMMAND(AnnounceLastMoveCommand);
ROOM_COMMAND(WaitForVertigoSelectCommand);
ROOM_COMMAND(WaitForGreenPathSelectCommand);
ROOM_COMMAND(WaitForRedCarpetSelectCommand);
ROOM_COMMAND(WaitForBeautifulMindSelectCommand);
ROOM_COMMAND(SetVertigoOnPlayerCommand);
ROOM_COMMAND(AnnounceGreenPathCommand);
ROOM_COMMAND(AnnounceRedCarpetCommand);
ROOM_COMMAND(AnnounceBeautifulMindCommand);
ROOM_COMMAND(SetFinalShotCommand);
ROOM_COMMAND(HandleNightCommand);
ROOM_COMMAND(WaitForNightActionsCommand);
ROOM_COMMAND(UpdateNightActionSelectionCommand);
ROOM_COMMAND(EndOfTheNightCommand);
ROOM_COMMAND(DayAnnouncementCommand);
ROOM_COMMAND(ActivateSimVoiceCommand);
ROOM_COMMAND(WaitForHandshakeCommand);
ROOM_COMMAND(AnnounceHandshakeSelectCommand);
ROOM_COMMAND(AnnounceHandshakeResultCommand);
ROOM_COMMAND(FinishGameCommand);

#undef ROOM_COMMAND

}  // namespace hosted
