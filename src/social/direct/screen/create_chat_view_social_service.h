#pragma once
#include "chat/runtime/direct_chat_presence.h"
#include "chat/screen/chat_screen.h"
#include "social/chats/chat_facades.h"
#include "social/direct/screen/conversation_screen_parts.h"
#include "social/direct/service/direct_chat_service.h"

namespace social {

/// The screen of one direct conversation (template `DirectChatView`). A ChatScreen shows the
/// SocialDirectChatController, which the service owns; this adds the peer's status line, typing, the notices and the
/// reasons for a report.
class CreateChatView_SocialService final : public CreateChatViewComponent {
public:
    static const engine::TypeOf<CreateChatView_SocialService> type;

    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Social; }
    void OnBack() override;
    bool IsClosing() const override { return closing_; }
    void OnSend() override { chatScreen->SendTyped(); }
    void OnDestroy() override;

private:
    // Opening and state
    void Operation() override;
    void ReadChat() override {}  // receipts do that
    void Subscribe();
    void SubscribeToScreen();
    engine::Task<bool> CheckFriendship();
    void OnConversationAccepted(const DirectChatConversationDto& conversation);
    void ApplyRoomState();
    void ApplyConfiguration();
    void ApplyReactionChoices();
    bool CanWrite() const { return chat_->Availability().IsSendingEnabled; }

    // The player's gestures
    void BeforeSending();
    void OnStartChat();
    void OnReportClicked(std::string id);
    void OpenPeerProfile();

    // The peer's status line
    int PeerId() const { return std::atoi(Id().c_str()); }
    void SubscribePresence();
    void OnPresence(const std::string& name, const engine::Json& payload);
    void RefreshPeerStatus();
    engine::Task<> Tick();
    engine::Task<> RefreshReceiptState();

    engine::Ref<chat::ChatScreen> chatScreen;
    engine::Ref<engine::Node> readOnlyNotice, chatTurnedOffOverlay, mutedIcon;
    engine::Ref<engine::Label> readOnlyNoticeText, peerStatus;
    engine::Ref<engine::Button> startChatButton;
    engine::Ref<SocialChatReportReasonView> reportReasons;
    engine::Ref<SocialChatPhoneNumberGate> phoneNumberGate;

    engine::Ref<DirectChatService> directChat_;
    engine::Ref<SocialDirectChatController> chat_;
    std::optional<DirectChatTyping> typing_;
    std::optional<chat::DirectChatPresence::State> peerPresence_;
    bool hasSentMessageInChat_ = false, closing_ = false;
};

}  // namespace social
