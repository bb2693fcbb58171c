#pragma once
#include "chat/application/chat_ports.h"

/// Sending, receiving and what a player does to a message. What the use cases are given must outlive them; their tasks
/// end with them. A message that doesn't allow the action fails the task with std::logic_error.
namespace chat {

/// Throws std::invalid_argument unless the sticker has a currency and a slug.
void RequireSendableSticker(int currencyId, const std::string& currencyName, const std::string& slug);

struct SendTextMessageCommand {
    std::string Text;
    std::optional<ChatMessageReply> ReplyTo = {};
    std::optional<ChatClientMessageId> SentBeforeAs = {};  // its first sending had no answer
    bool Continues = false;                                // the text before it
};

struct SendStickerMessageCommand {
    int StickerCurrencyId = 0;
    std::string StickerCurrencyName, StickerSlug;
    std::optional<ChatMessageReply> ReplyTo;
};

struct EditChatMessageCommand {
    ChatMessage Message;
    std::string Text;
};

struct ReactToChatMessageCommand {
    ChatServerMessageId MessageId;
    std::string Reaction;
};

struct ChatSendingPorts {
    ChatSession& session;
    ChatMessageGateway& gateway;
    const ChatParticipantProvider& participantProvider;
    ChatClientMessageIdProvider& clientMessageIdProvider;
    const ChatPhoneVerificationProvider& phoneVerificationProvider;
    ChatSendingRequirementOutputPort& outputPort;
    const ChatSendingAvailabilityProvider& sendingAvailabilityProvider;
};

/// Shows a message as pending at once, then confirms it or marks it as failed. A gateway's error also fails the task.
class ChatSendingUseCase : public ChatObject {
public:
    explicit ChatSendingUseCase(ChatSendingPorts ports) : ports_(ports) {}

protected:
    /// Nothing when the player may not send; the output port has been told why.
    std::optional<ChatMessage> AddPending(ChatMessageContent content, const std::optional<ChatMessageReply>& reply,
                                          const std::optional<ChatClientMessageId>& sentBeforeAs = {});
    engine::Task<> ApplyResponse(ChatClientMessageId id, engine::Task<SendChatMessageResult> response);

    ChatSendingPorts ports_;
};

class SendTextMessageUseCase final : public ChatSendingUseCase {
public:
    using ChatSendingUseCase::ChatSendingUseCase;
    engine::Task<> SendTextAsync(SendTextMessageCommand command);
};

class SendStickerMessageUseCase final : public ChatSendingUseCase {
public:
    using ChatSendingUseCase::ChatSendingUseCase;
    engine::Task<> SendStickerAsync(SendStickerMessageCommand command);
};

class ChatComposerState {
public:
    bool IsEditing() const { return !draftText_.empty(); }
    const std::string& DraftText() const { return draftText_; }
    void StartEditing(std::string draftText);
    void CancelEditing() { draftText_.clear(); }

private:
    std::string draftText_;
};

struct BeginEditingChatMessageUseCase {
    ChatComposerState& composerState;
    const ChatParticipantProvider& participantProvider;
    void BeginEditing(const ChatMessage& message) const;
};

/// The timeline changes only once the server has accepted the new text.
class EditChatMessageUseCase final : public ChatObject {
public:
    EditChatMessageUseCase(ChatSession& session, ChatEditGateway& gateway,
                           const ChatParticipantProvider& participantProvider, EditChatMessageOutputPort& outputPort,
                           const ChatSendingAvailabilityProvider& sendingAvailabilityProvider)
        : session_(session),
          gateway_(gateway),
          participantProvider_(participantProvider),
          outputPort_(outputPort),
          sendingAvailabilityProvider_(sendingAvailabilityProvider) {}
    /// True when the edit was accepted.
    engine::Task<bool> EditAsync(EditChatMessageCommand command);

private:
    ChatSession& session_;
    ChatEditGateway& gateway_;
    const ChatParticipantProvider& participantProvider_;
    EditChatMessageOutputPort& outputPort_;
    const ChatSendingAvailabilityProvider& sendingAvailabilityProvider_;
};

class DeleteChatMessageUseCase final : public ChatObject {
public:
    DeleteChatMessageUseCase(ChatSession& session, ChatDeletionGateway& gateway,
                             const ChatParticipantProvider& participantProvider,
                             DeleteChatMessageOutputPort& outputPort)
        : session_(session), gateway_(gateway), participantProvider_(participantProvider), outputPort_(outputPort) {}
    engine::Task<> DeleteAsync(ChatMessage message);

private:
    ChatSession& session_;
    ChatDeletionGateway& gateway_;
    const ChatParticipantProvider& participantProvider_;
    DeleteChatMessageOutputPort& outputPort_;
};

/// Shows the reaction at once, and takes it back if the server doesn't accept it. The same reaction again withdraws it.
/// A tap during the request is shown, too, and sent after it.
class ReactToChatMessageUseCase final : public ChatObject {
public:
    ReactToChatMessageUseCase(ChatSession& session, ChatReactionGateway& gateway,
                              ReactToChatMessageOutputPort& outputPort)
        : session_(session), gateway_(gateway), outputPort_(outputPort) {}
    engine::Task<> ReactAsync(ReactToChatMessageCommand command);

private:
    void ShowMine(const ChatServerMessageId& id, const std::string& reaction);
    ReactToChatMessageToServerCommand CommandFor(const ChatServerMessageId& id, const std::string& wanted,
                                                 const std::string& known) const;

    ChatSession& session_;
    ChatReactionGateway& gateway_;
    ReactToChatMessageOutputPort& outputPort_;
    std::map<ChatServerMessageId, std::string> wanted_;  // of messages with a request under way
};

class ReportChatMessageUseCase final : public ChatObject {
public:
    ReportChatMessageUseCase(ChatReportGateway& gateway, const ChatParticipantProvider& participantProvider,
                             ReportChatMessageOutputPort& outputPort)
        : gateway_(gateway), participantProvider_(participantProvider), outputPort_(outputPort) {}
    engine::Task<> ReportAsync(ChatMessage message);

private:
    ChatReportGateway& gateway_;
    const ChatParticipantProvider& participantProvider_;
    ReportChatMessageOutputPort& outputPort_;
};

struct CopyChatMessageUseCase {
    ChatClipboardGateway& clipboardGateway;
    CopyChatMessageOutputPort& outputPort;
    void Copy(const std::string& text) const;
};

}  // namespace chat
