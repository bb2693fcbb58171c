#pragma once
#include "hosted/wire/records.h"

// The state of a match as records. The live model derives from them, so a snapshot is a copy.
namespace hosted {

struct RoleModelData {
    RoleList roleType = RoleList::Default;
    RoleList previousRole = RoleList::Default;  // while the seat holds the final shot
    bool abilityUsed = false;                   // the mayor's
    int limitedAbilityUsed = 0;                 // a doctor's heals of himself, the die-hard's inquiries
    int shieldUsed = 0, successes = 0;
    FIELDS(roleType, (previousRole, "pr"), (abilityUsed, "m"), (limitedAbilityUsed, "v"), (shieldUsed, "t"),
           (successes, "ok"))

    RoleList DealtRole() const { return roleType == RoleList::TempVavuz ? previousRole : roleType; }
    bool IsVavuz() const { return hosted::IsVavuz(DealtRole()); }
};

/// One seat.
struct PlayerModel {
    PlayerData playerData;
    bool isSpectator = false;  // out of the game
    RoleModelData playerRoleModel;
    bool canChallenge = true;
    FIELDS((playerData, "dp"), (isSpectator, "j"), (playerRoleModel, "md"), (canChallenge, "h"))

    int GetId() const { return playerData.userId; }
    const std::string& GetName() const { return playerData.playerName; }
    RoleList GetRoleType() const { return playerRoleModel.roleType; }
};

struct OfflinePlayersModel {
    int playerId = 0;
    DateTime offlineTime;
    bool isTimeout = false, isAnnounced = false;
    FIELDS((playerId, "pi"), (offlineTime, "ot"), (isTimeout, "it"), (isAnnounced, "ia"))
};
struct OfflineModelList {
    std::vector<OfflinePlayersModel> offlinePlayersModels;
    FIELDS((offlinePlayersModels, "pmo"))

    void SetAnnouncedDead(int id) {
        for (auto& entry : offlinePlayersModels)
            entry.isAnnounced |= entry.playerId == id;
    }
};

struct LastMoveModel {
    int greenPathPlayerId = kNobody, redCarpetPlayerId = kNobody, vertigoPlayerId = kNobody;
    bool isInVertigo = false, isInGreenPath = false, isInRedCarpet = false, isInFinalShot = false, isInInsomnia = false;
    std::vector<LastMove> availableLastMoves;
    LastMove selectedLastMove = LastMove::Default;  // today's
    FIELDS(greenPathPlayerId, redCarpetPlayerId, vertigoPlayerId, isInVertigo, isInGreenPath, isInRedCarpet,
           isInFinalShot, isInInsomnia, (availableLastMoves, "mm"), selectedLastMove)

    void Set(std::vector<LastMove> shuffled) { availableLastMoves = std::move(shuffled); }
    void RemoveLastMove(LastMove card) { std::erase(availableLastMoves, card); }
};

/// What the game master has used today.
struct GodRole {
    static constexpr int kKicks = 2, kSpeeches = 2, kVotePermissions = 3;
    int kickLimit = 0, challengeLimit = 0, votePermissionLimit = 0;
    FIELDS(kickLimit, challengeLimit, votePermissionLimit)

    bool CanGodUseKickAbility() const { return kickLimit < kKicks; }
    bool CanGodChallenge() const { return challengeLimit < kSpeeches; }
    bool CanGodTakeVotePermission() const { return votePermissionLimit < kVotePermissions; }
};

struct MayorRole {
    std::optional<MayorAction> mayorAction;  // today's decision, once it is announced
    FIELDS(mayorAction)

    /// From the port's answer: nobody leaves the vote alone, kSecondAnswer cancels it, a seat is removed.
    static MayorAction GenerateMayorAction(int answer) { return {answer != kNobody, std::max(answer, kNobody)}; }
};

struct PlayerControllerData {
    std::vector<PlayerModel> players;  // by seat; the game master is the last
    SeatIds spectatorsId;              // out of the game, in the order in which they left
    SeatIds offlinesId;
    OfflineModelList offlineModelList;
    SeatIds InQueuePlayerList;  // who is still to speak, to be voted on, or to choose a hand
    SeatIds inDefensePlayerIds, playersWithEqualVotes, exposedRolePlayers;
    int silencedId = kNobody, lastExitPlayerId = kNobody, tempVavuzId = kNobody;
    std::vector<RoleActionsData> nightActions;
    std::map<int, int> handshakePlayerVotes;
    std::vector<RoleList> spectatorRoles;  // as of the last inquiry
    int lastInquiryDate = 0;
    MayorRole mayorRole;
    int godId = kNobody;
    GodRole godRole;
    SeatIds godKickPlayerIds, godVotePermissionTakenIds;
    std::map<int, int> godScores;
    std::vector<ReportGod> godReports;
    std::vector<CancelMatchReportData> cancelMatchReportsData;
    std::map<int, std::string> lastRecievedEmoteName;
    FIELDS((players, "d"), (spectatorsId, "jd"), (offlinesId, "uf"), (offlineModelList, "gh"), (InQueuePlayerList, "q"),
           (inDefensePlayerIds, "ib"), (playersWithEqualVotes, "xb"), (exposedRolePlayers, "po"), (silencedId, "jv"),
           (lastExitPlayerId, "le"), (tempVavuzId, "ti"), (nightActions, "eb"), (handshakePlayerVotes, "hv"),
           spectatorRoles, (lastInquiryDate, "lq"), (mayorRole, "mr"), (godId, "mi"), (godRole, "gr"),
           (godKickPlayerIds, "gkpi"), (godVotePermissionTakenIds, "gkvp"), (godScores, "gsc"), (godReports, "grp"),
           (cancelMatchReportsData, "cmrd"), (lastRecievedEmoteName, "lren"))
};

struct GameModelData {
    int playerCount = 0;  // without the game master
    bool isFinished = false;
    int dayCounter = 1;
    bool isNight = false;
    VoteTable initialVotes;  // by candidate: 1 or 0 for each seat
    VoteTable finalVotes;    // by defendant: the voters
    DayAnnouncementData dayAnnouncementData;
    SpeakingTimes speakingTimes;
    FIELDS((playerCount, "c"), (isFinished, "ge"), (dayCounter, "rs"), (isNight, "g"), (initialVotes, "iv"),
           (finalVotes, "fv"), (dayAnnouncementData, "da"), (speakingTimes, "st"))
};

struct RoleCardControllerData {
    std::vector<RoleList> shuffledRoleCards;  // by seat
    FIELDS((shuffledRoleCards, "rc"))
};

/// Where the phase flow stands. Every seat keeps it, since any may become the host.
struct CommandFlowData {
    int currentSpeakerId = kNobody, firstSpeakerId = kNobody, challengeSpeakerId = kNobody;
    SeatIds challengeRequests;  // who has asked the current speaker for a challenge
    SeatIds mutedIds;           // by the game master, until the next phase
    bool hasFirstSpoken = false, canCurrentSpeakerGiveChallenge = false;
    int onCompleteVoiceId = 0;  // 0: the day's speeches go on; otherwise the defences
    int maxNightActionCount = 0, startedHandshakes = 0;
    Pair<int, SeatIds> handshakeSelectState{kNobody};  // who chooses, and among whom
    DateTime waitForStartTime;
    OpCode openWait = OpCode::Default;  // the last command that asked for answers
    FIELDS(currentSpeakerId, firstSpeakerId, challengeSpeakerId, challengeRequests, mutedIds, hasFirstSpoken,
           canCurrentSpeakerGiveChallenge, onCompleteVoiceId, maxNightActionCount, startedHandshakes,
           handshakeSelectState, waitForStartTime, openWait)
};

/// The snapshot for a player who rejoins and for a new spectator.
struct GameData {
    GameModelData gameModelData;
    PlayerControllerData playerControllerData;
    RoleCardControllerData partyCardData;
    LastMoveModel lastMoveModelData;
    GameStates gameState = GameStates::StartGame;
    CommandFlowData flowData;
    std::string lastCommand;  // to resume from, should the receiver become the host
    FIELDS((gameModelData, "gmd"), (playerControllerData, "pd"), partyCardData, (lastMoveModelData, "lmmd"),
           (gameState, "gs"), (flowData, "fd"), (lastCommand, "lc"))
};

}  // namespace hosted
