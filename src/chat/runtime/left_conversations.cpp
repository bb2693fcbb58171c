#include "chat/runtime/left_conversations.h"

namespace chat {

// A conversation's end changes its session once more. By then it is no longer in the map.
void LeftConversations::OnRetire() { std::exchange(byName_, {}); }

void LeftConversations::Add(engine::Own<ChatConversation> conversation) {
    if (!conversation || conversation->Name().empty() || !conversation->IsSending()) return;
    LeftConversations& left = Get();
    conversation->Session.Changed.Add(&left, [&left, name = conversation->Name()] {
        const auto found = left.byName_.find(name);
        if (found != left.byName_.end() && !found->second->IsSending()) left.byName_.extract(found);
    });
    left.byName_[conversation->Name()] = std::move(conversation);
}

}  // namespace chat
