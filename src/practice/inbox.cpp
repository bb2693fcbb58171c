#include "practice/inbox/inbox.h"
#include "practice/features.h"

namespace practice {

void Inbox(Server& on) {
    InboxMessageRoutes(on);
    PushRoutes(on);
}

}  // namespace practice
