#include "hosted/rules/player_controller.h"

#include "foundation/util/utility.h"

namespace hosted {

void PlayerController::SetupPlayers(std::vector<PlayerData> playersData) {
    std::ranges::sort(playersData, {}, &PlayerData::userId);
    players.clear();
    for (auto& data : playersData)
        players.push_back({.playerData = std::move(data)});
}

void PlayerController::RestoreData(const PlayerControllerData& snapshot) {
    const SeatIds away = offlinesId;
    const auto known = offlineModelList.offlinePlayersModels;
    static_cast<PlayerControllerData&>(*this) = snapshot;
    offlinesId = away;
    auto& entries = offlineModelList.offlinePlayersModels;
    std::erase_if(entries, [this](auto& entry) { return !IsOffline(entry.playerId); });
    for (auto& entry : known)
        if (std::ranges::count(entries, entry.playerId, &OfflinePlayersModel::playerId) == 0) entries.push_back(entry);
}

void PlayerController::AddPlayerModelAsSpectator(const PlayerData& playerData) {
    if (!GetPlayerById(playerData.userId))
        spectators.push_back({.playerData = playerData, .isSpectator = true, .canChallenge = false});
}

void PlayerController::SetGodUUID(const std::string& uuid) {
    PlayerModel* god = GetPlayerById(kGodSeat);
    if (!god || god->playerData.uuid != uuid) return;
    godId = kGodSeat;
    god->playerRoleModel.roleType = RoleList::God;
}

PlayerModel* PlayerController::GetPlayerById(int id) {
    for (auto* list : {&players, &spectators})
        for (auto& player : *list)
            if (player.GetId() == id) return &player;
    return nullptr;
}

RoleList PlayerController::GetRole(int id) const {
    const PlayerModel* player = GetPlayerById(id);
    return player ? player->GetRoleType() : RoleList::Default;
}

int PlayerController::GetRoleId(RoleList role) const {
    const auto found = std::ranges::find(players, role, &PlayerModel::GetRoleType);
    return found == players.end() ? kNobody : found->GetId();
}

TableShape PlayerController::Shape() const {
    const bool godSeatTaken = !players.empty() && players.back().GetId() == kGodSeat;
    return {int(players.size()) - godSeatTaken, godId != kNobody};
}

std::vector<PlayerModel> PlayerController::GetVisiblePlayers() const {
    std::vector<PlayerModel> visible;
    if (IsVavuz(GetMyRole()))
        std::ranges::copy_if(players, std::back_inserter(visible),
                             [](auto& player) { return player.playerRoleModel.IsVavuz(); });
    return visible;
}

SeatIds PlayerController::GetInGamePlayerIds() const {
    SeatIds ids;
    for (auto& player : players)
        if (IsAlive(player.GetId())) ids.push_back(player.GetId());
    return ids;
}

bool PlayerController::CanGetChallenge(int id) const {
    return IsAlive(id) && id != silencedId && GetPlayerById(id)->canChallenge;
}

void PlayerController::SetAllChallengeState(bool state) {
    for (int id : GetInGamePlayerIds())
        GetPlayerById(id)->canChallenge = state;
}

void PlayerController::AddSpectator(int id) {
    if (id == kNobody) id = lastExitPlayerId;
    if (!Shape().Player(id)) return;
    if (IsPlayerInGame(id)) spectatorsId.push_back(id);
    lastExitPlayerId = id;
    GetPlayerById(id)->isSpectator = true;
}

void PlayerController::RemoveFromSpectatorsList(int id) {
    std::erase(spectatorsId, id);
    if (auto* player = GetPlayerById(id)) player->isSpectator = false;
}

void PlayerController::UpdateSpectatorsRoles(int dayNumber) {
    lastInquiryDate = dayNumber;
    spectatorRoles.clear();
    for (int id : spectatorsId)
        spectatorRoles.push_back(GetPlayerById(id)->playerRoleModel.DealtRole());
    std::ranges::sort(spectatorRoles);  // so that the order tells nobody's seat
}

void PlayerController::AddOffline(int id) {
    if (IsOffline(id)) return;
    offlinesId.push_back(id);
    offlineModelList.offlinePlayersModels.push_back({id, foundation::Utility::GetDateTimeUtc()});
}

void PlayerController::RemoveFromOfflinesList(int id) {
    std::erase(offlinesId, id);
    std::erase_if(offlineModelList.offlinePlayersModels, [id](auto& entry) { return entry.playerId == id; });
}

void PlayerController::MarkLongOfflines(float timeoutSeconds) {
    for (auto& entry : offlineModelList.offlinePlayersModels)
        if (IsAlive(entry.playerId) && foundation::Utility::GetSecondDiff(entry.offlineTime) > timeoutSeconds)
            entry.isTimeout = true;
}

SeatIds PlayerController::GetOfflineDead() const {
    SeatIds dead;
    for (auto& entry : offlineModelList.offlinePlayersModels)
        if (entry.isTimeout && !entry.isAnnounced && IsAlive(entry.playerId)) dead.push_back(entry.playerId);
    return dead;
}

SeatIds PlayerController::QueueWithoutLeadingOfflines(SeatIds queue) const {
    queue.erase(queue.begin(), std::ranges::find_if(queue, [this](int id) { return !IsOffline(id); }));
    return queue;
}

bool PlayerController::IsVavuzShot(const RoleActionsData& action) const {
    const PlayerModel* target = GetPlayerById(action.selectedId);
    return IsVavuz(action.role) && target && !target->playerRoleModel.IsVavuz();
}

void PlayerController::AddNightActionData(const RoleActionsData& action) {
    std::erase_if(nightActions, [&](auto& earlier) {
        return earlier.selectorId == action.selectorId && IsVavuzShot(earlier) == IsVavuzShot(action);
    });
    nightActions.push_back(action);
}

void PlayerController::UpdateRolesData(const std::map<int, int>& rolesData, bool isDiehardUsedShield) {
    for (auto [id, uses] : rolesData)
        if (auto* player = GetPlayerById(id); player && uses > 0) ++player->playerRoleModel.limitedAbilityUsed;
    if (auto* dieHard = GetPlayerById(GetRoleId(RoleList::DieHard)); dieHard && isDiehardUsedShield)
        ++dieHard->playerRoleModel.shieldUsed;
}

void PlayerController::ConvertPlayerRole(int playerId, RoleList newRole) {
    auto* player = GetPlayerById(playerId);
    if (!player || player->GetRoleType() == newRole) return;
    player->playerRoleModel.previousRole = std::exchange(player->playerRoleModel.roleType, newRole);
}

void PlayerController::DisableTempVavuz() {
    if (auto* player = GetPlayerById(GetRoleId(RoleList::TempVavuz)))
        player->playerRoleModel.roleType = std::exchange(player->playerRoleModel.previousRole, RoleList::Default);
    tempVavuzId = kNobody;
    lastMoveModel.isInFinalShot = false;
}

void PlayerController::ResetSpecialData() { lastMoveModel = {.availableLastMoves = lastMoveModel.availableLastMoves}; }

}  // namespace hosted
