#pragma once
#include "chat/application/chat_ports.h"
#include "chat/runtime/direct_chat_presence.h"

namespace social::clans {

struct ClanPresenceSocketEvents {
    static constexpr const char* Subscribe = "clan_presence_subscribe";
    static constexpr const char* Snapshot = "clan_presence_snapshot";
    static constexpr const char* Update = "clan_presence_update";
    static constexpr const char* Error = "clan_error";
    static constexpr std::array Incoming{Snapshot, Update};
};

/// Which members are online, as far as the clan's socket has told.
class ClanMembersPresence final : public chat::ChatPresenceSource {
public:
    using Emit = engine::Callback<void(const std::string& eventName, const engine::Json& payload)>;
    explicit ClanMembersPresence(Emit emit) : emit_(std::move(emit)) {}

    std::optional<bool> IsOnline(int playerId) const override;
    std::optional<foundation::DateTime> LastSeen(int playerId) const;
    const std::set<int>& Watched() const { return watched_; }

    /// Replaces the watched players, and subscribes to them.
    void Watch(const std::vector<int>& playerIds);
    void Resubscribe();
    /// Everybody is unreported again.
    void Forget();
    /// True when somebody came or went.
    bool Apply(const std::string& eventName, const engine::Json& payload);

private:
    Emit emit_;
    std::set<int> watched_;
    std::map<int, chat::DirectChatPresence::State> states_;
};

struct ClanPresenceMembership {
    /// Loads the clan again and gives its players; after a failure, those of the clan that is held.
    static engine::Task<std::vector<int>> Refresh();
};

}  // namespace social::clans
