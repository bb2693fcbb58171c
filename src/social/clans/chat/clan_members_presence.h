#pragma once
#include "chat/runtime/socket_presence.h"

namespace social::clans {

struct ClanPresenceSocketEvents {
    static constexpr const char* Subscribe = "clan_presence_subscribe";
    static constexpr const char* Snapshot = "clan_presence_snapshot";
    static constexpr const char* Update = "clan_presence_update";
    static constexpr const char* Error = "clan_error";
    static constexpr std::array Incoming{Snapshot, Update};
};

/// Which members are online.
struct ClanMembersPresence final : chat::SocketPresence {
    using Names = ClanPresenceSocketEvents;
    explicit ClanMembersPresence(Emit emit)
        : SocketPresence({Names::Subscribe, Names::Snapshot, Names::Update}, std::move(emit)) {}
};

struct ClanPresenceMembership {
    /// Loads the clan again and gives its players; after a failure, those of the clan that is held.
    static engine::Task<std::vector<int>> Refresh();
};

}  // namespace social::clans
