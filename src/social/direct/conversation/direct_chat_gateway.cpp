/*
 * Translates between the chat module and the direct chat's server, for one conversation. The
 * mapper turns server records into chat messages and drops those that cannot be shown. The gateway
 * makes the calls: sends pass through a queue one at a time and are retried, while edits,
 * deletions, reactions and reports go out at once and a single time. Records from sends, edits and
 * history are also raised raw through MessageReceived, and refusals that a retry cannot cure
 * through Refused, so listeners learn of them apart from the results that callers get.
 */
#include "social/direct/conversation/direct_chat_gateway.h"

#include "chat/runtime/chat_adapters.h"
#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/utf8.h"
#include "ui/toasts/failure_text.h"

namespace social {

using namespace chat;
using engine::Task;

namespace {

std::string StickerPreviewText(const std::string& caption = "") {
    return engine::Texts::Get("chat.sticker") + (IsBlankText(caption) ? "" : ": " + caption);
}

// Line breaks are folded first, so that they do not use up the length. A text of exactly 80 units
// stays whole; a longer one is cut to 80 and the ellipsis comes on top.
std::string QuoteExcerpt(const std::string& quoted) {
    constexpr int kMaxUnits = 80;
    const std::string text = engine::SingleParagraph(quoted);
    return engine::utf8::Units(text) <= kMaxUnits ? text : std::string(engine::utf8::Cut(text, kMaxUnits)) + "…";
}

}  // namespace

std::string DirectChatMessageMapper::DeletedAccountName() { return engine::Texts::Get("direct_chat.deleted_account"); }

// Being static, it cannot look up a sticker's slug, so a sticker appears as the general word with
// its body as the caption.
std::string DirectChatMessageMapper::PreviewText(const DirectChatMessageDto& message) {
    return message.IsSticker() ? StickerPreviewText(message.body) : message.body;
}

std::optional<ChatMessage> DirectChatMessageMapper::Map(const DirectChatMessageDto& message,
                                                        std::string clientMessageId) const {
    const auto content = ToContent(message);
    // MapAll skips what gives nothing here, so its result can be shorter than the page it was
    // given.
    if (message.is_deleted || IsBlankText(message.id) || !content) return {};
    if (clientMessageId.empty()) clientMessageId = message.client_msg_id;
    // Derived from the server's id, so the same record gets the same client id each time it is
    // loaded: "m7" always becomes "server:m7".
    if (IsBlankText(clientMessageId)) clientMessageId = "server:" + message.id;
    const auto mapped = ChatMessage::Confirmed(
        ChatServerMessageId(message.id), ChatClientMessageId(clientMessageId), {message.sender_id.value_or(0)},
        *content, Metadata(message), ToReply(message), ReactionsOf(message.reaction_counts, message.my_reaction));
    // The body is already the new text, so the message is edited to its own text to carry the edit
    // over. A sticker has no text and stays as it is.
    return mapped.AsText() && !IsBlankText(message.edited_at) ? mapped.EditText(*mapped.AsText()) : mapped;
}

ChatMessages DirectChatMessageMapper::MapAll(const DirectChatMessages& messages) const {
    ChatMessages mapped;
    for (const auto& message : messages)
        if (auto one = Map(message)) mapped.push_back(std::move(*one));
    return mapped;
}

// A sticker's slug comes from the first source that has one: the slug sent along, the lookup by
// name, then the name itself. The lookup may be unset or its owner gone, hence the test with
// Alive().
std::optional<ChatMessageContent> DirectChatMessageMapper::ToContent(const DirectChatMessageDto& message) const {
    if (!message.IsSticker()) {
        if (IsBlankText(message.body)) return {};
        return TextChatContent(message.body);
    }
    std::string slug = message.SentStickerSlug();
    if (slug.empty() && stickerSlugOfName.Alive()) slug = stickerSlugOfName(message.StickerName());
    if (slug.empty()) slug = message.StickerName();
    if (IsBlankText(slug)) return {};
    return StickerChatContent(slug);
}

ChatMetadata DirectChatMessageMapper::Metadata(const DirectChatMessageDto& message) const {
    ChatMetadata metadata;
    // Blank values are left out, so a key that is present has something to show.
    const auto add = [&](const char* key, const std::string& value) {
        if (!IsBlankText(value)) metadata.emplace_back(key, value);
    };
    add(ChatSentTime::Key, message.created_time.empty() ? message.client_sent_time : message.created_time);
    add(ChatMessageMetadata::SENDER_NAME_KEY, NameOf(message.sender_id));
    if (message.sender_id == me.Id) {
        add(ChatMessageMetadata::AVATAR_ID_KEY, me.AvatarId);
    } else if (message.sender_id && peer) {
        add(ChatMessageMetadata::SENDER_THEME_KEY, peerTheme);
        add(ChatMessageMetadata::AVATAR_ID_KEY, peer->AvatarId);
    }
    return metadata;
}

std::optional<ChatMessageReply> DirectChatMessageMapper::ToReply(const DirectChatMessageDto& message) const {
    if (!message.is_reply && message.reply_to_id.empty()) return {};
    const auto& preview = message.reply_preview;
    // The preview's id goes first, and reply_to_id stands in when the preview is missing or has
    // none.
    const std::string& quoted = preview && !preview->id.empty() ? preview->id : message.reply_to_id;
    const auto id = IsBlankText(quoted) ? std::nullopt : std::optional(ChatServerMessageId(quoted));
    // Still a reply, though its text cannot be shown; the id is kept if there is one.
    if (!preview) return ChatMessageReply::Unavailable(id);
    const bool isSticker = preview->message_type == DirectChatMessageDto::StickerType;
    return ChatMessageReply{.MessageId = id,
                            .AuthorId = preview->sender_id,
                            .AuthorName = NameOf(preview->sender_id),
                            .Excerpt = isSticker ? StickerPreviewText(preview->excerpt) : preview->excerpt,
                            .IsSticker = isSticker};
}

// For a quote made on this device, before the server has given a preview. The name and excerpt are
// worked out here, and a sticker is quoted without a caption.
ChatMessageReply DirectChatMessageMapper::ReplyTo(const ChatMessage& message) const {
    ChatMessageReply quote = ReplyQuoteOf(message);
    quote.AuthorName = NameOf(message.AuthorId.Value);
    quote.Excerpt = quote.IsSticker ? StickerPreviewText() : QuoteExcerpt(quote.Excerpt);
    return quote;
}

// A missing id equals neither player, so it falls through to the name for deleted accounts, as
// does any id that belongs to somebody else.
std::string DirectChatMessageMapper::NameOf(std::optional<int> playerId) const {
    if (playerId == me.Id) return me.Name;
    return peer && playerId == peer->Id ? peer->Name : DeletedAccountName();
}

std::vector<std::string> DirectChatTextChunks::Split(const std::string& text, int limit) {
    if (IsBlankText(text)) return {};
    // Without a usable limit the text stays in one piece; the loop below would not advance with a
    // limit of 0.
    if (limit < 1) return {text};
    std::vector<std::string> chunks;
    for (std::size_t start = 0; start < text.size();) {
        std::size_t end = start, afterSpace = 0;
        // Steps by whole UTF-8 characters, so a cut never splits one. With a limit of 10, "hello
        // brave world" becomes "hello ", "brave " and "world": the space is the 6th character,
        // past half of 10, and the cut falls behind it.
        for (int count = 1; count <= limit && end < text.size(); ++count) {
            const std::size_t character = end;
            engine::utf8::Read(text, end);
            if (count > limit / 2 && IsBlankText(text.substr(character, end - character))) afterSpace = end;
        }
        // The last piece fits whole, so it is not cut at a space. Without a space in the second
        // half, the piece is cut hard at the limit.
        if (end < text.size() && afterSpace > 0) end = afterSpace;
        chunks.push_back(text.substr(start, end - start));
        start = end;
    }
    return chunks;
}

// The gateway

Task<SendChatMessageResult> DirectChatGateway::SendTextAsync(SendTextMessageToServerCommand command) {
    return Enqueue({.ClientMessageId = command.ClientMessageId.Value,
                    .MessageType = DirectChatMessageDto::TextType,
                    .Body = command.Text},
                   command.ReplyToMessageId, command.Continues);
}

Task<SendChatMessageResult> DirectChatGateway::SendStickerAsync(SendStickerMessageToServerCommand command) {
    // A positive id is sent as digits, so 12 becomes "12"; otherwise the currency's name takes its
    // place.
    const int currency = command.StickerCurrencyId;
    return Enqueue({.ClientMessageId = command.ClientMessageId.Value,
                    .MessageType = DirectChatMessageDto::StickerType,
                    .StickerId = currency > 0 ? std::to_string(currency) : command.StickerCurrencyName,
                    .StickerSlug = command.StickerSlug},
                   command.ReplyToMessageId);
}

Task<SendChatMessageResult> DirectChatGateway::Enqueue(DirectChatOutgoingMessage message,
                                                       const std::optional<ChatServerMessageId>& replyTo,
                                                       bool continues) {
    if (replyTo) message.ReplyToId = replyTo->Value;
    // Set when the message is queued, so neither waiting for its turn nor a retry changes it.
    message.ClientSentTime = chat::ClientSentTime();
    return sendQueue_.Enqueue<SendChatMessageResult>(
        {this, [this, message, continues] { return SendInTurn(message, continues); }});
}

// `continues` marks a later piece of a long text. If the piece before it failed, this one fails
// without a call, and so do those after it, so the peer never gets a text with a hole in it. A
// message that does not continue starts afresh.
Task<SendChatMessageResult> DirectChatGateway::SendInTurn(DirectChatOutgoingMessage message, bool continues) {
    // The exchange has to come first: it clears the flag for each message, also for one that does
    // not continue.
    if (!std::exchange(hasSentLast_, false) && continues) co_return SendChatMessageResult::Failed();
    const SendChatMessageResult result = co_await SendAsync(std::move(message));
    hasSentLast_ = result.IsAccepted;
    co_return result;
}

// A retry repeats the client id, by which the server knows a message whose response was lost.
Task<SendChatMessageResult> DirectChatGateway::SendAsync(DirectChatOutgoingMessage message) {
    // Kept aside because AmendForResend may change the message's client id, while the timeline
    // still waits under this one.
    const std::string waitingId = message.ClientMessageId;
    // At most four sends with waits of 1, 2 and 4 seconds between them. An amended message goes
    // out again without a wait, but uses up an attempt.
    for (std::size_t attempt = 0;; ++attempt) {
        try {
            const auto record =
                (co_await api_.SendMessageAsync(conversationId_, message)).value_or(DirectChatMessageDto());
            MessageReceived.Raise(record);
            // A blank response counts as accepted too, only without a message to show.
            co_return SendChatMessageResult::Accepted(mapper_.Map(record, waitingId));
        } catch (const DirectChatApiException& error) {
            if (AmendForResend(message, error)) continue;
            RefuseIfFinal(error);
            if (!error.IsRetryable()) co_return SendChatMessageResult::Failed();
            if (attempt >= RetryDelays.size()) {
                // Being rate limited is retryable and so never reaches Refused; this toast is how
                // the player hears of it.
                if (error.IsRateLimited()) ui::ToastFailure({.status = error.Status});
                co_return SendChatMessageResult::Failed();
            }
        }
        // Waits outside the handler, since C++ allows no co_await inside a catch block.
        co_await engine::RealSeconds(RetryDelays[attempt]);
    }
}

// Changes the message so that the refusal will not recur, and answers whether to send again. Each
// cure works once: a lost quote is dropped, and a client id in conflict is renewed. When the same
// refusal returns, the answer is false and it is treated as final.
bool DirectChatGateway::AmendForResend(DirectChatOutgoingMessage& message, const DirectChatApiException& refusal) {
    if (refusal.Is(DirectChatErrorCodes::ReplyNotFound)) return !std::exchange(message.ReplyToId, "").empty();
    if (!refusal.Is(DirectChatErrorCodes::ClientMessageIdConflict)) return false;
    if (waitingIdsByRenewedId_.contains(message.ClientMessageId)) return false;
    const std::string renewed = UniqueChatClientMessageIdProvider().Create().Value;
    // Maps the new id to the old one, which WaitingIdOf needs to find the waiting message when the
    // server names the new id.
    waitingIdsByRenewedId_[renewed] = std::exchange(message.ClientMessageId, renewed);
    return true;
}

std::string DirectChatGateway::WaitingIdOf(const std::string& sentClientId) const {
    const auto found = waitingIdsByRenewedId_.find(sentClientId);
    return found == waitingIdsByRenewedId_.end() ? sentClientId : found->second;
}

void DirectChatGateway::RefuseIfFinal(const DirectChatApiException& error) {
    if (!error.IsRetryable()) Refused.Raise(error);
}

// Failures are not caught here but reach the caller.
Task<ChatMessages> DirectChatGateway::LoadHistoryAsync(ChatHistoryQuery query) {
    const bool ascending = query.Direction == ChatHistoryDirection::Next;
    const std::string cursor = query.OffsetMessageId ? query.OffsetMessageId->Value : "";
    constexpr int kMostQuestions = 3;  // in a lively chat there may be no end
    std::optional<DirectChatPageDto<DirectChatMessageDto>> page;
    // Asks again if NoteChange was called while the page was on its way, since the page may then
    // hold old states. `asOf` starts at -1, which the counter never is, so the first question is
    // always asked. After the third, the last page is used as it is.
    for (int asked = 0, asOf = -1; asked < kMostQuestions && asOf != changes_; ++asked) {
        asOf = changes_;
        page = co_await api_.GetMessagesAsync(conversationId_, {query.Limit, cursor, ascending});
    }
    if (!page) co_return ChatMessages();
    // Raised for deleted records too, which the mapping below leaves out.
    for (const auto& record : page->results)
        MessageReceived.Raise(record);
    // A page that was not asked for in ascending order comes newest first; callers get the oldest
    // first either way.
    if (!ascending) std::ranges::reverse(page->results);
    co_return mapper_.MapAll(page->results);
}

Task<EditChatMessageResult> DirectChatGateway::EditAsync(EditChatMessageToServerCommand command) {
    try {
        if (const auto record = co_await api_.EditMessageAsync(conversationId_, command.MessageId.Value, command.Text))
            MessageReceived.Raise(*record);
        co_return EditChatMessageResult::Accepted();
    } catch (const DirectChatApiException& error) {
        RefuseIfFinal(error);
        co_return EditChatMessageResult::Failed();
    }
}

Task<DeleteChatMessageResult> DirectChatGateway::DeleteAsync(DeleteChatMessageToServerCommand command) {
    try {
        co_await api_.DeleteMessageAsync(conversationId_, command.MessageId.Value);
    } catch (const DirectChatApiException& error) {
        // The message is gone already, which is what was wanted.
        if (error.Is(DirectChatErrorCodes::MessageNotFound)) co_return DeleteChatMessageResult::Accepted();
        RefuseIfFinal(error);
        co_return DeleteChatMessageResult::Failed();
    }
    co_return DeleteChatMessageResult::Accepted();
}

Task<ReactToChatMessageResult> DirectChatGateway::ReactAsync(ReactToChatMessageToServerCommand command) {
    const std::string& id = command.MessageId.Value;
    try {
        // An empty reaction means that the player takes theirs back.
        co_await (command.Mine.empty() ? api_.RemoveReactionAsync(conversationId_, id)
                                       : api_.SetReactionAsync(conversationId_, id, command.Mine));
        co_return ReactToChatMessageResult::Accepted();
    } catch (const DirectChatApiException& error) {
        RefuseIfFinal(error);
        co_return ReactToChatMessageResult::Failed();
    }
}

Task<ReportChatMessageResult> DirectChatGateway::ReportWithText(std::string messageId, std::string text) {
    try {
        co_await api_.ReportMessageAsync(conversationId_, messageId, ReportReason, text);
        co_return ReportChatMessageResult::Accepted();
    } catch (const DirectChatApiException& error) {
        using enum ChatReportFailure;
        // Has a failure of its own, so it is not raised through Refused as well.
        if (error.Is(DirectChatErrorCodes::AlreadyReported)) co_return ReportChatMessageResult::Failed(AlreadyReported);
        RefuseIfFinal(error);
        // A final refusal has just gone out through Refused and counts as Explained; one that a
        // retry might cure is Other.
        co_return ReportChatMessageResult::Failed(error.IsRetryable() ? Other : Explained);
    }
}

}  // namespace social
