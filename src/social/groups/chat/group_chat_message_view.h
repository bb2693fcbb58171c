#pragma once
#include "chat/views/chat_message_rows.h"

namespace social::groups {

/// A text of a group's chat: with the sender's role, and above a gift's text its picture.
class GroupChatMessageView final : public chat::ChatTextMessageItemVornView {
public:
    static const engine::TypeOf<GroupChatMessageView> type;

private:
    void BindContent() override;
    void SetupMessage_DonationService(const std::string& picture);

    engine::Ref<engine::Label> AdminText;
    engine::Ref<engine::Image> gift;
};

}  // namespace social::groups
