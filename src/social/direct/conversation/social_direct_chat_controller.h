#pragma once
#include "chat/application/message_use_cases.h"
#include "chat/presenters/chat_presentations.h"
#include "chat/runtime/chat_adapters.h"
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
    void ShowReactionFailed() { chat::ShowChatToast("chat.toast.reaction_failed"); }
    void ShowDeletedForMe(bool succeeded);

    chat::DeleteChatMessageToastOutputPort deleteToasts;
    chat::ReportChatMessageToastOutputPort reportToasts;
};

/// One conversation: its timeline, kept in the server's order, and all that the player does to it. It has no screen.
class SocialDirectChatController final : public chat::ChatObject, private chat::ChatSendingAvailabilityProvider {
public:
    static constexpr int PageSize = 30, MaxTimelineItems = 500;
    static constexpr int KeptNewestMessages = 30, DefaultDeleteBatchLimit = 100;
    using Ids = std::vector<std::string>;

    SocialDirectChatController(int conversationId, DirectChatMessageMapper mapper, DirectChatApi& api,
                               DirectChatReceipts& receipts);

    int ConversationId() const { return conversationId_; }
    chat::ChatParticipantId CurrentParticipantId() const { return me_.CurrentParticipantId(); }
    bool IsMine(const chat::ChatMessage& message) const { return message.AuthorId == CurrentParticipantId(); }
    const chat::ChatMessage* FindConfirmed(const std::string& id) const { return Session.FindConfirmed(id); }
    bool HasUnconfirmedMessages() const;

    // History
    void ShowKept(const DirectChatMessages& messages);
    DirectChatMessages NewestMessages() const;  // to keep for the next visit
    engine::Task<> LoadNewestAsync();
    engine::Task<chat::ChatPageNavigationResult> LoadPageAsync(chat::ChatServerMessageId boundary,
                                                               chat::ChatHistoryDirection direction);
    /// Applies what has changed since the last time; loads the newest page if that has not come yet.
    engine::Task<> CatchUpAsync();
    /// Loads the page of a quoted message. False when the server no longer has the message.
    engine::Task<bool> EnsureReplyTargetAsync(std::string id);
    void Apply(const DirectChatEvent& event);

    // State
    struct ConversationState {
        bool isFriend = true, peerDeleted = false;
        DirectChatPositions peerPositions;
    };
    void SetConversationState(const ConversationState& state);
    void SetSendingEnabled(bool enabled) { sendingEnabled_ = enabled; }
    void SetReactionsEnabled(bool enabled) { reactionsEnabled_ = enabled; }
    bool IsReadOnly() const { return !readOnlyExplanation_.empty(); }
    const std::string& ReadOnlyExplanation() const { return readOnlyExplanation_; }
    chat::ChatMessageReceipt ReceiptOf(const chat::ChatMessage& message) const;

    // Actions, in social_direct_chat_actions.cpp
    engine::Task<> SendTextAsync(std::string text);
    /// A text beyond the limit goes as several messages, of which the first carries the quote.
    engine::Task<> SendLongTextAsync(const std::string& text, int limit);
    engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug);
    bool BeginReply(const std::string& id);
    void CancelReply() { replyingTo_.reset(); }
    const std::optional<chat::ChatMessageReply>& ReplyingTo() const { return replyingTo_; }
    bool BeginEditing(const std::string& id);
    void CancelEditing();
    bool IsEditing() const { return composer_.IsEditing(); }
    const std::string& EditingDraft() const { return composer_.DraftText(); }
    engine::Task<> SubmitEditAsync(std::string text);
    engine::Task<> DeleteAsync(chat::ChatMessage message) { return delete_.DeleteAsync(std::move(message)); }
    engine::Task<> DeleteForMeAsync(Ids ids, int batchLimit);
    engine::Task<> DeleteForEveryoneAsync(Ids ids, int batchLimit);
    engine::Task<> ReactAsync(std::string id, std::string reaction);
    engine::Task<> ReportWithReasonAsync(chat::ChatMessage message, std::string explanation);

    chat::ChatSession Session{{PageSize, MaxTimelineItems}};
    engine::Event<> ReadOnlyChanged, PeerPositionsChanged;
    engine::Event<> EditingEnded;  // also when its message goes
    engine::Event<const DirectChatApiException&> Refused;

private:
    chat::ChatSendingAvailability Availability() const override;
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
    std::optional<chat::ChatMessageReply> TakeReply() { return std::exchange(replyingTo_, std::nullopt); }
    engine::Task<> SortWhenSent(engine::Task<> sending);
    std::vector<Ids> Batches(const Ids& ids, int batchLimit) const;

    int conversationId_;
    DirectChatMessageMapper mapper_;
    DirectChatApi& api_;
    DirectChatReceipts& receipts_;
    DirectChatGateway gateway_{conversationId_, api_, mapper_};
    SocialDirectChatOutput output_;

    chat::FixedChatParticipantProvider me_{{mapper_.me.Id}};
    chat::UniqueChatClientMessageIdProvider clientIds_;
    chat::ConfigurableChatPhoneVerificationProvider phone_{true};
    chat::ChatComposerState composer_;
    chat::SendTextMessageUseCase sendText_{{Session, gateway_, me_, clientIds_, phone_, output_, *this}};
    chat::SendStickerMessageUseCase sendSticker_{{Session, gateway_, me_, clientIds_, phone_, output_, *this}};
    chat::EditChatMessageUseCase edit_{Session, gateway_, me_, output_, *this};
    chat::DeleteChatMessageUseCase delete_{Session, gateway_, me_, output_.deleteToasts};
    chat::LoadPreviousChatMessagesUseCase loadPrevious_{Session, gateway_};
    chat::LoadNextChatMessagesUseCase loadNext_{Session, gateway_};

    std::map<std::string, DirectChatMessageDto> known_;  // the server's last form of each message
    std::optional<DirectChatFeedCursor> changesCursor_;
    std::string loadedUpTo_;  // the newest page's last message; what is older comes by paging only
    std::string editingId_;
    std::optional<chat::ChatMessageReply> replyingTo_;
    std::string readOnlyExplanation_;
    DirectChatPositions peerPositions_;
    bool sendingEnabled_ = true, reactionsEnabled_ = true;
};

}  // namespace social
