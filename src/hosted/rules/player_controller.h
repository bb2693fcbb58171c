#pragma once
#include "hosted/wire/command_data.h"

namespace hosted {

/// The seats of a match, as one client knows them.
class PlayerController : public PlayerControllerData {
public:
    int myId = kNobody;
    std::vector<PlayerModel> spectators;  // who only watch; ids above kGodSeat
    LastMoveModel lastMoveModel;
    bool hasSentGodScore = false;
    int spectatorCount = 0;

    void SetupPlayers(std::vector<PlayerData> playersData);
    /// Takes over a snapshot. Who is away is the relay's to say: the snapshot only knows better since when.
    void RestoreData(const PlayerControllerData& snapshot);
    void AddPlayerModelAsSpectator(const PlayerData& playerData);
    /// Makes seat kGodSeat the game master, if its player has this uuid.
    void SetGodUUID(const std::string& uuid);

    /// Among the players, then among the spectators; null when there is none.
    PlayerModel* GetPlayerById(int id);
    const PlayerModel* GetPlayerById(int id) const { return const_cast<PlayerController*>(this)->GetPlayerById(id); }
    const PlayerModel* GetMe() const { return GetPlayerById(myId); }
    /// Default for an id without a role.
    RoleList GetRole(int id) const;
    RoleList GetMyRole() const { return GetRole(myId); }
    /// The first seat with that role, alive or not; or nobody.
    int GetRoleId(RoleList role) const;
    int GetGodId() const { return godId; }
    bool AmIGod() const { return godId != kNobody && myId == godId; }
    TableShape Shape() const;
    /// The seats whose roles the local seat learns in the first night.
    std::vector<PlayerModel> GetVisiblePlayers() const;

    /// True for the game master and for spectators too; see IsAlive.
    bool IsPlayerInGame(int id) const { return !Contains(spectatorsId, id == kNobody ? myId : id); }
    bool AmIInGame() const { return IsPlayerInGame(myId); }
    /// A player who has not left the game.
    bool IsAlive(int id) const { return Shape().Player(id) && IsPlayerInGame(id); }
    SeatIds GetInGamePlayerIds() const;
    bool HasVote(int id) const { return IsAlive(id) && !Contains(godVotePermissionTakenIds, id); }
    bool CanIVote() const { return AmIInGame() && !Contains(inDefensePlayerIds, myId); }
    bool CanGetChallenge(int id) const;
    void SetAllChallengeState(bool state);

    /// Takes a player out of the game. Nobody stands for `lastExitPlayerId`.
    void AddSpectator(int id);
    void RemoveFromSpectatorsList(int id);
    void UpdateSpectatorsRoles(int dayNumber);
    void AddToExposedRolePlayers(int id) { exposedRolePlayers.push_back(id); }

    void AddOffline(int id);
    void RemoveFromOfflinesList(int id);
    bool IsOffline(int id) const { return Contains(offlinesId, id); }
    /// Marks the players who have been away for longer than that.
    void MarkLongOfflines(float timeoutSeconds);
    SeatIds GetOfflineDead() const;
    /// The queue from its first seat that is there.
    SeatIds QueueWithoutLeadingOfflines(SeatIds queue) const;

    /// A seat's new choice replaces its earlier one of the same kind.
    void AddNightActionData(const RoleActionsData& action);
    /// Whether the action is the vavuz's shot or sixth sense. Doctor Lecter's is told from his heal by its target.
    bool IsVavuzShot(const RoleActionsData& action) const;
    /// Adds the night's uses of limited abilities, by seat.
    void UpdateRolesData(const std::map<int, int>& rolesData, bool isDiehardUsedShield);
    void ConvertPlayerRole(int playerId, RoleList newRole);
    void DisableTempVavuz();
    void ResetSpecialData();

    /// Nobody stands for the current speaker.
    void SetGodTargetId(int id) { godTargetId_ = id; }
    int GetGodTargetId(int currentSpeakerId) const { return godTargetId_ == kNobody ? currentSpeakerId : godTargetId_; }
    void SetLastEmoteForPlayer(int playerId, const std::string& name) { lastRecievedEmoteName[playerId] = name; }

private:
    int godTargetId_ = kNobody;
};

}  // namespace hosted
