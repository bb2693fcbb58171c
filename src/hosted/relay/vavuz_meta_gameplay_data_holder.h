#pragma once
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "foundation/services/event_manager.h"
#include "hosted/relay/nakama_manager.h"
#include "hosted/wire/records.h"

namespace hosted {

/// One player of a friendly lobby.
struct RoomPlayerInfo {
    int id = 0;
    std::string uuid, playerName, avatarId;
    bool isHost = false, isPlayerReady = false;
    FIELDS(id, uuid, (playerName, "player_name"), (avatarId, "avatar_id"), (isHost, "is_host"),
           (isPlayerReady, "is_ready"))
};

struct OnInLobbyPlayersUpdated : foundation::GameEvent {};

/// The people of one gameplay session, with the seats that the relay gave them.
class VavuzMetaGameplayDataHolder final : public engine::Object, public foundation::Service {
public:
    explicit VavuzMetaGameplayDataHolder(NakamaMatchPresenceManager& presence) : presence_(&presence) {}

    void SetIfUserIsRejoining(bool isUserRejoining) { isUserRejoining_ = isUserRejoining; }
    bool IsUserRejoining() const { return isUserRejoining_; }
    const std::vector<PlayerData>& GetPlayersData() const { return ingamePlayerData_; }
    const std::vector<UserSmallData>& GetUsersSmallData() const { return usersSmallData_; }
    const std::vector<PlayerData>& GetSpectatorsData() const { return ingameSpectatorData_; }
    const std::vector<UserSmallData>& GetSpectatorsSmallData() const { return spectatorSmallData_; }
    const std::vector<RoomPlayerInfo>& GetInLobbyPlayersData() const { return roomPlayersInfo; }

    /// Whether the match is that of a lobby which the player has opened.
    bool IsOwnRoom() const;

    /// Throws when a row of the presence table has no room player.
    void FillIngamePlayerData(const std::vector<foundation::RoomPlayerData>& roomPlayers);
    void FillInGameSpectatorData();
    /// A list that can't be read changes nothing.
    void FillLobbyPlayerData(const std::string& rawData);

    std::vector<RoomPlayerInfo> roomPlayersInfo;

private:
    engine::Ref<NakamaMatchPresenceManager> presence_;
    std::vector<PlayerData> ingamePlayerData_, ingameSpectatorData_;
    std::vector<UserSmallData> usersSmallData_, spectatorSmallData_;
    bool isUserRejoining_ = false;
};

}  // namespace hosted
