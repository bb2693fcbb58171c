#pragma once
#include "chat/runtime/chat_conversation.h"
#include "social/direct/conversation/direct_chat_gateway.h"
#include "social/direct/service/direct_chat_inbox.h"

namespace social {

/// A conversation's outcomes, as toasts. They need no screen, since a conversation may outlive its screen.
struct SocialDirectChatOutput final : chat::ChatSendingRequirementOutputPort, chat::EditChatMessageOutputPort {
    void ShowPhoneRegistrationRequired() override {}  // the screen's gate lets nothing through
    void ShowChatSendingDisabled(const std::string& explanation) override;
    void ShowChatEditingDisabled(const std::string& explanation) override { ShowChatSendingDisabled(explanation); }
    void ShowEditFailed(const chat::ChatServerMessageId&) override { chat::ShowChatToast("chat.toast.edit_failed"); }
    void ShowStickerNotOwned() { chat::ShowChatToast("direct_chat.toast.sticker_not_owned"); }
    void ShowDeletedForMe(bool succeeded);

    chat::DeleteChatMessageToastOutputPort deleteToasts;
    chat::ReactToChatMessageToastOutputPort reactToasts;
    chat::ReportChatMessageToastOutputPort reportToasts;
};

/// A direct conversation, whose timeline is kept in the server's order.
class SocialDirectChatController final : public chat::ChatConversation, private chat::ChatSendingAvailabilityProvider {
public:
    static constexpr int PageSize = 30, MaxTimelineItems = 500;
    static constexpr int KeptNewestMessages = 30, DefaultDeleteBatchLimit = 100;
    using Ids = std::vector<std::string>;

    SocialDirectChatController(int conversationId, DirectChatMessageMapper mapper, DirectChatApi& api,
                               DirectChatReceipts& receipts);

    int ConversationId() const { return conversationId_; }
    static std::string NameFor(int conversationId) { return fmt::format("direct {}", conversationId); }

    // History
    void ShowKept(const DirectChatMessages& messages);
    DirectChatMessages NewestMessages() const;  // to keep for the next visit
    engine::Task<chat::ChatPageNavigationResult> LoadPageAsync(chat::ChatServerMessageId boundary,
                                                               chat::ChatHistoryDirection direction) override;
    /// Applies what has changed since the last time; loads the newest page if that has not come yet. After a failure
    /// it goes on asking while the conversation is shown.
    engine::Task<> CatchUpAsync();
    engine::Task<bool> EnsureReplyTargetAsync(std::string id) override;
    void Apply(const DirectChatEvent& event);

    // State
    struct ConversationState {
        bool isFriend = true, iEndedFriendship = false, peerDeleted = false;
        DirectChatPositions peerPositions;
    };
    void SetConversationState(const ConversationState& state);
    /// The server's switches and limits.
    void Configure(const DirectChatConfigurationDto& settings);
    bool IsReadOnly() const { return !readOnlyExplanation_.empty(); }
    const std::string& ReadOnlyExplanation() const { return readOnlyExplanation_; }
    chat::ChatSendingAvailability Availability() const override;
    chat::ChatMessageReceipt ReceiptOf(const chat::ChatMessage& message) const override;

    // Actions, in social_direct_chat_actions.cpp
    bool BeginEditing(const std::string& id) override;
    engine::Task<> SendTypedTextAsync(std::string text) override;
    engine::Task<> SendTextAsync(std::string text, bool continues = false);
    /// A text beyond the limit goes as several messages, of which the first carries the quote. After one that fails the
    /// rest stays here.
    engine::Task<> SendLongTextAsync(const std::string& text, int limit);
    engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) override;
    chat::ChatDeletionQuestion AskBeforeDeleting(const chat::ChatMessages& messages) const override;
    engine::Task<> DeleteMessagesAsync(chat::ChatMessages messages, bool forEverybody) override;
    engine::Task<> DeleteAsync(chat::ChatMessage message) { return delete_.DeleteAsync(std::move(message)); }
    engine::Task<> DeleteForMeAsync(Ids ids, int batchLimit);
    engine::Task<> DeleteForEveryoneAsync(Ids ids, int batchLimit);
    engine::Task<> ReactAsync(std::string id, std::string reaction) override;
    engine::Task<> ReportWithReasonAsync(chat::ChatMessage message, std::string explanation);

    engine::Event<> ReadOnlyChanged, PeerPositionsChanged;
    engine::Event<const DirectChatApiException&> Refused;

private:
    engine::Task<> LoadNewestPage() override;
    engine::Task<> FetchNewestPage();
    engine::Task<> FetchChanges();
    /// Awaits what fetches the missing messages.
    engine::Task<> CloseGap(engine::Task<> fetching);
    engine::Task<> KeepCatchingUp();
    bool HasGap() const { return closedGaps_ < gaps_; }
    /// All that has come, unless something before it is missing, or the game is in the background.
    void MarkRead();
    engine::Task<bool> EditAsync(chat::EditChatMessageCommand command) override;
    chat::ChatMessageReply QuoteOf(const chat::ChatMessage& message) const override { return mapper_.ReplyTo(message); }
    void Remember(const DirectChatMessageDto& message);
    void Receive(const DirectChatMessageDto& message);
    void Replace(const DirectChatMessageDto& message);
    void Remove(const Ids& ids);
    void ApplyChange(const DirectChatMessageDto& message);
    void SetReactions(const std::string& id, chat::ChatMessageReactions reactions);
    std::string MyReactionTo(const std::string& id) const;
    void MovePeerPositions(const DirectChatPositions& positions);
    void SetReadOnly(std::string explanation);
    void OnRefused(const DirectChatApiException& refusal);
    std::string NotFriendsExplanation() const;
    engine::Task<> SortWhenSent(engine::Task<> sending);
    std::vector<Ids> Batches(const Ids& ids, int batchLimit) const;

    int conversationId_;
    DirectChatMessageMapper mapper_;
    DirectChatApi& api_;
    DirectChatReceipts& receipts_;
    DirectChatGateway gateway_{conversationId_, api_, mapper_};
    SocialDirectChatOutput output_;

    chat::ConfigurableChatPhoneVerificationProvider phone_{true};
    const chat::ChatSendingPorts sending_{Session, gateway_, participant_, ClientMessageIdProvider,
                                          phone_,  output_,  *this};
    chat::SendTextMessageUseCase sendText_{sending_};
    chat::SendStickerMessageUseCase sendSticker_{sending_};
    chat::EditChatMessageUseCase edit_{Session, gateway_, participant_, output_, *this};
    chat::DeleteChatMessageUseCase delete_{Session, gateway_, participant_, output_.deleteToasts};
    chat::ReactToChatMessageUseCase react_{Session, gateway_, output_.reactToasts};
    chat::LoadPreviousChatMessagesUseCase loadPrevious_{Session, gateway_};
    chat::LoadNextChatMessagesUseCase loadNext_{Session, gateway_};
    chat::LoadQuotedChatMessageUseCase loadQuoted_{Session, gateway_};

    std::map<std::string, DirectChatMessageDto> known_;  // the server's last form of each message
    std::optional<DirectChatFeedCursor> changesCursor_;
    std::string loadedUpTo_;         // the newest page's last message; what is older comes by paging only
    int gaps_ = 1, closedGaps_ = 0;  // times at which messages may have been missed; the first is the last visit's end
    bool isCatchingUp_ = false;
    std::string readOnlyExplanation_;
    DirectChatPositions peerPositions_;
    int deleteBatchLimit_ = DefaultDeleteBatchLimit;
    bool iEndedFriendship_ = false;
    bool sendingEnabled_ = true, reactionsEnabled_ = true;
};

}  // namespace social
