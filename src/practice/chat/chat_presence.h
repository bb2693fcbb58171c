#pragma once
#include "practice/server.h"

namespace practice {

/// Serves the presence events of a namespace, which are named after it: "/chat" has "chat_presence_subscribe",
/// "chat_presence_snapshot" and "chat_presence_update". `visibleTo` gives those whom a player may watch.
void ServeChatPresence(Server& on, const std::string& space,
                       std::function<std::vector<std::int64_t>(std::int64_t player)> visibleTo);

}  // namespace practice
