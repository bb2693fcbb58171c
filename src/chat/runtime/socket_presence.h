#pragma once
#include "chat/application/chat_ports.h"
#include "chat/runtime/direct_chat_presence.h"

namespace chat {

/// Which of the watched players are online, as far as a chat's socket has told.
class SocketPresence : public ChatPresenceSource {
public:
    struct EventNames {
        std::string Subscribe, Snapshot, Update;
    };
    using Emit = engine::Callback<void(const std::string& eventName, const engine::Json& payload)>;
    SocketPresence(EventNames names, Emit emit) : names_(std::move(names)), emit_(std::move(emit)) {}

    std::optional<bool> IsOnline(int playerId) const override;
    std::optional<foundation::DateTime> LastSeen(int playerId) const;

    /// Replaces the watched players, and subscribes to them.
    void Watch(const std::vector<int>& playerIds);
    void Resubscribe();
    /// Nobody is reported any more.
    void Forget();
    void Apply(const std::string& eventName, const engine::Json& payload);

private:
    const EventNames names_;
    const Emit emit_;
    std::set<int> watched_;
    std::map<int, DirectChatPresence::State> states_;
};

}  // namespace chat
