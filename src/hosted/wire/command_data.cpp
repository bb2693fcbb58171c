#include "hosted/wire/command_data.h"

namespace hosted {

bool HasFittingSize(const engine::Json& value, std::string_view key) {
    if (value.IsList())
        return value.Size() <= kMaxListLength &&
               std::ranges::all_of(value.Items(), [](auto& item) { return HasFittingSize(item); });
    if (value.IsMap())
        return value.Size() <= kMaxListLength && std::ranges::all_of(value.Members(), [](auto& member) {
                   return HasFittingSize(member.second, member.first);
               });
    if (!value.IsString() || value.String().size() <= kMaxNameLength) return true;
    // A message's payload and the last command in a snapshot are JSON texts of their own.
    const auto inner = key == "message" || key == "lc" ? engine::Json::TryParse(value.String()) : std::nullopt;
    if (inner) return HasFittingSize(*inner);
    return key == "m" && value.String().size() <= kMaxChatLineLength;
}

bool TableShape::Players(const SeatIds& ids) const {
    return ids.size() <= kMaxSeatListLength && std::ranges::all_of(ids, [this](int id) { return Player(id); });
}

bool TableShape::Seats(const SeatIds& ids) const {
    return ids.size() <= kMaxSeatListLength && std::ranges::all_of(ids, [this](int id) { return Seat(id); });
}

bool TableShape::Votes(const VoteTable& votes) const {
    return std::ranges::all_of(votes, [this](auto& row) { return Player(row.first) && Players(row.second); });
}

bool TableShape::Morning(const DayAnnouncementData& morning) const {
    return Players(morning.lastNightKilledIds) && PlayerOrNobody(morning.silencedId) &&
           Players(morning.godKickPlayerIds);
}

bool TableShape::CancelVote(const CancelMatchReportData& vote) const {
    if (vote.reports.size() > kMaxCancelReasons) return false;
    for (auto& [reason, accused] : vote.reports) {
        if (accused.size() > std::size_t(kGodSeat)) return false;  // everybody but the reporter
        for (auto& player : accused)
            if (!Seat(player.localId)) return false;
    }
    return Seat(vote.reporter);
}

bool TableShape::FitsDeal(const std::vector<RoleList>& roles) const {
    auto known = [](RoleList role) { return ToRoleType(role) != match::RoleType::None; };
    return int(roles.size()) >= players && roles.size() <= kMaxSeatListLength && std::ranges::all_of(roles, known);
}

bool IsTable(const std::vector<PlayerData>& players) {
    SeatIds ids;
    for (auto& player : players)
        ids.push_back(player.userId);
    std::ranges::sort(ids);
    if (!ids.empty() && ids.back() == kGodSeat) ids.pop_back();
    for (int seat = 0; seat < int(ids.size()); ++seat)
        if (ids[std::size_t(seat)] != seat) return false;
    return !ids.empty() && int(ids.size()) <= kGodSeat;
}

bool IsTable(const GameData& snapshot) {
    const auto& state = snapshot.playerControllerData;
    std::vector<PlayerData> players;
    for (auto& player : state.players)
        players.push_back(player.playerData);
    const TableShape table{snapshot.gameModelData.playerCount, state.godId == kGodSeat};
    auto fits = [&](auto& action) {
        return table.Player(action.selectorId) && table.PlayerOrNobody(action.selectedId);
    };
    return IsTable(players) && std::ranges::is_sorted(players, {}, &PlayerData::userId) &&
           int(players.size()) == table.players + table.hasGod && table.Players(state.spectatorsId) &&
           table.Players(state.inDefensePlayerIds) && table.Seats(state.InQueuePlayerList) &&
           table.Players(state.playersWithEqualVotes) && table.Players(state.exposedRolePlayers) &&
           table.Seats(state.offlinesId) && table.Players(snapshot.flowData.challengeRequests) &&
           state.spectatorRoles.size() <= kMaxSeatListLength &&
           snapshot.partyCardData.shuffledRoleCards.size() <= kMaxSeatListLength &&
           snapshot.gameModelData.speakingTimes.Fits() && IsDeck(snapshot.lastMoveModelData.availableLastMoves) &&
           table.PlayerOrNobody(state.lastExitPlayerId) && table.PlayerOrNobody(state.tempVavuzId) &&
           std::ranges::all_of(state.nightActions, fits);
}

}  // namespace hosted
