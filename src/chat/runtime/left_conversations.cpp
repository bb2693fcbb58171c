#include "chat/runtime/left_conversations.h"

namespace chat {

// A conversation's end changes its session once more. By then it is no longer in the map.
void LeftConversations::OnRetire() { std::exchange(byName_, {}); }

void LeftConversations::Add(engine::Own<ChatConversation> conversation) {
    if (!conversation || conversation->Name().empty() || !conversation->IsSending()) return;
    LeftConversations& left = Get();
    conversation->Settled.Add(&left, [&left, name = conversation->Name()] { left.byName_.extract(name); });
    left.byName_[conversation->Name()] = std::move(conversation);
}

}  // namespace chat
