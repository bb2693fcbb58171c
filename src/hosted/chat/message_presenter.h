#pragma once
#include "engine/view/graphics.h"
#include "engine/view/widgets.h"
#include "hosted/wire/chat_message.h"
#include "match/live/chat/match_chat_message_view.h"
#include "social/direct/older/older_chat_rows.h"
#include "ui/popups/base_popup.h"

namespace hosted {

/// What a card shows of a message, as plain texts.
struct MessageDataHolder {
    std::string player, playerRoleName, message, time, id;
    RoleList playerRole = RoleList::Default;
    engine::Callback<void(const std::string& id)> report;
    void Report() const { report(id); }
};

/// A message of the table's chat. A tap on its avatar opens the sender's menu; one on its text offers the report.
class MessagePresenter final : public engine::Component {
public:
    static const engine::TypeOf<MessagePresenter> type;

    static MessagePresenter& Create(const ChatMessage& message, engine::Node& parent);
    void Setup(const ChatMessage& message);
    void Report();

private:
    engine::Ref<match::MatchChatMessageView> view;
    engine::Ref<engine::Label> time;
    engine::Ref<engine::Button> player;
    ChatMessage messageData_;
};

/// The same card for the list of the older chats.
class AfterMatchChatMessageView final : public social::BaseChatMessageView {
public:
    static const engine::TypeOf<AfterMatchChatMessageView> type;

private:
    void SetData() override;
    engine::Ref<match::MatchChatMessageView> view;
};

/// A bubble as large as its text.
class MessageItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<MessageItemPresenter> type;

    void SetMessage(const std::string& text) { message->SetText(text); }
    /// Places it that far below its parent's top right corner.
    void UpdateView(double anchorYOffset);

private:
    engine::Ref<engine::Label> message;
    double widthOffset = 148.05, heightOffset = 165, maxWidth = 880, maxWidthOffset = 230;
};

/// Shows what is typed as bubbles, and sends nothing. The development console opens it.
class ChatPresenter final : public ui::BasePopup {
public:
    static const engine::TypeOf<ChatPresenter> type;
    void OnSendMessage();

private:
    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Node> messageContent;
};

}  // namespace hosted
