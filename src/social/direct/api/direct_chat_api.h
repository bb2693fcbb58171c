#pragma once
#include "chat/application/chat_ports.h"
#include "foundation/util/utility.h"
#include "social/direct/api/direct_chat_records.h"

namespace social {

struct DirectChatErrorCodes {
    static constexpr const char *ChatDisabled = "chat_disabled", *StickersDisabled = "stickers_disabled",
                                *ReactionsDisabled = "reactions_disabled", *EditingDisabled = "editing_disabled",
                                *NotFriends = "not_friends", *PeerUnavailable = "peer_unavailable",
                                *StickerNotOwned = "sticker_not_owned",
                                *ConversationNotFound = "conversation_not_found",
                                *MessageNotFound = "message_not_found", *ReplyNotFound = "reply_not_found",
                                *ClientMessageIdConflict = "client_msg_id_conflict",
                                *AlreadyReported = "already_reported", *NotSender = "not_sender",
                                *NotEditable = "not_editable", *CannotReportOwn = "cannot_report_own";
    // Raised by the client itself.
    static constexpr const char *ChatInactive = "chat_inactive", *UnreadableResponse = "unreadable_response";
};

struct DirectChatApiException : std::runtime_error {
    DirectChatApiException(int status, std::string code, std::string detail);

    bool Is(std::string_view code) const { return Code == code; }
    bool IsNetworkFailure() const { return Status < 1; }
    bool IsRateLimited() const { return Status == 429; }
    bool IsRetryable() const;

    int Status;  // 0 without a response
    std::string Code, Detail;
    std::string Explanation = {};  // for the player, in the server's words; empty when it gave none
};

/// By the server's clock, as the times of its messages are.
inline foundation::DateTime DirectChatNow() { return foundation::Utility::GetDateTimeUtc(); }

/// Where every change feed starts.
inline DirectChatFeedCursor FeedBeginning() { return {"1970-01-01T00:00:00Z", ""}; }

/// Awaits work that nobody else waits for, and logs its failure as a warning: "[DirectChat] `what`: reason".
engine::Task<> WarnOnFailure(engine::Task<> work, std::string what);
void WarnOfFailure(const std::string& what, const std::exception& error);

/// The calls below /api/chat/. Each fails with a DirectChatApiException; a blank response gives no record.
class DirectChatApi : public chat::ChatObject {
public:
    template <class T> using Record = engine::Task<std::optional<T>>;
    using Conversation = DirectChatConversationDto;
    using Message = DirectChatMessageDto;
    using Ids = std::vector<std::string>;
    struct PageQuery {
        int limit = 0;
        std::string cursor;  // not part of the page
        bool ascending = false;
    };

    Record<DirectChatConfigurationDto> GetConfigurationAsync();
    Record<std::vector<DirectChatReactionTypeDto>> GetReactionTypesAsync();
    Record<DirectChatSummaryDto> GetSummaryAsync();

    Record<DirectChatFeedDto<Conversation>> GetInboxChangesAsync(const DirectChatFeedCursor& cursor);
    Record<DirectChatPageDto<Conversation>> GetConversationsAsync(const PageQuery& page);
    Record<Conversation> OpenConversationAsync(int playerId);
    Record<Conversation> GetConversationAsync(int conversationId);
    Record<Conversation> SetMutedAsync(int conversationId, bool muted);
    Record<DirectChatReceiptResultDto> SendReceiptsAsync(int conversationId, const std::string& deliveredUpTo,
                                                         const std::string& readUpTo);

    Record<DirectChatPageDto<Message>> GetMessagesAsync(int conversationId, const PageQuery& page);
    Record<DirectChatFeedDto<Message>> GetMessageChangesAsync(int conversationId, const DirectChatFeedCursor& cursor);
    Record<Message> SendMessageAsync(int conversationId, const DirectChatOutgoingMessage& message);
    Record<Message> EditMessageAsync(int conversationId, const std::string& messageId, const std::string& body);
    Record<DirectChatDeleteResultDto> DeleteMessagesAsync(int conversationId, const Ids& messageIds);
    Record<DirectChatHideResultDto> HideMessagesAsync(int conversationId, const Ids& messageIds);
    Record<DirectChatReactionResultDto> SetReactionAsync(int conversationId, const std::string& messageId,
                                                         const std::string& reactionType);
    Record<DirectChatReactionResultDto> RemoveReactionAsync(int conversationId, const std::string& messageId);
    // These two give the response's text, which says nothing.
    engine::Task<std::string> DeleteMessageAsync(int conversationId, const std::string& messageId);
    engine::Task<std::string> ReportMessageAsync(int conversationId, const std::string& messageId,
                                                 const std::string& reason, const std::string& text);

protected:
    using Method = net::HTTPRequestType;
    /// The one road of all calls. Gives the body of a successful response.
    virtual engine::Task<std::string> Send(Method method, std::string path, engine::Json body) = 0;
    static DirectChatApiException ToException(int status, const std::string& body);

private:
    /// For a call that may be made twice: without an answer it is. By then a refusal with `doneCode` is a yes, since
    /// the first one had arrived.
    template <class T>
    engine::Task<T> UntilAnswered(engine::Callback<engine::Task<T>()> call, std::string doneCode = "");
    template <class T> Record<T> Read(Method method, std::string path, engine::Json body = engine::Json::Object());
};

class HttpDirectChatApi final : public DirectChatApi {
public:
    static constexpr const char* BasePath = "/api/chat/";
    static constexpr double RequestTimeout = 30;

    /// While `canSend` answers false, every call fails at once with "chat_inactive".
    explicit HttpDirectChatApi(engine::Callback<bool()> canSend = {}) : canSend_(std::move(canSend)) {}

private:
    using DirectChatHttpRequest = net::Request<std::string>;
    engine::Task<std::string> Send(Method method, std::string path, engine::Json body) override;
    engine::Task<std::string> SendAndRenewOnDenial(DirectChatHttpRequest request);

    engine::Callback<bool()> canSend_;
};

}  // namespace social
