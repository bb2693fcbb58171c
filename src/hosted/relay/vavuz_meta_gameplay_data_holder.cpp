#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"

namespace hosted {
namespace {

/// The level carries the seat.
UserSmallData SmallDataOf(const MatchPresenceTableItem& row) {
    return {row.username, std::to_string(row.logicalId), row.logicalId};
}

}  // namespace

bool VavuzMetaGameplayDataHolder::IsOwnRoom() const {
    return std::ranges::any_of(roomPlayersInfo, [](auto& player) {
        return player.isHost && player.uuid == foundation::Data<foundation::UUID>();
    });
}

void VavuzMetaGameplayDataHolder::FillIngamePlayerData(const std::vector<foundation::RoomPlayerData>& roomPlayers) {
    ingamePlayerData_.clear();
    usersSmallData_.clear();
    for (auto& row : presence_->GetUserPresencesTable()) {
        const std::string seat = std::to_string(row.logicalId);
        const auto player = std::ranges::find(roomPlayers, row.username, &foundation::RoomPlayerData::uuid);
        if (player == roomPlayers.end()) throw std::runtime_error("the room's data lacks the player of seat " + seat);
        ingamePlayerData_.push_back({player->profileName, row.logicalId, player->uuid, player->avatarId, player->id});
        usersSmallData_.push_back(SmallDataOf(row));
        foundation::LogInfo("ingamePlayerData logical id is = {}", seat);
    }
    FillInGameSpectatorData();
}

void VavuzMetaGameplayDataHolder::FillInGameSpectatorData() {
    ingameSpectatorData_.clear();
    spectatorSmallData_.clear();
    for (auto& row : presence_->GetSpectatorPresencesTable()) {
        ingameSpectatorData_.push_back({"spectator 1", row.logicalId, row.username, "0", 0});
        spectatorSmallData_.push_back(SmallDataOf(row));
        foundation::LogInfo("Spectator ingamePlayerData logical id is = {}", row.logicalId);
    }
}

void VavuzMetaGameplayDataHolder::FillLobbyPlayerData(const std::string& rawData) {
    try {
        roomPlayersInfo = engine::FromJson<std::vector<RoomPlayerInfo>>(engine::Json::Parse(rawData));
    } catch (const engine::JsonError& error) {
        return foundation::LogWarning("roomPlayersInfo can't be read: {}", error.what());
    }
    foundation::LogInfo("roomPlayersInfo {}", roomPlayersInfo.size());
    foundation::Raise(OnInLobbyPlayersUpdated(), this);
}

}  // namespace hosted
