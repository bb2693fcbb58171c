#pragma once
#include "chat/application/history_use_cases.h"
#include "social/direct/api/direct_chat_api.h"

/// One conversation's server, in the terms of the chat module.
namespace social {

struct SocialChatParticipant {
    int Id = 0;
    std::string Name, AvatarId;
};

struct DirectChatMessageMapper {
    SocialChatParticipant me;
    std::optional<SocialChatParticipant> peer;
    std::string peerTheme;
    engine::Callback<std::string(const std::string& name)> stickerSlugOfName;  // empty for one that is unknown

    /// Nothing for a message that is deleted or has no content. `clientMessageId` replaces the message's own.
    std::optional<chat::ChatMessage> Map(const DirectChatMessageDto& message, std::string clientMessageId = "") const;
    chat::ChatMessages MapAll(const DirectChatMessages& messages) const;
    chat::ChatMessageReply ReplyTo(const chat::ChatMessage& message) const;

    /// The line in the list of chats.
    static std::string PreviewText(const DirectChatMessageDto& message);
    static std::string DeletedAccountName();
    static chat::ChatMessageReactions ReactionsOf(const DirectChatReactionCounts& counts, std::string mine) {
        return {{counts.begin(), counts.end()}, std::move(mine)};
    }

    std::optional<chat::ChatMessageContent> ToContent(const DirectChatMessageDto& message) const;
    chat::ChatMetadata Metadata(const DirectChatMessageDto& message) const;
    std::optional<chat::ChatMessageReply> ToReply(const DirectChatMessageDto& message) const;
    std::string NameOf(std::optional<int> playerId) const;
};

struct DirectChatTextChunks {
    /// Pieces of at most `limit` characters, cut after a space where one lies in a piece's second half. Joined, they
    /// are the text again. A blank text has none.
    static std::vector<std::string> Split(const std::string& text, int limit);
};

/// Sends go out one after another, so that they reach the server in the order in which they were written.
class DirectChatGateway final : public chat::ChatObject,
                                public chat::ChatMessageGateway,
                                public chat::ChatHistoryGateway,
                                public chat::ChatEditGateway,
                                public chat::ChatDeletionGateway,
                                public chat::ChatReactionGateway,
                                public chat::ChatReportGateway {
public:
    static constexpr std::array<double, 3> RetryDelays{1, 2, 4};
    static constexpr const char* ReportReason = "abuse";

    DirectChatGateway(int conversationId, DirectChatApi& api, const DirectChatMessageMapper& mapper)
        : conversationId_(conversationId), api_(api), mapper_(mapper) {}

    engine::Task<chat::SendChatMessageResult> SendTextAsync(chat::SendTextMessageToServerCommand command) override;
    engine::Task<chat::SendChatMessageResult> SendStickerAsync(
        chat::SendStickerMessageToServerCommand command) override;
    engine::Task<chat::ChatMessages> LoadHistoryAsync(chat::ChatHistoryQuery query) override;
    engine::Task<chat::EditChatMessageResult> EditAsync(chat::EditChatMessageToServerCommand command) override;
    engine::Task<chat::DeleteChatMessageResult> DeleteAsync(chat::DeleteChatMessageToServerCommand command) override;
    engine::Task<chat::ReactToChatMessageResult> ReactAsync(chat::ReactToChatMessageToServerCommand command) override;
    engine::Task<chat::ReportChatMessageResult> ReportAsync(chat::ReportChatMessageToServerCommand command) override {
        return ReportWithText(command.ReportedMessageId.Value, "");
    }
    engine::Task<chat::ReportChatMessageResult> ReportWithText(std::string messageId, std::string text);

    /// The id under which a message waits in the timeline. It differs from the one that was sent after a conflict.
    std::string WaitingIdOf(const std::string& sentClientId) const;

    /// Known messages have changed: a page that was asked for before is out of date.
    void NoteChange() { ++changes_; }

    engine::Event<const DirectChatMessageDto&> MessageReceived;
    engine::Event<const DirectChatApiException&> Refused;  // for good; a retry would not help

private:
    engine::Task<chat::SendChatMessageResult> Enqueue(DirectChatOutgoingMessage message,
                                                      const std::optional<chat::ChatServerMessageId>& replyTo,
                                                      bool continues = false);
    engine::Task<chat::SendChatMessageResult> SendInTurn(DirectChatOutgoingMessage message, bool continues);
    engine::Task<chat::SendChatMessageResult> SendAsync(DirectChatOutgoingMessage message);
    bool AmendForResend(DirectChatOutgoingMessage& message, const DirectChatApiException& refusal);
    void RefuseIfFinal(const DirectChatApiException& error);

    int conversationId_;
    DirectChatApi& api_;
    const DirectChatMessageMapper& mapper_;
    chat::ChatHistoryRequestQueue sendQueue_;
    bool hasSentLast_ = false;
    int changes_ = 0;
    std::map<std::string, std::string> waitingIdsByRenewedId_;
};

}  // namespace social
