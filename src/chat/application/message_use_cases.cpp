/*
 * Carries out what a player does with messages, from sending to copying. A sent message first
 * appears in the session as pending, then goes to the gateway, and the response settles it by its
 * client id. Reactions also show before the server answers and are taken back on a refusal, while
 * edits and deletions change the session once they are accepted. Broken preconditions throw; a
 * refusal marks the message failed or goes to an output port.
 */
#include "chat/application/message_use_cases.h"

#include <ranges>

namespace chat {

using engine::Task;

namespace {

void Require(bool allowed, const char* complaint) {
    if (!allowed) throw std::logic_error(complaint);
}

std::optional<ChatServerMessageId> QuotedId(const ChatMessage& message) {
    return message.Reply ? message.Reply->MessageId : std::nullopt;
}

/// A gateway's error counts as a refusal; a cancellation is passed on.
Task<bool> WasAccepted(Task<ChatActionResult> response) {
    try {
        co_return (co_await response).IsAccepted;
    } catch (const engine::Cancelled&) {
        throw;
    } catch (const std::exception&) {
        co_return false;
    }
}

}  // namespace

// An id below 1 counts as not given, and a name must then stand in: 0 with a name passes, 7
// without one passes, 0 without one throws.
void RequireSendableSticker(int currencyId, const std::string& currencyName, const std::string& slug) {
    if (currencyId < 1 && IsBlankText(currencyName))
        throw std::invalid_argument("Sticker currency id or name must be provided.");
    if (IsBlankText(slug)) throw std::invalid_argument("Sticker slug cannot be blank.");
}

// An empty result means that nothing was added and the player has been told why, so callers just
// stop. With sentBeforeAs the old client id is used again, by which the session replaces the
// failed copy.
std::optional<ChatMessage> ChatSendingUseCase::AddPending(ChatMessageContent content,
                                                          const std::optional<ChatMessageReply>& reply,
                                                          const std::optional<ChatClientMessageId>& sentBeforeAs) {
    if (const auto availability = ports_.sendingAvailabilityProvider.Availability(); !availability.IsSendingEnabled) {
        ports_.outputPort.ShowChatSendingDisabled(availability.DisabledExplanation);
        return {};
    }
    if (!ports_.phoneVerificationProvider.HasVerifiedPhoneNumber()) {
        ports_.outputPort.ShowPhoneRegistrationRequired();
        return {};
    }
    const ChatClientMessageId id = sentBeforeAs ? *sentBeforeAs : ports_.clientMessageIdProvider.Create();
    auto pending = ChatMessage::Pending(id, ports_.participantProvider.CurrentParticipantId(), std::move(content),
                                        ChatSentTime::Now(), reply);
    ports_.session.AddPending(pending);
    return pending;
}

// An error, cancellation included, marks the message failed before it goes on to the caller;
// otherwise the message would look as if it were still on its way.
Task<> ChatSendingUseCase::ApplyResponse(ChatClientMessageId id, Task<SendChatMessageResult> response) {
    ChatSession& session = ports_.session;
    SendChatMessageResult result;
    try {
        result = co_await response;
    } catch (...) {
        session.MarkPendingFailed(id);  // a late confirmation still replaces it
        throw;
    }
    // An accepted response without a ConfirmedMessage leaves the message pending until its
    // confirmation comes another way. Awaits is false when a live confirmation was faster or the
    // session has dropped the message, and the response then changes nothing.
    if (!result.IsAccepted)
        session.MarkPendingFailed(id);
    else if (result.ConfirmedMessage && session.Awaits(id))
        session.AddOrReconcileConfirmed(*result.ConfirmedMessage);
}

Task<> SendTextMessageUseCase::SendTextAsync(SendTextMessageCommand command) {
    const auto pending = AddPending(TextChatContent(command.Text), command.ReplyTo, command.SentBeforeAs);
    if (!pending) co_return;
    auto response = ports_.gateway.SendTextAsync(
        {pending->ClientMessageId, pending->AuthorId, command.Text, QuotedId(*pending), command.Continues});
    co_await ApplyResponse(pending->ClientMessageId, response);
}

Task<> SendStickerMessageUseCase::SendStickerAsync(SendStickerMessageCommand command) {
    // Checked before AddPending, so that an invalid command leaves no pending message behind.
    RequireSendableSticker(command.StickerCurrencyId, command.StickerCurrencyName, command.StickerSlug);
    const auto pending = AddPending(StickerChatContent(command.StickerSlug), command.ReplyTo);
    if (!pending) co_return;
    auto response =
        ports_.gateway.SendStickerAsync({pending->ClientMessageId, pending->AuthorId, command.StickerCurrencyId,
                                         command.StickerCurrencyName, command.StickerSlug, QuotedId(*pending)});
    co_await ApplyResponse(pending->ClientMessageId, response);
}

void ChatComposerState::StartEditing(std::string draftText) {
    if (IsBlankText(draftText)) throw std::invalid_argument("Draft text cannot be empty.");
    draftText_ = std::move(draftText);
}

void BeginEditingChatMessageUseCase::BeginEditing(const ChatMessage& message) const {
    // The checks all come before StartEditing, so a message that fails one leaves the draft as it
    // was.
    Require(message.ServerMessageId.has_value(), "Only confirmed messages can enter edit mode.");
    Require(message.AuthorId == participantProvider.CurrentParticipantId(),
            "Only the message author can edit this message.");
    Require(message.AsText(), "Only text messages can enter edit mode.");
    composerState.StartEditing(message.AsText()->Text);
}

Task<bool> EditChatMessageUseCase::EditAsync(EditChatMessageCommand command) {
    if (const auto availability = sendingAvailabilityProvider_.Availability(); !availability.IsSendingEnabled) {
        outputPort_.ShowChatEditingDisabled(availability.DisabledExplanation);
        co_return false;
    }
    const ChatMessage& message = command.Message;
    Require(message.ServerMessageId.has_value(), "Only confirmed messages can be edited.");
    Require(message.AuthorId == participantProvider_.CurrentParticipantId(),
            "Only the message author can edit this message.");
    Require(message.AsText(), "Only text messages can be edited.");
    // The request and the session both take their text from this content, so the timeline shows
    // what was sent.
    const TextChatContent content(command.Text);

    const ChatServerMessageId& id = *message.ServerMessageId;
    if (!(co_await gateway_.EditAsync({id, message.ClientMessageId, message.AuthorId, content.Text})).IsAccepted) {
        outputPort_.ShowEditFailed(id);
        co_return false;
    }
    // The session's copy has the reactions that arrived meanwhile.
    if (const ChatMessage* present = session_.FindConfirmed(id.Value))
        session_.ReplaceConfirmed(present->EditText(content));
    // True also when the timeline no longer holds the message, since the server has accepted the
    // edit.
    co_return true;
}

Task<> DeleteChatMessageUseCase::DeleteAsync(ChatMessage message) {
    Require(message.ServerMessageId.has_value(), "Only confirmed messages can be deleted.");
    Require(message.AuthorId == participantProvider_.CurrentParticipantId(),
            "Only the message author can delete this message.");
    Require(!message.AsClanEvent(), "Only text and sticker messages can be deleted.");

    const ChatServerMessageId& id = *message.ServerMessageId;
    if (!co_await WasAccepted(gateway_.DeleteAsync({id, message.AuthorId}))) co_return outputPort_.ShowDeleteFailed(id);
    session_.RemoveConfirmed(id);
    outputPort_.ShowDeleteSucceeded(id);
}

// The first call for a message sends the requests, one at a time. Calls made meanwhile update
// wanted_ and the timeline and return, and the loop picks up their wish. If B is chosen while A is
// under way, A's acceptance makes known A, which differs from the wanted B, so B is sent next.
Task<> ReactToChatMessageUseCase::ReactAsync(ReactToChatMessageCommand command) {
    const ChatMessage* message = session_.FindConfirmed(command.MessageId.Value);
    if (!message || IsBlankText(command.Reaction)) co_return;
    const ChatServerMessageId id = command.MessageId;
    // Copied now, because ShowMine replaces the message, after which the pointer is no longer
    // valid.
    const std::string shown = message->Reactions.Mine;
    const bool isUnderWay = wanted_.contains(id);
    // Choosing the reaction that is already shown takes it away, even if the server hasn't
    // accepted it yet.
    wanted_[id] = shown == command.Reaction ? "" : command.Reaction;
    ShowMine(id, wanted_[id]);
    if (isUnderWay) co_return;

    for (std::string known = shown; wanted_[id] != known;) {
        const std::string wanted = wanted_[id];
        if (!co_await WasAccepted(gateway_.ReactAsync(CommandFor(id, wanted, known)))) {
            // Falls back to the last reaction known to the server; wishes made during the refused
            // request are dropped with it.
            ShowMine(id, known);
            outputPort_.ShowReactionFailed(id);
            break;
        }
        known = wanted;
    }
    wanted_.erase(id);
}

void ReactToChatMessageUseCase::ShowMine(const ChatServerMessageId& id, const std::string& reaction) {
    if (const ChatMessage* message = session_.FindConfirmed(id.Value))
        session_.ReplaceConfirmed(message->WithReactions(message->Reactions.WithMyReaction(reaction)));
}

ReactToChatMessageToServerCommand ReactToChatMessageUseCase::CommandFor(const ChatServerMessageId& id,
                                                                        const std::string& wanted,
                                                                        const std::string& known) const {
    // A removal has to name the reaction that goes: known A with nothing wanted gives A and an
    // empty last field, while a wanted B gives B twice.
    ReactToChatMessageToServerCommand command{id, wanted.empty() ? known : wanted, wanted};
    // Walking back from the newest message, the last id stored is the nearest newer one: for 7 in
    // a timeline of 7, 8 and 10, that is 10 and then 8. For the newest message nothing is stored.
    for (const ChatMessage& message : session_.Timeline() | std::views::reverse) {
        if (message.ServerMessageId == id) break;
        if (message.ServerMessageId && !message.AsClanEvent()) command.NewerMessageId = message.ServerMessageId;
    }
    return command;
}

Task<> ReportChatMessageUseCase::ReportAsync(ChatMessage message) {
    const ChatParticipantId reporter = participantProvider_.CurrentParticipantId();
    Require(message.ServerMessageId.has_value(), "Only confirmed messages can be reported.");
    Require(message.AuthorId != reporter, "A participant cannot report their own message.");

    const auto result = co_await gateway_.ReportAsync({reporter, *message.ServerMessageId});
    if (result.IsAccepted)
        outputPort_.ShowReportSucceeded(*message.ServerMessageId);
    else
        outputPort_.ShowReportFailed(*message.ServerMessageId, result.Failure);
}

void CopyChatMessageUseCase::Copy(const std::string& text) const {
    // Empty text is the caller's mistake and throws, whereas a failing clipboard is reported to
    // the player.
    if (text.empty()) throw std::invalid_argument("Chat message text is required.");
    try {
        clipboardGateway.Copy(text);
        outputPort.ShowCopySucceeded();
    } catch (const std::exception&) {
        outputPort.ShowCopyFailed();
    }
}

}  // namespace chat
