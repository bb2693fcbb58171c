#pragma once
#include "foundation/util/date_time.h"

namespace chat {

/// Reads a player's presence from any of the layouts that the chat servers send. It never throws.
struct DirectChatPresence {
    struct State {
        bool online = false;
        std::optional<foundation::DateTime> lastSeen;
    };

    /// Nothing when the payload doesn't tell this player's state.
    static std::optional<State> TryRead(const engine::Json& payload, int playerId);
    static std::optional<foundation::DateTime> ReadTime(const engine::Json& token);
    /// The first of these members that is present, as a number or its text; 0 when it is neither.
    static int ReadId(const engine::Json& object, std::initializer_list<const char*> keys);
    /// The status line: online, offline, or when the player was last seen.
    static std::string Describe(const State& state, foundation::DateTime now);
};

}  // namespace chat
