#pragma once
#include "chat/runtime/chat_conversation.h"
#include "foundation/services/state_service.h"

namespace chat {

/// The conversations whose screens have ended while messages were on their way. Each lives on until it is known what
/// has become of these, or the account ends, so that a text that gets lost is kept for the next visit.
class LeftConversations final : public foundation::StateService<LeftConversations> {
public:
    /// One with nothing on its way just ends.
    static void Add(engine::Own<ChatConversation> conversation);
    /// The one of that name, to go on with; or null.
    template <class C> static engine::Own<C> Take(const std::string& name) {
        auto found = Get().byName_.extract(name);
        return engine::Own<C>(found ? static_cast<C*>(found.mapped().release()) : nullptr);
    }

private:
    void OnRetire() override;

    std::map<std::string, engine::Own<ChatConversation>> byName_;
};

}  // namespace chat
