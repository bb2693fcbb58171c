#pragma once
#include "chat/runtime/chat_feature_bootstrap.h"
#include "chat/screen/chat_screen_parts.h"
#include "chat/views/chat_input_bar_vorn_view.h"

namespace chat {

/// The clan chat's screen: binds the views of Chat_Views to the context of a ChatFeatureBootstrap. One operation runs
/// at a time; what is asked for meanwhile is ignored, except for reports, reactions and catching up.
class ChatScreenVornBinder final : public engine::Component {
public:
    static const engine::TypeOf<ChatScreenVornBinder> type;
    /// In place of the player's inventory.
    void SetStickerInventory(engine::Own<ChatStickerInventoryProvider> provider) {
        stickerInventoryProvider_ = std::move(provider);
    }
    void OnStart() override;

private:
    using Operation = engine::Callback<engine::Task<>()>;
    enum class Scroll {
        Follow,    // stays at the bottom if it is there
        Hold,      // nothing moves, whatever is loaded
        ToBottom,  // goes there
    };

    void EnsureContext();
    void Subscribe();
    void SubscribeToList();
    void SubscribeToComposer();
    engine::Task<> RunOperationAsync(Operation operation, Scroll scroll);
    void RefreshTimeline(Scroll scroll);
    void ShowListState();

    // History
    void LoadNewest();
    void OnScrolledToTop();
    void OnAtBottomChanged(bool atBottom);
    void OnScrollToBottomClicked();
    void OnReplyTargetClicked(std::string id);
    engine::Task<> LoadPage(ChatServerMessageId boundary, ChatHistoryDirection direction);
    void OnApplicationPause(bool paused);
    void StartResumeHistory();

    // Composer
    void ApplyComposerPresentation();
    bool RefuseWithoutPhone();
    void OnSendClicked();
    engine::Task<> SendText(SendTextMessageCommand command);
    engine::Task<> SendSticker(ChatStickerOption option);
    engine::Task<> FinishSending(engine::Task<> sending);
    engine::Task<> SaveEdit(EditChatMessageCommand command);
    void OnReplyClicked(std::string id);
    void OnEditClicked(std::string id);
    void EndEditing();
    void OnReplyCancelled();
    void OnStickerButtonClicked();
    engine::Task<> LoadAndShowStickerPickerAsync();

    // Message actions
    void OnReportClicked(std::string id);
    engine::Task<> ConfirmAndDelete(std::vector<std::string> ids, bool isSelection);
    engine::Task<> DeleteSelectedAsync(ChatMessages messages);
    engine::Task<> LoadReactionChoicesAsync();
    void OnReactionClicked(std::string id, std::string reaction);

    engine::Ref<ChatFeatureBootstrap> bootstrap;  // when empty, the one on this node or above
    bool loadNewestOnStart = true;
    engine::Ref<ChatMessageListVornView> messageList;
    engine::Ref<ChatInputBarVornView> inputBar;
    engine::Ref<ChatStickerPickerVornView> stickerPicker;
    engine::Ref<engine::Node> emptyState, loadingState, failedState;
    engine::Ref<engine::Button> retryButton;

    engine::Ref<ChatFeatureRuntimeContext> context_;
    ShopChatStickerRenderer stickerRenderer_;
    engine::Own<ChatStickerInventoryProvider> stickerInventoryProvider_;
    std::optional<IncrementalChatTimelinePresenter> timeline_;
    std::optional<ChatReactionChoices> reactionChoices_;
    std::optional<ChatMessage> editingMessage_, replyingTo_;
    std::string textBeforeEditing_;
    int operationsInFlight_ = 0;
    Scroll scrollOnChange_ = Scroll::Follow;
    bool deleteConfirmationInFlight_ = false, stickerInventoryLoadInFlight_ = false;
    bool resumeHistoryPending_ = false, reactionChoicesRequested_ = false;
};

}  // namespace chat
