/*
 * Registers the direct chat routes and the older ones together.
 */
#include "practice/chat/conversation.h"
#include "practice/features.h"

namespace practice {

void Chat(Server& on) {
    DirectChatRoutes(on);
    OlderChatRoutes(on);
}

}  // namespace practice
