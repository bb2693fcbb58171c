#pragma once
#include "chat/presenters/chat_timeline_presenter.h"
#include "chat/runtime/direct_chat_presence.h"
#include "chat/screen/chat_screen_parts.h"
#include "chat/views/chat_input_bar_vorn_view.h"
#include "social/chats/chat_facades.h"
#include "social/direct/screen/conversation_screen_parts.h"
#include "social/direct/service/direct_chat_service.h"
#include "ui/lists/list_view.h"
#include "ui/popups/popup_message.h"

namespace social {

/// The screen of one conversation (template `DirectChatView`). It binds the chat module's views to a
/// SocialDirectChatController, which the service owns.
class CreateChatView_SocialService final : public CreateChatViewComponent {
public:
    static const engine::TypeOf<CreateChatView_SocialService> type;

    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Social; }
    void OnBack() override;
    void OnSend() override;
    void OnDestroy() override;

private:
    enum class Scroll { Follow, Hold, ToBottom };

    // Opening and state
    void Operation() override;
    void ReadChat() override {}  // receipts do that
    void CreateNewMessageWithoutAdjustChunk(const CachedMessage&) override {}
    void SetupMessages();
    void Subscribe();
    engine::Task<> CheckFriendship();
    void OnConversationAccepted(const DirectChatConversationDto& conversation);
    void ApplyRoomState();
    void ApplyConfiguration();
    void ApplyReactionChoices();
    void RefreshEmptyState();
    void RefreshTimeline(Scroll scroll);
    bool CanWrite() const { return directChat_->IsFeatureEnabled() && !chat_->IsReadOnly(); }
    const DirectChatConfigurationDto& Settings() const { return directChat_->Configuration.Current; }

    // The peer's status line
    int PeerId() const { return std::atoi(Id().c_str()); }
    void SubscribePresence();
    void OnPresence(const std::string& name, const engine::Json& payload);
    void RefreshPeerStatus();
    engine::Task<> Tick();
    engine::Task<> RefreshReceiptState();

    // The player's gestures, in create_chat_view_social_gestures.cpp
    void SubscribeToList();
    void SubscribeToComposer();
    engine::Task<> LoadNewest();
    engine::Task<> LoadPage(std::optional<chat::ChatServerMessageId> boundary, chat::ChatHistoryDirection direction);
    void OnAtBottomChanged(bool atBottom);
    void SyncAtBottom();
    engine::Task<> JumpToReplyTarget(std::string id);
    engine::Task<> Send(engine::Task<> sending);
    void OnStartChat();
    void OnStickerButtonClicked();
    engine::Task<> ShowStickers();
    void OnReplyClicked(std::string id);
    void OnEditClicked(std::string id);
    void OnEditingEnded();
    void EndReplyOrEdit();
    void ShowReplyBar();
    void ConfirmDeletion(std::vector<std::string> ids);
    void OnDeleteForMeClicked(std::string id);
    void ShowDeleteConfirmation(const std::vector<std::string>& ids, std::string question);
    engine::Task<> Delete(std::vector<std::string> ids, bool forBothSides);
    void OnReportClicked(std::string id);
    void OpenPeerProfile();

    engine::Ref<chat::ChatMessageListVornView> messageList;
    engine::Ref<chat::ChatInputBarVornView> inputBar;
    engine::Ref<chat::ChatStickerPickerVornView> stickerPicker;
    engine::Ref<engine::Node> readOnlyNotice, emptyState, loadingState, failedState, chatTurnedOffOverlay, mutedIcon;
    engine::Ref<engine::Label> readOnlyNoticeText, peerStatus;
    engine::Ref<engine::Button> startChatButton, retryButton;
    engine::Ref<SocialChatReportReasonView> reportReasons;
    engine::Ref<SocialChatPhoneNumberGate> phoneNumberGate;

    engine::Ref<DirectChatService> directChat_;
    engine::Ref<SocialDirectChatController> chat_;
    chat::ChatMessageActionsPresenter actions_{.CanDeleteOwnMessages = true, .CanDeleteMessagesForMe = true};
    std::optional<chat::ChatReactionChoices> reactionChoices_;
    std::optional<chat::ChatTimelinePresenter> rows_;
    std::optional<chat::IncrementalChatTimelinePresenter> timeline_;
    chat::ShopChatStickerRenderer stickerRenderer_;
    chat::GeneralPurposeChatStickerInventoryProvider stickerInventory_;
    std::optional<DirectChatTyping> typing_;
    std::optional<chat::DirectChatPresence::State> peerPresence_;

    ui::ListState stateWithoutMessages_ = ui::ListState::Loading;
    std::string textBeforeEditing_;
    engine::Ref<ui::Popup_Message> deleteConfirmation_;
    bool paging_ = false;  // also during a jump to a quoted message
    bool loadingStickers_ = false, hasSentMessageInChat_ = false, closing_ = false;
};

}  // namespace social
