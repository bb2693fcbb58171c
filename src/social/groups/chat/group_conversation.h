#pragma once
#include "chat/runtime/chat_conversation.h"
#include "social/groups/chat/group_manager.h"

namespace social::groups {

/// What a tap on a message offers: anyone may report another's, and the leaders may delete any.
struct ReportMessageMenu {
    static engine::Task<bool> Delete(std::string groupId, std::string messageId);
    static engine::Task<> Report(std::string messageId);
};

/// A group's conversation. Messages go out over the social socket, whose protocol has no client ids.
class GroupConversation final : public chat::ChatConversation, private chat::ChatHistoryGateway {
public:
    explicit GroupConversation(std::string groupId);
    static std::string NameFor(const std::string& groupId) { return "group " + groupId; }

    /// The messages that the room keeps, oldest first.
    void ShowKept(const std::vector<CachedMessage>& messages);
    /// The picture of a gift; empty for any other message.
    std::string GiftOf(const std::string& messageId) const;

    chat::ChatSendingAvailability Availability() const override { return chat::ChatSendingAvailability::Enabled(); }
    engine::Task<chat::ChatPageNavigationResult> LoadPageAsync(chat::ChatServerMessageId boundary,
                                                               chat::ChatHistoryDirection direction) override;
    engine::Task<bool> EnsureReplyTargetAsync(std::string) override { co_return false; }
    engine::Task<> SendTypedTextAsync(std::string text) override;
    engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) override;
    engine::Task<> DeleteMessagesAsync(chat::ChatMessages messages, bool forEverybody) override;
    engine::Task<> ReactAsync(std::string, std::string) override { co_return; }

private:
    static constexpr int kMaxTimelineItems = 5000;  // the server gives only older pages, so nothing is trimmed

    void RegisterSocketIoEvents();
    /// Of another member or another phone of the player, or a notice.
    void Receive(const CachedMessage& message);
    /// The server's copy of a message that was sent from this device.
    void Acknowledge(const CachedMessage& message);
    /// The socket repeats nothing that was said while it was down. What was `sentBefore` must have arrived by now.
    engine::Task<> CatchUpAsync(chat::ChatMessages sentBefore);
    engine::Task<> SeeArrive(chat::ChatMessage message);
    void HandleMembershipLost();
    engine::Task<chat::ChatMessages> LoadHistoryAsync(chat::ChatHistoryQuery query) override;
    engine::Task<> LoadNewestPage() override;
    engine::Task<bool> EditAsync(chat::EditChatMessageCommand) override { co_return false; }
    chat::ChatMessage Map(const CachedMessage& message, std::optional<chat::ChatClientMessageId> clientId = {});
    chat::ChatMessages MapAll(const std::vector<CachedMessage>& messages);
    chat::ChatMessages MapNewest(const std::vector<CachedMessage>& messages);
    void Send(const std::string& text, chat::ChatMessageContent content);
    chat::ChatMessages Unanswered() const;
    static chat::ChatMessages::iterator CopyOf(const CachedMessage& message, chat::ChatMessages& unanswered);
    void RemoveDeleted(const chat::ChatMessages& shown, const chat::ChatMessages& newestPage);

    const std::string groupId_;
    std::map<std::string, std::string> giftPictures_;  // by message id
    int questionsAsked_ = 0, questionsAnswered_ = 0;   // on the social socket
    chat::LoadPreviousChatMessagesUseCase loadPrevious_{Session, *this};
};

}  // namespace social::groups
