#include "hosted/wire/command_data.h"

namespace hosted {

bool TableShape::Players(const SeatIds& ids) const {
    return std::ranges::all_of(ids, [this](int id) { return Player(id); });
}

bool TableShape::Seats(const SeatIds& ids) const {
    return std::ranges::all_of(ids, [this](int id) { return Seat(id); });
}

bool TableShape::Votes(const VoteTable& votes) const {
    return std::ranges::all_of(votes, [this](auto& row) { return Player(row.first) && Players(row.second); });
}

bool TableShape::Morning(const DayAnnouncementData& morning) const {
    return Players(morning.lastNightKilledIds) && PlayerOrNobody(morning.silencedId) &&
           Players(morning.godKickPlayerIds);
}

bool TableShape::CancelVote(const CancelMatchReportData& vote) const {
    for (auto& [reason, accused] : vote.reports)
        for (auto& player : accused)
            if (!Seat(player.localId)) return false;
    return Seat(vote.reporter);
}

bool TableShape::FitsDeal(const std::vector<RoleList>& roles) const {
    auto known = [](RoleList role) { return ToRoleType(role) != match::RoleType::None; };
    return int(roles.size()) >= players && std::ranges::all_of(roles, known);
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
           table.PlayerOrNobody(state.lastExitPlayerId) && table.PlayerOrNobody(state.tempVavuzId) &&
           std::ranges::all_of(state.nightActions, fits);
}

}  // namespace hosted
