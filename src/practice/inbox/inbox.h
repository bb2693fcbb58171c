#pragma once
#include "practice/server.h"

namespace practice {

void InboxMessageRoutes(Server& on);
void PushRoutes(Server& on);

struct PushNotice {
    std::string type;  // "chat_message", "clan_chat", "friend_request", "inbox_message", "match_invitation"...
    std::string title, body;
    Json data = Json::Object();  // the ids that a tap needs: {{"conversation_id", 7}}
};

/// Notifies the player's registered devices, unless the player has switched that kind off. A device that is not
/// connected gets it later. Nothing is sent when the request's transaction is rolled back.
void SendPush(Server& server, std::int64_t player, const PushNotice& notice);

/// Puts a direct message into a player's inbox: {"type", "title", "body", "sender", "payload", "prize"}. Returns its
/// id.
std::int64_t PostToInbox(Server& server, std::int64_t player, Json message);

}  // namespace practice
