#include "practice/features.h"
#include "practice/inbox/inbox.h"

namespace practice {

void Inbox(Server& on) {
    InboxMessageRoutes(on);
    PushRoutes(on);
}

}  // namespace practice
