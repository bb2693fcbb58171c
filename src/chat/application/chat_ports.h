#pragma once
#include "chat/application/chat_session.h"
#include "engine/kernel/task.h"

/// What the chat's use cases need of the world: gateways to a server, providers of state, and output ports for
/// outcomes. A gateway reports a refusal in its result, and has its own timeout.
namespace chat {

/// An engine object that may also be a plain member of its owner. Its tasks and callbacks end with it.
struct ChatObject : engine::Object {
    ~ChatObject() override { Retire(); }
};

// Requests to the server

struct SendTextMessageToServerCommand {
    ChatClientMessageId ClientMessageId;
    ChatParticipantId AuthorId;
    std::string Text;
    std::optional<ChatServerMessageId> ReplyToMessageId;
    bool Continues = false;  // the message before it, without which it makes no sense
};

struct SendStickerMessageToServerCommand {
    ChatClientMessageId ClientMessageId;
    ChatParticipantId AuthorId;
    int StickerCurrencyId = 0;
    std::string StickerCurrencyName, StickerSlug;
    std::optional<ChatServerMessageId> ReplyToMessageId;
};

struct EditChatMessageToServerCommand {
    ChatServerMessageId MessageId;
    ChatClientMessageId ClientMessageId;
    ChatParticipantId AuthorId;
    std::string Text;
};

struct DeleteChatMessageToServerCommand {
    ChatServerMessageId MessageId;
    ChatParticipantId AuthorId;
};

struct ReactToChatMessageToServerCommand {
    ChatServerMessageId MessageId;
    std::string Reaction;                                    // the tapped one, also when the tap withdraws it
    std::string Mine;                                        // the player's own afterwards; empty when it is withdrawn
    std::optional<ChatServerMessageId> NewerMessageId = {};  // the next one in the timeline, if there is any
};

enum class ChatReportReason { Inappropriate };

struct ReportChatMessageToServerCommand {
    ChatParticipantId ReporterId;
    ChatServerMessageId ReportedMessageId;
    ChatReportReason Reason = ChatReportReason::Inappropriate;
};

struct ChatHistoryQuery {
    ChatHistoryQuery(std::optional<ChatServerMessageId> offsetMessageId, ChatHistoryDirection direction, int limit)
        : OffsetMessageId(std::move(offsetMessageId)), Direction(direction), Limit(limit) {
        if (limit < 1) throw std::out_of_range("History limit must be positive.");
    }
    static ChatHistoryQuery Newest(const ChatHistorySettings& settings) {
        return {std::nullopt, ChatHistoryDirection::Previous, settings.NewestPageLimit};
    }
    static ChatHistoryQuery Previous(ChatServerMessageId offset, int limit) {
        return {std::move(offset), ChatHistoryDirection::Previous, limit};
    }
    static ChatHistoryQuery Next(ChatServerMessageId offset, int limit) {
        return {std::move(offset), ChatHistoryDirection::Next, limit};
    }

    std::optional<ChatServerMessageId> OffsetMessageId;  // not part of the page
    ChatHistoryDirection Direction;
    int Limit;
};

// Its responses

struct SendChatMessageResult {
    bool IsAccepted = false;
    /// With the command's client id. Without it, the pending message waits for the live confirmation.
    std::optional<ChatMessage> ConfirmedMessage;
    static SendChatMessageResult Accepted(std::optional<ChatMessage> message = {}) {
        return {true, std::move(message)};
    }
    static SendChatMessageResult Failed() { return {}; }
};

struct ChatActionResult {
    bool IsAccepted = false;
    static ChatActionResult Accepted() { return {true}; }
    static ChatActionResult Failed() { return {}; }
};
using EditChatMessageResult = ChatActionResult;
using DeleteChatMessageResult = ChatActionResult;
using ReactToChatMessageResult = ChatActionResult;

enum class ChatReportFailure { Other, AlreadyReported, Explained };  // Explained: the player has been told why

struct ReportChatMessageResult {
    bool IsAccepted = false;
    ChatReportFailure Failure = ChatReportFailure::Other;
    static ReportChatMessageResult Accepted() { return {true}; }
    static ReportChatMessageResult Failed(ChatReportFailure why = ChatReportFailure::Other) { return {false, why}; }
};

struct ChatReactionType {
    std::string Slug, Name, IconUrl;
};

// Gateways

struct ChatMessageGateway {
    virtual ~ChatMessageGateway() = default;
    virtual engine::Task<SendChatMessageResult> SendTextAsync(SendTextMessageToServerCommand command) = 0;
    virtual engine::Task<SendChatMessageResult> SendStickerAsync(SendStickerMessageToServerCommand command) = 0;
};

struct ChatHistoryGateway {
    virtual ~ChatHistoryGateway() = default;
    /// Confirmed messages, oldest first. A failure throws: an empty page means the end of the history.
    virtual engine::Task<ChatMessages> LoadHistoryAsync(ChatHistoryQuery query) = 0;
};

struct ChatEditGateway {
    virtual ~ChatEditGateway() = default;
    virtual engine::Task<EditChatMessageResult> EditAsync(EditChatMessageToServerCommand command) = 0;
};

struct ChatDeletionGateway {
    virtual ~ChatDeletionGateway() = default;
    virtual engine::Task<DeleteChatMessageResult> DeleteAsync(DeleteChatMessageToServerCommand command) = 0;
};

struct ChatReactionGateway {
    virtual ~ChatReactionGateway() = default;
    virtual engine::Task<ReactToChatMessageResult> ReactAsync(ReactToChatMessageToServerCommand command) = 0;
};

struct ChatReactionCatalogue {
    virtual ~ChatReactionCatalogue() = default;
    virtual engine::Task<std::vector<ChatReactionType>> LoadAsync() = 0;
};

struct ChatReportGateway {
    virtual ~ChatReportGateway() = default;
    virtual engine::Task<ReportChatMessageResult> ReportAsync(ReportChatMessageToServerCommand command) = 0;
};

struct ChatClipboardGateway {
    virtual ~ChatClipboardGateway() = default;
    virtual void Copy(const std::string& text) = 0;
};

// Providers, asked at the moment of use

struct ChatSendingAvailability {
    bool IsSendingEnabled = true;
    std::string DisabledExplanation;
    static ChatSendingAvailability Enabled() { return {}; }
    static ChatSendingAvailability Disabled(std::string explanation) {
        if (IsBlankText(explanation)) throw std::invalid_argument("Disabled chat sending requires an explanation.");
        return {false, std::move(explanation)};
    }
};

struct ChatParticipantProvider {
    virtual ~ChatParticipantProvider() = default;
    virtual ChatParticipantId CurrentParticipantId() const = 0;
};

struct ChatClientMessageIdProvider {
    virtual ~ChatClientMessageIdProvider() = default;
    virtual ChatClientMessageId Create() = 0;
};

struct ChatPhoneVerificationProvider {
    virtual ~ChatPhoneVerificationProvider() = default;
    virtual bool HasVerifiedPhoneNumber() const = 0;
};

struct ChatSendingAvailabilityProvider {
    virtual ~ChatSendingAvailabilityProvider() = default;
    virtual ChatSendingAvailability Availability() const = 0;
};

struct ChatHistoryAvailabilityProvider {
    virtual ~ChatHistoryAvailabilityProvider() = default;
    virtual bool IsHistoryReceivingActive() const = 0;
};

/// Who is online, for the dots on avatars.
struct ChatPresenceSource : ChatObject {
    /// Nothing for a player of whom the server has not reported.
    virtual std::optional<bool> IsOnline(int playerId) const = 0;
    engine::Event<> Changed;
};

// Output ports

struct ChatSendingRequirementOutputPort {
    virtual ~ChatSendingRequirementOutputPort() = default;
    virtual void ShowPhoneRegistrationRequired() = 0;
    virtual void ShowChatSendingDisabled(const std::string& explanation) = 0;
};

struct EditChatMessageOutputPort {
    virtual ~EditChatMessageOutputPort() = default;
    virtual void ShowEditFailed(const ChatServerMessageId& messageId) = 0;
    virtual void ShowChatEditingDisabled(const std::string& explanation) = 0;
};

struct DeleteChatMessageOutputPort {
    virtual ~DeleteChatMessageOutputPort() = default;
    virtual void ShowDeleteSucceeded(const ChatServerMessageId& messageId) = 0;
    virtual void ShowDeleteFailed(const ChatServerMessageId& messageId) = 0;
};

struct ReactToChatMessageOutputPort {
    virtual ~ReactToChatMessageOutputPort() = default;
    virtual void ShowReactionFailed(const ChatServerMessageId& messageId) = 0;
};

struct ReportChatMessageOutputPort {
    virtual ~ReportChatMessageOutputPort() = default;
    virtual void ShowReportSucceeded(const ChatServerMessageId& messageId) = 0;
    virtual void ShowReportFailed(const ChatServerMessageId& messageId, ChatReportFailure failure) = 0;
};

struct CopyChatMessageOutputPort {
    virtual ~CopyChatMessageOutputPort() = default;
    virtual void ShowCopySucceeded() = 0;
    virtual void ShowCopyFailed() = 0;
};

struct OpenChatUserProfileOutputPort {
    virtual ~OpenChatUserProfileOutputPort() = default;
    virtual void OpenProfile(int userId) = 0;
};

struct DonateCouponToClanMembersOutputPort {
    virtual ~DonateCouponToClanMembersOutputPort() = default;
    virtual void ShowCouponDonationUnavailable() = 0;
};

struct ScrollToNewestMessagesOutputPort {
    virtual ~ScrollToNewestMessagesOutputPort() = default;
    virtual void JumpViewportToBottom() = 0;
};

}  // namespace chat
