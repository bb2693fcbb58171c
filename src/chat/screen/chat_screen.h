#pragma once
#include "chat/runtime/chat_conversation.h"
#include "chat/screen/chat_screen_parts.h"
#include "chat/views/chat_input_bar_vorn_view.h"
#include "engine/kernel/once_a_frame.h"

namespace chat {

/// All of a chat below its header (template Chat_Views): it shows a `ChatConversation`, pages through it, and turns the
/// player's gestures into what the conversation does. The chat's own screen adds what only that chat has, through the
/// views' events.
class ChatScreen final : public engine::Component {
public:
    static const engine::TypeOf<ChatScreen> type;

    /// Call it once, when all that the conversation needs is there.
    void Show(ChatConversation& chat);
    /// In place of the player's inventory.
    void SetStickerInventory(engine::Own<ChatStickerInventoryProvider> stickers) { inventory_ = std::move(stickers); }
    ChatMessageListVornView& List() const { return *messageList; }
    ChatInputBarVornView& InputBar() const { return *inputBar; }
    ChatStickerPickerVornView& StickerPicker() const { return *stickerPicker; }

    /// True when the player can't write without a phone number, and has been told so.
    engine::Callback<bool()> lacksPhoneNumber;
    engine::Callback<void()> openStickers;  // in place of the picker
    engine::Event<> Sending;                // a message is about to go out

    void LoadNewest();
    /// After a change that the conversation doesn't announce: what may be written and done, and what has been read.
    void Refresh();
    /// The signs for an empty chat and for a first page that is loading or has failed.
    void SetListStateShown(bool shown);
    void SendTyped();
    void SendText(std::string text);
    void SendSticker(const ChatStickerOption& sticker);
    /// Without a question it asks the conversation's. Messages that the timeline doesn't hold are skipped.
    void AskToDelete(std::vector<std::string> ids, std::optional<ChatDeletionQuestion> question = {});

private:
    enum class Scroll {
        Follow,    // stays at the bottom if it is there
        Hold,      // nothing moves, whatever is loaded
        ToBottom,  // goes there
    };

    bool CloseOnTop();
    void SubscribeToChat();
    bool IsInSight() const;
    engine::Task<> FollowDays();
    void SubscribeToList();
    void SubscribeToComposer();
    bool LacksPhoneNumber() const { return lacksPhoneNumber.Alive() && lacksPhoneNumber(); }
    engine::Task<> ReportFailure(engine::Task<> work, std::string what);

    // History
    void RefreshTimeline(Scroll scroll);
    void ShowNews();
    /// The reader is at the end, or follows what was missed.
    bool FollowsNews() const;
    void RefreshEmptyState();
    engine::Task<> LoadNewestAsync();
    engine::Task<> LoadPage(std::optional<ChatServerMessageId> boundary, ChatHistoryDirection direction);
    engine::Task<> Navigate(ChatServerMessageId boundary, ChatHistoryDirection direction);
    engine::Task<> OnReplyTargetClicked(std::string id);
    engine::Task<> RevealReplyTarget(std::string id);
    void OnScrolledToTop();
    void OnAtBottomChanged(bool atBottom);
    void SyncAtBottom();

    // Writing
    void OnComposerChanged();
    void RefreshComposer();
    engine::Task<> FinishSending(engine::Task<> sending);
    void OnReplyCancelled();
    void OnStickerButtonClicked();
    engine::Task<> ShowStickers();

    // Message actions
    void OnEditClicked(std::string id);
    void OnReplyClicked(std::string id);
    engine::Task<> ConfirmAndDelete(ChatMessages messages, ChatDeletionQuestion question);

    engine::Ref<ChatMessageListVornView> messageList;
    engine::Ref<ChatInputBarVornView> inputBar;
    engine::Ref<ChatStickerPickerVornView> stickerPicker;
    engine::Ref<engine::Node> emptyState, loadingState, failedState;
    engine::Ref<engine::Button> retryButton;

    engine::Ref<ChatConversation> chat_;
    std::optional<IncrementalChatTimelinePresenter> timeline_;
    std::optional<ChatReactionChoices> reactionChoices_;
    ShopChatStickerRenderer stickerRenderer_;
    engine::Own<ChatStickerInventoryProvider> inventory_;

    engine::OnceAFrame showNews_{{this, &ChatScreen::ShowNews}};
    bool scrollsToNews_ = false;
    bool isPaging_ = false, isLoadingStickers_ = false, isAskingToDelete_ = false;
    bool showsListState_ = true;
};

}  // namespace chat
