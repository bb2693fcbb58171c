#include "social/clans/chat/clan_members_presence.h"

#include "social/clans/server/clan_data_getter_requester_service.h"

namespace social::clans {

std::optional<bool> ClanMembersPresence::IsOnline(int playerId) const {
    const auto found = states_.find(playerId);
    return found == states_.end() ? std::nullopt : std::optional(found->second.online);
}

std::optional<DateTime> ClanMembersPresence::LastSeen(int playerId) const {
    const auto found = states_.find(playerId);
    return found == states_.end() ? std::nullopt : found->second.lastSeen;
}

void ClanMembersPresence::Watch(const std::vector<int>& playerIds) {
    watched_ = {playerIds.begin(), playerIds.end()};
    watched_.erase(watched_.begin(), watched_.upper_bound(0));
    const auto dropped = std::erase_if(states_, [this](const auto& known) { return !watched_.contains(known.first); });
    Resubscribe();
    if (dropped > 0) Changed.Raise();
}

void ClanMembersPresence::Resubscribe() {
    const engine::Json::List ids(watched_.begin(), watched_.end());
    emit_(ClanPresenceSocketEvents::Subscribe, engine::Json{{"player_ids", ids}});
}

void ClanMembersPresence::Forget() {
    if (states_.empty()) return;
    states_.clear();
    Changed.Raise();
}

bool ClanMembersPresence::Apply(const std::string& eventName, const engine::Json& payload) {
    if (std::ranges::count(ClanPresenceSocketEvents::Incoming, eventName) == 0) return false;
    bool changed = false;
    for (const int playerId : watched_) {
        const auto state = chat::DirectChatPresence::TryRead(payload, playerId);
        if (!state) continue;
        changed |= IsOnline(playerId) != state->online;
        states_[playerId] = *state;
    }
    if (changed) Changed.Raise();
    return changed;
}

engine::Task<std::vector<int>> ClanPresenceMembership::Refresh() {
    co_await ClanDataGetterRequesterService::Get().LoadClan();
    std::vector<int> playerIds;
    if (const auto& clan = Container<ClanContainer>().RetrieveClan())
        for (const Member& member : clan->members)
            playerIds.push_back(member.userModel.id);
    co_return playerIds;
}

}  // namespace social::clans
