/*
 * Reloads the clan and collects its members' player ids.
 */
#include "social/clans/chat/clan_members_presence.h"

#include "social/clans/server/clan_data_getter_requester_service.h"

namespace social::clans {

engine::Task<std::vector<int>> ClanPresenceMembership::Refresh() {
    co_await ClanDataGetterRequesterService::Get().LoadClan();
    std::vector<int> playerIds;
    // Read only after the load has ended; when no clan is held, the list stays empty.
    if (const auto& clan = Container<ClanContainer>().RetrieveClan())
        for (const Member& member : clan->members)
            playerIds.push_back(member.userModel.id);
    co_return playerIds;
}

}  // namespace social::clans
