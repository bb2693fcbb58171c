#include "chat/runtime/socket_presence.h"

namespace chat {

using engine::Json;

std::optional<bool> SocketPresence::IsOnline(int playerId) const {
    const auto found = states_.find(playerId);
    return found == states_.end() ? std::nullopt : std::optional(found->second.online);
}

std::optional<foundation::DateTime> SocketPresence::LastSeen(int playerId) const {
    const auto found = states_.find(playerId);
    return found == states_.end() ? std::nullopt : found->second.lastSeen;
}

void SocketPresence::Watch(const std::vector<int>& playerIds) {
    watched_ = {playerIds.begin(), playerIds.end()};
    watched_.erase(watched_.begin(), watched_.upper_bound(0));
    const auto dropped = std::erase_if(states_, [this](const auto& known) { return !watched_.contains(known.first); });
    Resubscribe();
    if (dropped > 0) Changed.Raise();
}

void SocketPresence::Resubscribe() {
    if (!watched_.empty()) emit_(names_.Subscribe, {{"player_ids", Json::List(watched_.begin(), watched_.end())}});
}

void SocketPresence::Forget() {
    if (!std::exchange(states_, {}).empty()) Changed.Raise();
}

void SocketPresence::Apply(const std::string& eventName, const Json& payload) {
    if (eventName != names_.Snapshot && eventName != names_.Update) return;
    bool changed = false;
    for (const int playerId : watched_) {
        const auto state = DirectChatPresence::TryRead(payload, playerId);
        if (!state) continue;
        changed |= IsOnline(playerId) != state->online;
        states_[playerId] = *state;
    }
    if (changed) Changed.Raise();
}

}  // namespace chat
