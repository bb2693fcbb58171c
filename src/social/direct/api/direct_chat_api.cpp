/*
 * Turns chat operations into HTTP calls and their replies into records. An operation builds its
 * path and body, Read passes them to Send and parses the text that comes back, and
 * HttpDirectChatApi's Send adds the time limit and one renewal of the access token. Failures
 * travel as DirectChatApiException, whose status and code decide whether UntilAnswered tries
 * again. Muting, editing, deleting, hiding, reacting and reporting go through UntilAnswered;
 * reads, opening a conversation, receipts and new messages are tried once.
 */
#include "social/direct/api/direct_chat_api.h"

#include "foundation/util/log.h"
#include "net/http/access_token_refresher.h"

namespace social {

using engine::Json;
using engine::Task;
using enum net::HTTPRequestType;

namespace {

// The three paths build on each other: conversation 5 is "conversations/5/", its messages
// "conversations/5/messages/", and message a1 in it "conversations/5/messages/a1/".
std::string ConversationPath(int conversationId) { return net::Path("conversations/{}/", conversationId); }
std::string MessagesPath(int conversationId) { return ConversationPath(conversationId) + "messages/"; }
std::string MessagePath(int conversationId, const std::string& messageId) {
    return MessagesPath(conversationId) + net::Path("{}/", messageId);
}

// A cursor without a time starts from FeedBeginning(). Only the time is replaced; after_id goes
// out as it stands.
std::string FeedQuery(const DirectChatFeedCursor& cursor) {
    const std::string after = cursor.updated_after.empty() ? FeedBeginning().updated_after : cursor.updated_after;
    return net::Path("?updated_after={}&after_id={}", after, cursor.after_id);
}

std::string WithPage(std::string path, const DirectChatApi::PageQuery& page) {
    const char* direction = page.ascending ? "asc" : "desc";
    return net::WithQuery(std::move(path), {{"limit", page.limit}, {"direction", direction}, {"cursor", page.cursor}});
}

// Drops only top-level members equal to "". Receipts with an empty read_up_to thus send
// delivered_up_to alone, while numbers and false stay.
Json WithoutEmptyTexts(Json body) {
    std::erase_if(body.MutableMembers(), [](auto& member) { return member.second == Json(""); });
    return body;
}

}  // namespace

// The base class is initialised before the members, so `code` and `detail` are still whole when
// the text is made. Status 404 with code "gone" reads "(404, gone)", and without a code "(404)".
DirectChatApiException::DirectChatApiException(int status, std::string code, std::string detail)
    : runtime_error(fmt::format("Chat API failed ({}{}): {}", status, code.empty() ? "" : ", " + code, detail)),
      Status(status),
      Code(std::move(code)),
      Detail(std::move(detail)) {}

// ChatInactive has to be ruled out by its code, because Send throws it with status 0, the same
// status as a timeout.
bool DirectChatApiException::IsRetryable() const {
    return !Is(DirectChatErrorCodes::ChatInactive) && (IsRateLimited() || IsNetworkFailure() || Status >= 500);
}

void WarnOfFailure(const std::string& what, const std::exception& error) {
    if (dynamic_cast<const engine::Cancelled*>(&error)) return;  // the screen or the account has ended
    foundation::LogWarning("[DirectChat] {}: {}", what, error.what());
}

// Owns `work` and `what` by value, so it can outlive its caller's locals. Standard exceptions end
// here, which means that whoever awaits this cannot tell a failure from a success.
Task<> WarnOnFailure(Task<> work, std::string what) {
    try {
        co_await work;
    } catch (const std::exception& error) {
        WarnOfFailure(what, error);
    }
}

// An empty optional stands for a blank answer, whereas failures throw. Unreadable JSON is thrown
// with status 200, since the server did answer, and so does not count as a server error of 500 or
// more.
template <class T> DirectChatApi::Record<T> DirectChatApi::Read(Method method, std::string path, Json body) {
    const std::string text = co_await Send(method, std::move(path), std::move(body));
    if (engine::IsBlank(text)) co_return std::nullopt;
    try {
        co_return engine::FromJson<std::optional<T>>(Json::Parse(text));
    } catch (const engine::JsonError& error) {
        throw DirectChatApiException(200, DirectChatErrorCodes::UnreadableResponse, error.what());
    }
}

// Makes up to four calls. Retryable failures of attempts 0, 1 and 2 are followed by pauses of 1, 2
// and 4 seconds; attempt 3 equals kPauses.size(), so its failure is thrown. Other failures are
// thrown at once.
template <class T> Task<T> DirectChatApi::UntilAnswered(engine::Callback<Task<T>()> call, std::string doneCode) {
    constexpr std::array kPauses{1, 2, 4};  // seconds
    for (std::size_t attempt = 0;; ++attempt) {
        try {
            co_return co_await call();
        } catch (const DirectChatApiException& error) {
            // On a repeat, doneCode means that an earlier attempt did the work and only its answer
            // was lost. On the first attempt the same code is a plain refusal and must not pass as
            // success.
            if (attempt > 0 && !doneCode.empty() && error.Is(doneCode)) break;
            if (!error.IsRetryable() || attempt == kPauses.size()) throw;
        }
        // Waits outside the handler, as C++ allows no co_await inside a catch block.
        co_await engine::RealSeconds(kPauses[attempt]);
    }
    // Reached only through doneCode. Callers get an empty text or an empty optional and must take
    // it as done.
    co_return T();
}

// A body that is not a JSON map becomes the detail as a whole, with no code. Otherwise Explanation
// keeps only what the server itself wrote and may be empty, while the detail then falls back to
// the raw body.
DirectChatApiException DirectChatApi::ToException(int status, const std::string& body) {
    const Json envelope = Json::TryParse(body).value_or(Json());
    if (!envelope.IsMap()) return {status, "", body};
    const auto error = engine::FromJson<DirectChatErrorDto>(envelope);
    DirectChatApiException refusal(status, error.code, error.detail.empty() ? body : error.detail);
    refusal.Explanation = error.detail;
    return refusal;
}

DirectChatApi::Record<DirectChatConfigurationDto> DirectChatApi::GetConfigurationAsync() {
    return Read<DirectChatConfigurationDto>(GET, "configuration/");
}

DirectChatApi::Record<std::vector<DirectChatReactionTypeDto>> DirectChatApi::GetReactionTypesAsync() {
    return Read<std::vector<DirectChatReactionTypeDto>>(GET, "reaction-types/");
}

DirectChatApi::Record<DirectChatSummaryDto> DirectChatApi::GetSummaryAsync() {
    return Read<DirectChatSummaryDto>(GET, "conversations/summary/");
}

DirectChatApi::Record<DirectChatFeedDto<DirectChatApi::Conversation>> DirectChatApi::GetInboxChangesAsync(
    const DirectChatFeedCursor& cursor) {
    return Read<DirectChatFeedDto<Conversation>>(GET, "conversations/" + FeedQuery(cursor));
}

DirectChatApi::Record<DirectChatPageDto<DirectChatApi::Conversation>> DirectChatApi::GetConversationsAsync(
    const PageQuery& page) {
    return Read<DirectChatPageDto<Conversation>>(GET, WithPage("conversations/", page));
}

DirectChatApi::Record<DirectChatApi::Conversation> DirectChatApi::OpenConversationAsync(int playerId) {
    return Read<Conversation>(POST, "conversations/", {{"player_id", playerId}});
}

DirectChatApi::Record<DirectChatApi::Conversation> DirectChatApi::GetConversationAsync(int conversationId) {
    return Read<Conversation>(GET, ConversationPath(conversationId));
}

DirectChatApi::Record<DirectChatApi::Conversation> DirectChatApi::SetMutedAsync(int conversationId, bool muted) {
    const std::string path = ConversationPath(conversationId) + "mute/";
    // The lambda may run again after this function has returned, so [=] copies the path and the
    // arguments, including those passed by reference in the methods below. Sending the same muted
    // value twice leaves the same state, so no doneCode is needed.
    return UntilAnswered<std::optional<Conversation>>(
        {this, [=, this] { return Read<Conversation>(POST, path, {{"muted", muted}}); }});
}

DirectChatApi::Record<DirectChatReceiptResultDto> DirectChatApi::SendReceiptsAsync(int conversationId,
                                                                                   const std::string& deliveredUpTo,
                                                                                   const std::string& readUpTo) {
    const Json body = WithoutEmptyTexts({{"delivered_up_to", deliveredUpTo}, {"read_up_to", readUpTo}});
    return Read<DirectChatReceiptResultDto>(POST, ConversationPath(conversationId) + "receipts/", body);
}

DirectChatApi::Record<DirectChatPageDto<DirectChatApi::Message>> DirectChatApi::GetMessagesAsync(
    int conversationId, const PageQuery& page) {
    return Read<DirectChatPageDto<Message>>(GET, WithPage(MessagesPath(conversationId), page));
}

DirectChatApi::Record<DirectChatFeedDto<DirectChatApi::Message>> DirectChatApi::GetMessageChangesAsync(
    int conversationId, const DirectChatFeedCursor& cursor) {
    return Read<DirectChatFeedDto<Message>>(GET, MessagesPath(conversationId) + FeedQuery(cursor));
}

DirectChatApi::Record<DirectChatApi::Message> DirectChatApi::SendMessageAsync(
    int conversationId, const DirectChatOutgoingMessage& message) {
    // Sent once only: a lost answer reaches the caller as an exception. Fields with empty text are
    // left out, so a message without a sticker does not mention one.
    Json body = WithoutEmptyTexts({{"client_msg_id", message.ClientMessageId},
                                   {"message_type", message.MessageType},
                                   {"body", message.Body},
                                   {"sticker_id", message.StickerId},
                                   {"reply_to_id", message.ReplyToId},
                                   {"client_sent_time", message.ClientSentTime}});
    // Added after the cleaning, which does not look inside nested objects, hence the check of its
    // own.
    if (!message.StickerSlug.empty()) body.Set("metadata", {{"sticker_slug", message.StickerSlug}});
    return Read<Message>(POST, MessagesPath(conversationId), body);
}

DirectChatApi::Record<DirectChatApi::Message> DirectChatApi::EditMessageAsync(int conversationId,
                                                                              const std::string& messageId,
                                                                              const std::string& body) {
    const std::string path = MessagePath(conversationId, messageId);
    return UntilAnswered<std::optional<Message>>(
        {this, [=, this] { return Read<Message>(PATCH, path, {{"body", body}}); }});
}

Task<std::string> DirectChatApi::DeleteMessageAsync(int conversationId, const std::string& messageId) {
    const std::string path = MessagePath(conversationId, messageId);
    // If the first answer is lost and the repeat finds no message, the deletion counts as done and
    // the text is empty.
    return UntilAnswered<std::string>({this, [=, this] { return Send(DELETE, path, Json::Object()); }},
                                      DirectChatErrorCodes::MessageNotFound);
}

DirectChatApi::Record<DirectChatDeleteResultDto> DirectChatApi::DeleteMessagesAsync(int conversationId,
                                                                                    const Ids& messageIds) {
    const Json body{{"message_ids", engine::ToJson(messageIds)}};
    const std::string path = MessagesPath(conversationId) + "delete/";
    return UntilAnswered<std::optional<DirectChatDeleteResultDto>>(
        {this, [=, this] { return Read<DirectChatDeleteResultDto>(POST, path, body); }},
        DirectChatErrorCodes::MessageNotFound);
}

DirectChatApi::Record<DirectChatHideResultDto> DirectChatApi::HideMessagesAsync(int conversationId,
                                                                                const Ids& messageIds) {
    const Json body{{"message_ids", engine::ToJson(messageIds)}};
    const std::string path = MessagesPath(conversationId) + "hide/";
    // Without a doneCode, a refusal met on a repeat is thrown like any other.
    return UntilAnswered<std::optional<DirectChatHideResultDto>>(
        {this, [=, this] { return Read<DirectChatHideResultDto>(POST, path, body); }});
}

DirectChatApi::Record<DirectChatReactionResultDto> DirectChatApi::SetReactionAsync(int conversationId,
                                                                                   const std::string& messageId,
                                                                                   const std::string& reactionType) {
    const std::string path = MessagePath(conversationId, messageId) + "reaction/";
    return UntilAnswered<std::optional<DirectChatReactionResultDto>>(
        {this, [=, this] { return Read<DirectChatReactionResultDto>(PUT, path, {{"reaction_type", reactionType}}); }});
}

DirectChatApi::Record<DirectChatReactionResultDto> DirectChatApi::RemoveReactionAsync(int conversationId,
                                                                                      const std::string& messageId) {
    const std::string path = MessagePath(conversationId, messageId) + "reaction/";
    return UntilAnswered<std::optional<DirectChatReactionResultDto>>(
        {this, [=, this] { return Read<DirectChatReactionResultDto>(DELETE, path); }});
}

Task<std::string> DirectChatApi::ReportMessageAsync(int conversationId, const std::string& messageId,
                                                    const std::string& reason, const std::string& text) {
    const Json body = WithoutEmptyTexts({{"reason", reason}, {"text", text}});
    const std::string path = MessagePath(conversationId, messageId) + "report/";
    // AlreadyReported is an error on the first attempt, but a success once an earlier attempt may
    // have got through.
    return UntilAnswered<std::string>({this, [=, this] { return Send(POST, path, body); }},
                                      DirectChatErrorCodes::AlreadyReported);
}

Task<std::string> HttpDirectChatApi::Send(Method method, std::string path, Json body) {
    // Runs for each attempt, so a retry that wakes after the page has closed is refused here, and
    // as ChatInactive is not retryable, UntilAnswered stops.
    if (canSend_.Alive() && !canSend_())
        throw DirectChatApiException(0, DirectChatErrorCodes::ChatInactive, "The friends page is closed.");
    auto response = SendAndRenewOnDenial(DirectChatHttpRequest(method, BasePath + path, std::move(body)));
    // One limit covers the whole exchange: the first send, a token renewal and the second send.
    co_await engine::WhenAny(response, engine::RealSeconds(RequestTimeout));
    if (response.Done()) co_return co_await response;
    // Stopping ends the wait on this side only. The server may still have made the change, which
    // is why UntilAnswered has its doneCode.
    response.Stop();
    throw DirectChatApiException(0, "", "No answer from the server in time.");
}

// The chat's server also denies permission to a token that is merely old.
Task<std::string> HttpDirectChatApi::SendAndRenewOnDenial(DirectChatHttpRequest request) {
    auto reply = co_await request.Send();
    // Renews at most once. A second denial goes on to ToException like any other failure, so a
    // real lack of permission cannot loop.
    if (reply.status == 403 && reply.code == "permission_denied") {
        co_await net::AccessTokenRefresher::Get().Refresh();
        reply = co_await request.Send();
    }
    if (!reply) throw ToException(reply.status, reply.text);
    co_return reply.text;
}

}  // namespace social
