#pragma once
#include "foundation/util/fixed_text.h"
#include "hosted/wire/game_data.h"

// The data of each command. Its JSON text is what travels, enciphered.
namespace hosted {

// What another client may send, in bytes and in items.
constexpr std::size_t kMaxNameLength = 256;  // of any text but a line of chat
constexpr std::size_t kMaxChatLineLength = 4096;
constexpr std::size_t kMaxListLength = 256;
constexpr std::size_t kMaxSeatListLength = 32;
constexpr std::size_t kMaxCancelReasons = 10;
constexpr std::size_t kMaxCommandLength = 1 << 16;  // as JSON text

/// Whether the command's texts and lists are no longer than a match makes them.
bool HasFittingSize(const engine::Json& command, std::string_view key = "");

/// Tells whether the ids in a received text name seats of this match.
struct TableShape {
    int players = 0;
    bool hasGod = false;

    bool Player(int id) const { return id >= 0 && id < players; }
    bool PlayerOrNobody(int id) const { return id == kNobody || Player(id); }
    bool Seat(int id) const { return Player(id) || (hasGod && id == kGodSeat); }
    bool Players(const SeatIds& ids) const;
    bool Seats(const SeatIds& ids) const;
    bool Votes(const VoteTable& votes) const;
    bool Morning(const DayAnnouncementData& morning) const;
    bool CancelVote(const CancelMatchReportData& vote) const;
    bool FitsDeal(const std::vector<RoleList>& roles) const;
};
/// Whether the players fill the seats from 0 on, each once, with at most a game master beside them.
bool IsTable(const std::vector<PlayerData>& players);
bool IsTable(const GameData& snapshot);
inline bool IsDeck(const std::vector<LastMove>& cards) { return cards.size() <= std::size_t(LastMove::Default); }

struct CommandData {
    float commandTimer = 0;
    int commandNumber = 0;
    OpCode opCode = OpCode::SetupGame;
    int dayNumber = 0;
    FIELDS(commandTimer, commandNumber, opCode, dayNumber)

    /// A record that names seats hides this with its own test. A text that fails it is dropped.
    bool Fits(const TableShape&) const { return true; }
    /// Whether it is that earlier command of the same day once more. A record that may come with other data hides this.
    bool Repeats(const CommandData&) const { return true; }
};

template <OpCode code, foundation::FixedText name> struct CommandDataOf : CommandData {
    static constexpr OpCode kOpCode = code;
    static constexpr std::string_view kName = name;
};

struct SetupGameCommandData : CommandDataOf<OpCode::SetupGame, "SetupGame"> {
    std::vector<UserSmallData> users;
    std::vector<PlayerData> playersData;
    std::optional<std::vector<RoleList>> shuffeledCardIds;
    int firstPartyCardReceiver = 0;
    std::string roomId;
    std::string godId;
    Scenario scenario = Scenario::Classic;
    SpeakingTimes speakingTimes;
    DERIVED_FIELDS(CommandData, (users, "usd"), (playersData, "pd"), (shuffeledCardIds, "sci"),
                   (firstPartyCardReceiver, "fpcr"), (roomId, "ri"), (godId, "gi"), (scenario, "sc"),
                   (speakingTimes, "st"))
    bool Fits(const TableShape&) const { return IsTable(playersData) && speakingTimes.Fits(); }
};

struct StartGameCommandData : CommandDataOf<OpCode::StartGame, "StartGame"> {
    std::vector<RoleList> playerRoles;
    SeatIds whoCanSpeak;
    std::vector<LastMove> shuffledLastMoves;
    DERIVED_FIELDS(CommandData, (playerRoles, "pr"), (whoCanSpeak, "wcs"), (shuffledLastMoves, "slm"))
    bool Fits(const TableShape& table) const {
        return table.Players(whoCanSpeak) && table.FitsDeal(playerRoles) && IsDeck(shuffledLastMoves);
    }
};

struct SendGameDataCommandData : CommandDataOf<OpCode::SendGameData, "SendGameData"> {
    GameData gameData;
    std::string voiceChatRoomId;
    int rejoinedUserId = kNobody;
    DERIVED_FIELDS(CommandData, (gameData, "gd"), (voiceChatRoomId, "vcri"), (rejoinedUserId, "rui"))
    bool Fits(const TableShape&) const { return IsTable(gameData); }
};

struct ActivateVoiceCommandData : CommandDataOf<OpCode::ActivateVoice, "ActivateVoice"> {
    int currentSpeakerId = kNobody;
    SeatIds remianSpeakers;
    bool isDefence = false;
    DateTime utcNow;
    int onCompleteVoiceId = 0;
    bool isChallenge = false;
    int firstSpeakerId = kNobody;
    DERIVED_FIELDS(CommandData, (currentSpeakerId, "csd"), (remianSpeakers, "rs"), (isDefence, "d"), (utcNow, "dt"),
                   (onCompleteVoiceId, "cvd"), (isChallenge, "c"), (firstSpeakerId, "f"))
    bool Fits(const TableShape& table) const { return table.Seat(currentSpeakerId) && table.Seats(remianSpeakers); }
};

struct AnnounceChallengeCommandData : CommandDataOf<OpCode::AnnounceChallenge, "AnnounceChallenge"> {
    IntPair getterGiverIds;
    DERIVED_FIELDS(CommandData, getterGiverIds)
    bool Fits(const TableShape& table) const { return table.Players({getterGiverIds.Item1, getterGiverIds.Item2}); }
};

struct SetChallengeSpeakerCommandData : CommandDataOf<OpCode::SetChallengeSpeaker, "SetChallengeSpeaker"> {
    IntPair getterGiverIds;
    DERIVED_FIELDS(CommandData, getterGiverIds)
    bool Fits(const TableShape& table) const { return table.Players({getterGiverIds.Item1, getterGiverIds.Item2}); }
    bool Repeats(const SetChallengeSpeakerCommandData& earlier) const {
        return getterGiverIds == earlier.getterGiverIds;
    }
};

/// `ids` are the getter and the giver.
struct SendReactCommandData : CommandDataOf<OpCode::SendReact, "SendReactCommand"> {
    IntPair ids;
    std::string react;
    DERIVED_FIELDS(CommandData, (ids, "nd"), (react, "r"))
    bool Fits(const TableShape& table) const { return table.Seat(ids.Item2); }
};

struct AnnounceSendEmoteCommandData : CommandDataOf<OpCode::AnnounceSendEmote, "AnnounceSendEmote"> {
    SendEmoteMessageData emote;
    DERIVED_FIELDS(CommandData, (emote, "SendEmoteMessageData"))
    bool Fits(const TableShape& table) const { return table.Seats({emote.SenderId, emote.GetterId}); }
};

struct AnnounceStartVoteCommandData : CommandDataOf<OpCode::AnnounceStartVote, "Announce Start Vote"> {
    SeatIds whoCanBeVoted;
    DERIVED_FIELDS(CommandData, (whoCanBeVoted, "wcv"))
    bool Fits(const TableShape& table) const { return table.Players(whoCanBeVoted); }
};

struct WaitForInitialVoteCommandData : CommandDataOf<OpCode::WaitForInitialVote, " WaitForInitialVote"> {
    int toBeVoted = kNobody;
    SeatIds remianToBeVoted;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (toBeVoted, "bv"), (remianToBeVoted, "rbv"), (utcNow, "t"))
    bool Fits(const TableShape& table) const { return table.Player(toBeVoted) && table.Players(remianToBeVoted); }
    bool Repeats(const WaitForInitialVoteCommandData& earlier) const { return toBeVoted == earlier.toBeVoted; }
};

/// The triple is the vote (1 for yes), the voter and the candidate.
struct UpdateInitialVotesCommandData : CommandDataOf<OpCode::AnnounceInitialVote, "UpdateInitalVotes"> {
    IntTriple voteOfPlayerToPlayer;
    SeatIds inDefencePlayers;
    DERIVED_FIELDS(CommandData, voteOfPlayerToPlayer, (inDefencePlayers, "dp"))
    bool Fits(const TableShape& table) const {
        return table.Players({voteOfPlayerToPlayer.Item2, voteOfPlayerToPlayer.Item3});
    }
};

struct AnnounceInitialVoteResultsCommandData
    : CommandDataOf<OpCode::AnnounceInitialVoteResults, "AnnounceInitialVoteResults"> {
    VoteTable playersAndVotes;
    SeatIds inDefencePlayerIds;
    SeatIds canDefense;
    DERIVED_FIELDS(CommandData, (playersAndVotes, "pv"), (inDefencePlayerIds, "dp"), (canDefense, "cd"))
    bool Fits(const TableShape& table) const { return table.Players(inDefencePlayerIds) && table.Players(canDefense); }
};

struct WaitForFinalVoteCommandData : CommandDataOf<OpCode::WaitForFinalVote, "WaitForFinalVote"> {
    SeatIds inDefensePlayers;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (inDefensePlayers, "dp"), (utcNow, "u"))
    bool Fits(const TableShape& table) const { return table.Players(inDefensePlayers); }
};

/// The pair is the voter and the defendant.
struct UpdateFinalVotesCommandData : CommandDataOf<OpCode::UpdateFinalVotes, "UpdateFinalVotes"> {
    IntPair voteData;
    DERIVED_FIELDS(CommandData, voteData)
    bool Fits(const TableShape& table) const {
        return table.Player(voteData.Item1) && table.PlayerOrNobody(voteData.Item2);
    }
};

struct WaitForMayorActionCommandData : CommandDataOf<OpCode::WaitForMayorAction, "WaitForMayorAction"> {
    int mayorId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (mayorId, "sd"), (utcNow, "u"))
    bool Fits(const TableShape& table) const { return table.Player(mayorId); }
};

struct AnnounceMayorActionCommandData : CommandDataOf<OpCode::AnnounceMayorAction, "AnnounceMayorAction"> {
    VoteTable finalVotes;
    SeatIds inDefensePlayerIds;
    MayorAction mayorAction;
    DERIVED_FIELDS(CommandData, (finalVotes, "fr"), (inDefensePlayerIds, "pi"), (mayorAction, "s"))
    bool Fits(const TableShape& table) const {
        return table.Votes(finalVotes) && table.Players(inDefensePlayerIds) &&
               table.PlayerOrNobody(mayorAction.selectedId);
    }
};

/// `isAfterMayor`: the votes have been shown already, with the mayor's decision.
struct AnnounceFinalVoteResultsCommandData
    : CommandDataOf<OpCode::AnnounceFinalVoteResults, "AnnounceFinalVoteResults"> {
    VoteTable finalVotes;
    SeatIds exitPlayers;
    bool isAfterMayor = false;
    DERIVED_FIELDS(CommandData, (finalVotes, "fv"), (exitPlayers, "ep"), (isAfterMayor, "cid"))
    bool Fits(const TableShape& table) const { return table.Votes(finalVotes) && table.Players(exitPlayers); }
};

struct RandomPlayerExitCommandData : CommandDataOf<OpCode::RandomPlayerExit, "RandomPlayerExit"> {
    int exitId = kNobody;
    SeatIds equalVotes;
    DERIVED_FIELDS(CommandData, (exitId, "e"), (equalVotes, "r"))
    bool Fits(const TableShape& table) const { return table.Players(equalVotes) && Contains(equalVotes, exitId); }
};

struct WaitForLastMoveSelectCommandData : CommandDataOf<OpCode::WaitForLastMoveSelect, "WaitForLastMoveSelect"> {
    int exitPlayerId = kNobody;
    DateTime utc;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "xb"), (utc, "z"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct AnnounceLastMoveCommandData : CommandDataOf<OpCode::AnnounceLastMove, "AnnounceLastMove"> {
    Pair<int, LastMove> selectorLastMove;
    DERIVED_FIELDS(CommandData, (selectorLastMove, "sm"))
    bool Fits(const TableShape& table) const { return table.Player(selectorLastMove.Item1); }
};

struct WaitForVertigoSelectCommandData : CommandDataOf<OpCode::WaitForVertigoSelect, "WaitForVertigoSelect"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "px"), (utcNow, "v"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct WaitForGreenPathSelectCommandData : CommandDataOf<OpCode::WaitForGreenPathSelect, "WaitForGreenPathSelect"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "px"), (utcNow, "o"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct WaitForRedCarpetSelectCommandData : CommandDataOf<OpCode::WaitForRedCarpetSelect, "WaitForRedCarpetSelect"> {
    int exitPlayerId = kNobody;
    DateTime spentTime;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "pg"), (spentTime, "s"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct WaitForBeautifulMindSelectCommandData
    : CommandDataOf<OpCode::WaitForBeautifulMindSelect, "waitForBeautifulMindSelect"> {
    int exitPlayerId = kNobody;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "xc"), (utcNow, "nw"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct SetVertigoOnPlayerCommandData : CommandDataOf<OpCode::SetVertigoOnPlayer, "SetVertigoOnPlayer"> {
    int vertigoPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, (vertigoPlayerId, "v"), exitPlayerId)
    bool Fits(const TableShape& table) const {
        return table.PlayerOrNobody(vertigoPlayerId) && table.Player(exitPlayerId);
    }
};

struct AnnounceGreenPathCommandData : CommandDataOf<OpCode::AnnounceGreenPath, "AnnounceGreenPath"> {
    int greenPathPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, (greenPathPlayerId, "gp"), exitPlayerId)
    bool Fits(const TableShape& table) const {
        return table.PlayerOrNobody(greenPathPlayerId) && table.Player(exitPlayerId);
    }
};

struct AnnounceRedCarpetCommandData : CommandDataOf<OpCode::AnnounceRedCarpet, "AnnounceRedCarpet"> {
    int redCarpetPlayerId = kNobody;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, redCarpetPlayerId, exitPlayerId)
    bool Fits(const TableShape& table) const {
        return table.PlayerOrNobody(redCarpetPlayerId) && table.Player(exitPlayerId);
    }
};

struct AnnounceBeautifulMindCommandData : CommandDataOf<OpCode::AnnounceBeautifulMind, "AnnounceBeautifulMind"> {
    Pair<int, RoleList> beautifulMindData;
    bool success = false;
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, (beautifulMindData, "md"), (success, "x"), exitPlayerId)
    bool Fits(const TableShape& table) const {
        return (table.Player(beautifulMindData.Item1) || (beautifulMindData.Item1 == kNobody && !success)) &&
               table.Player(exitPlayerId);
    }
};

struct SetFinalShotCommandData : CommandDataOf<OpCode::SetFinalShot, "SetFinalShot"> {
    int exitPlayerId = kNobody;
    DERIVED_FIELDS(CommandData, (exitPlayerId, "xc"))
    bool Fits(const TableShape& table) const { return table.Player(exitPlayerId); }
};

struct HandleNightCommandData : CommandDataOf<OpCode::HandleNight, "HandleNightCommand"> {
    SeatIds inGamePlayerIds;
    int maxNightActionCount = 0;
    bool resetSpecialData = false;
    int exitedPlayer = kNobody;
    DERIVED_FIELDS(CommandData, (inGamePlayerIds, "g"), (maxNightActionCount, "xn"), (resetSpecialData, "rc"),
                   (exitedPlayer, "mc"))
    bool Fits(const TableShape& table) const {
        return table.Players(inGamePlayerIds) && table.PlayerOrNobody(exitedPlayer);
    }
};

struct WaitForNightActionsCommandData : CommandDataOf<OpCode::WaitForNightActions, "WaitForNightActions"> {
    SeatIds inGamePlayerIds;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (inGamePlayerIds, "ic"), (utcNow, "nm"))
    bool Fits(const TableShape& table) const { return table.Players(inGamePlayerIds); }
};

struct UpdateNightActionSelectionCommandData : CommandDataOf<OpCode::UpdateNightActionSelection, "UpdateNightActions"> {
    std::optional<RoleActionsData> roleActionsData;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, roleActionsData, (startTime, "t"))
    bool Fits(const TableShape& table) const {
        return !roleActionsData ||
               (table.Player(roleActionsData->selectorId) && table.PlayerOrNobody(roleActionsData->selectedId));
    }
    bool Repeats(const UpdateNightActionSelectionCommandData& earlier) const {
        return !roleActionsData && !earlier.roleActionsData;
    }
};

struct EndOfTheNightCommandData : CommandDataOf<OpCode::EndOfTheNight, "EndOfTheNight"> {
    NightResultsData nightResults;
    std::map<int, int> rolesData;
    DayAnnouncementData dayAnnouncementData;
    DERIVED_FIELDS(CommandData, (nightResults, "sr"), (rolesData, "nd"), (dayAnnouncementData, "fk"))
    bool Fits(const TableShape& table) const { return table.Morning(dayAnnouncementData); }
};

struct DayAnnouncementCommandData : CommandDataOf<OpCode::DayAnnouncement, "DayAnnouncement"> {
    DayAnnouncementData dayAnnouncementData;
    SeatIds deadOfflines;
    SeatIds remianSpeakers;
    DERIVED_FIELDS(CommandData, (dayAnnouncementData, "rs"), (deadOfflines, "kc"), (remianSpeakers, "z"))
    bool Fits(const TableShape& table) const {
        return table.Morning(dayAnnouncementData) && table.Players(deadOfflines);
    }
};

struct ActivateSimVoiceCommandData : CommandDataOf<OpCode::ActivateSimVoice, "ActivateSimVoice"> {
    SeatIds remianSpeakers;
    DateTime utcNow;
    bool equalHandshake = false;
    DERIVED_FIELDS(CommandData, (remianSpeakers, "r"), (utcNow, "s"), (equalHandshake, "e"))
    bool Fits(const TableShape& table) const { return table.Players(remianSpeakers); }
};

struct WaitForHandshakeCommandData : CommandDataOf<OpCode::WaitForHandshake, "WaitForHandshake"> {
    int voterId = kNobody;
    SeatIds remainPlayers;
    SeatIds inGames;
    std::map<int, int> playerVotes;
    int startedHandshakes = 0;
    DateTime utcNow;
    DERIVED_FIELDS(CommandData, (voterId, "vc"), (remainPlayers, "pr"), (inGames, "g"), (playerVotes, "r"),
                   (startedHandshakes, "hs"), (utcNow, "z"))
    bool Fits(const TableShape& table) const {
        return table.Player(voterId) && table.Seats(remainPlayers) && table.Seats(inGames);
    }
};

struct AnnounceHandshakeSelectCommandData : CommandDataOf<OpCode::AnnounceHandshakeSelect, "AnnounceHandshakeSelect"> {
    IntPair selectorSelected;
    int startedHandshakes = 0;
    DERIVED_FIELDS(CommandData, selectorSelected, startedHandshakes)
    bool Fits(const TableShape& table) const { return table.Players({selectorSelected.Item1, selectorSelected.Item2}); }
};

struct AnnounceHandshakeResultCommandData : CommandDataOf<OpCode::AnnounceHandshakeResult, "AnnounceHandshakeResult"> {
    int alonePlayer = kNobody;
    bool isLoopResult = false;
    DERIVED_FIELDS(CommandData, (alonePlayer, "a"), (isLoopResult, "l"))
    bool Fits(const TableShape& table) const { return table.Player(alonePlayer); }
};

struct ChangeGameStateCommandData : CommandDataOf<OpCode::ChangeGameState, "ChangeGameStateCommand"> {
    GameStates nextGameState{};
    DERIVED_FIELDS(CommandData, (nextGameState, "n"))
    bool Fits(const TableShape&) const {
        return nextGameState >= GameStates::StartGame && nextGameState <= GameStates::Finish;
    }
    bool Repeats(const ChangeGameStateCommandData& earlier) const {
        return dayNumber == earlier.dayNumber && nextGameState == earlier.nextGameState;
    }
};

struct FinishGameCommandData : CommandDataOf<OpCode::FinishGame, "FinishGame"> {
    int isVavuzWon = -1;
    MatchStatsData matchStatsData;
    DERIVED_FIELDS(CommandData, isVavuzWon, matchStatsData)
};

struct FinishGodModeGameCommandData : CommandDataOf<OpCode::GodModeFinishGame, "FinishGame"> {
    int isVavuzWon = -1;
    GodModeMatchStatsData matchStatsData;
    DERIVED_FIELDS(CommandData, isVavuzWon, matchStatsData)
};

/// The triple is the GodAction, its target and the sender.
struct UpdateGodActionCommandData : CommandDataOf<OpCode::AnnounceGodAction, "UpdateGodAction"> {
    IntTriple action;
    DERIVED_FIELDS(CommandData, (action, "nd"))
    bool Fits(const TableShape& table) const {
        return table.Seat(action.Item2) || GodAction(action.Item1) == GodAction::SpeakPermission;
    }
};

struct UpdateGodScoreCommandData : CommandDataOf<OpCode::UpdateGodScore, "UpdateGodScore"> {
    int score = 0;
    int playerId = kNobody;
    DERIVED_FIELDS(CommandData, score, playerId)
    bool Fits(const TableShape& table) const { return table.Player(playerId); }
};

struct UpdateReportGodCommandData : CommandDataOf<OpCode::UpdateGodReport, "SendReportGod"> {
    std::string uuid;
    int reasonIndex = 0;
    DERIVED_FIELDS(CommandData, (uuid, "reporter"), (reasonIndex, "reason"))
};

struct UpdateCancelMatchReportCommandData : CommandDataOf<OpCode::UpdateCancelMatch, "UpdateCancelMatchReport"> {
    CancelMatchReportData cancelMatchReportData;
    DateTime startTime;
    DERIVED_FIELDS(CommandData, cancelMatchReportData, (startTime, "t"))
    bool Fits(const TableShape& table) const { return table.CancelVote(cancelMatchReportData); }
};

/// `message` is the JSON text of the choice; its form depends on the kind.
struct MessageCommandData : CommandDataOf<OpCode::MessageCommand, "Message"> {
    std::string message;
    MessageOpcodes messageOpcode{};
    DERIVED_FIELDS(CommandData, message, messageOpcode)
};

/// A new host queues it for itself, to take the next step when it has run. It is never sent.
struct EmptyCommandData : CommandDataOf<OpCode::EmptyCommand, "EmptyCommand"> {};

struct CheckEndGameCommandData : CommandDataOf<OpCode::SetupGame, "CheckEndGame"> {};

struct JoinSpectatorCommandData : CommandDataOf<OpCode::JoinedSpectator, "JoinSpectator"> {
    PlayerData playerData;
    DERIVED_FIELDS(CommandData, playerData)
};

struct InLobbyPlayers : CommandData {
    std::vector<PlayerData> playersData;
    DERIVED_FIELDS(CommandData, playersData)
};

struct LoadGameSceneCommandData : CommandData {
    std::string matchId;
    DERIVED_FIELDS(CommandData, matchId)
};

}  // namespace hosted
