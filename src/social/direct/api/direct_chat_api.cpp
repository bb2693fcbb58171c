#include "social/direct/api/direct_chat_api.h"

#include "foundation/util/log.h"
#include "net/http/access_token_refresher.h"

namespace social {

using engine::Json;
using engine::Task;
using enum net::HTTPRequestType;
using Api = DirectChatApi;

namespace {

std::string ConversationPath(int conversationId) { return net::Path("conversations/{}/", conversationId); }
std::string MessagesPath(int conversationId) { return ConversationPath(conversationId) + "messages/"; }
std::string MessagePath(int conversationId, const std::string& messageId) {
    return MessagesPath(conversationId) + net::Path("{}/", messageId);
}

std::string FeedQuery(const DirectChatFeedCursor& cursor) {
    const std::string after = cursor.updated_after.empty() ? FeedBeginning().updated_after : cursor.updated_after;
    return net::Path("?updated_after={}&after_id={}", after, cursor.after_id);
}

std::string WithPage(std::string path, const Api::PageQuery& page) {
    const char* direction = page.ascending ? "asc" : "desc";
    return net::WithQuery(std::move(path), {{"limit", page.limit}, {"direction", direction}, {"cursor", page.cursor}});
}

Json WithoutEmptyTexts(Json body) {
    std::erase_if(body.MutableMembers(), [](auto& member) { return member.second == Json(""); });
    return body;
}

}  // namespace

DirectChatApiException::DirectChatApiException(int status, std::string code, std::string detail)
    : runtime_error("Chat API failed (" + std::to_string(status) + (code.empty() ? "" : ", " + code) + "): " + detail),
      Status(status),
      Code(std::move(code)),
      Detail(std::move(detail)) {}

bool DirectChatApiException::IsRetryable() const {
    return !Is(DirectChatErrorCodes::ChatInactive) && (IsRateLimited() || IsNetworkFailure() || Status >= 500);
}

void WarnOfFailure(const std::string& what, const std::exception& error) {
    if (dynamic_cast<const engine::Cancelled*>(&error)) return;  // the screen or the account has ended
    foundation::LogWarning("[DirectChat] " + what + ": " + error.what());
}

Task<> WarnOnFailure(Task<> work, std::string what) {
    try {
        co_await work;
    } catch (const std::exception& error) {
        WarnOfFailure(what, error);
    }
}

template <class T> Api::Record<T> Api::Read(Method method, std::string path, Json body) {
    auto request = Send(method, std::move(path), std::move(body));
    const std::string text = co_await request;
    if (engine::IsBlank(text)) co_return std::nullopt;
    try {
        co_return engine::FromJson<std::optional<T>>(Json::Parse(text));
    } catch (const engine::JsonError& error) {
        throw DirectChatApiException(200, DirectChatErrorCodes::UnreadableResponse, error.what());
    }
}

DirectChatApiException Api::ToException(int status, const std::string& body) {
    const Json envelope = Json::TryParse(body).value_or(Json());
    if (!envelope.IsMap()) return {status, "", body};
    const auto error = engine::FromJson<DirectChatErrorDto>(envelope);
    return {status, error.code, error.detail.empty() ? body : error.detail};
}

Api::Record<DirectChatConfigurationDto> Api::GetConfigurationAsync() {
    return Read<DirectChatConfigurationDto>(GET, "configuration/");
}

Api::Record<std::vector<DirectChatReactionTypeDto>> Api::GetReactionTypesAsync() {
    return Read<std::vector<DirectChatReactionTypeDto>>(GET, "reaction-types/");
}

Api::Record<DirectChatSummaryDto> Api::GetSummaryAsync() {
    return Read<DirectChatSummaryDto>(GET, "conversations/summary/");
}

Api::Record<DirectChatFeedDto<Api::Conversation>> Api::GetInboxChangesAsync(const DirectChatFeedCursor& cursor) {
    return Read<DirectChatFeedDto<Conversation>>(GET, "conversations/" + FeedQuery(cursor));
}

Api::Record<DirectChatPageDto<Api::Conversation>> Api::GetConversationsAsync(const PageQuery& page) {
    return Read<DirectChatPageDto<Conversation>>(GET, WithPage("conversations/", page));
}

Api::Record<Api::Conversation> Api::OpenConversationAsync(int playerId) {
    return Read<Conversation>(POST, "conversations/", {{"player_id", playerId}});
}

Api::Record<Api::Conversation> Api::GetConversationAsync(int conversationId) {
    return Read<Conversation>(GET, ConversationPath(conversationId));
}

Api::Record<Api::Conversation> Api::SetMutedAsync(int conversationId, bool muted) {
    return Read<Conversation>(POST, ConversationPath(conversationId) + "mute/", {{"muted", muted}});
}

Api::Record<DirectChatReceiptResultDto> Api::SendReceiptsAsync(int conversationId, const std::string& deliveredUpTo,
                                                               const std::string& readUpTo) {
    const Json body = WithoutEmptyTexts({{"delivered_up_to", deliveredUpTo}, {"read_up_to", readUpTo}});
    return Read<DirectChatReceiptResultDto>(POST, ConversationPath(conversationId) + "receipts/", body);
}

Api::Record<DirectChatPageDto<Api::Message>> Api::GetMessagesAsync(int conversationId, const PageQuery& page) {
    return Read<DirectChatPageDto<Message>>(GET, WithPage(MessagesPath(conversationId), page));
}

Api::Record<DirectChatFeedDto<Api::Message>> Api::GetMessageChangesAsync(int conversationId,
                                                                         const DirectChatFeedCursor& cursor) {
    return Read<DirectChatFeedDto<Message>>(GET, MessagesPath(conversationId) + FeedQuery(cursor));
}

Api::Record<Api::Message> Api::SendMessageAsync(int conversationId, const DirectChatOutgoingMessage& message) {
    Json body = WithoutEmptyTexts({{"client_msg_id", message.ClientMessageId},
                                   {"message_type", message.MessageType},
                                   {"body", message.Body},
                                   {"sticker_id", message.StickerId},
                                   {"reply_to_id", message.ReplyToId},
                                   {"client_sent_time", message.ClientSentTime}});
    if (!message.StickerSlug.empty()) body.Set("metadata", {{"sticker_slug", message.StickerSlug}});
    return Read<Message>(POST, MessagesPath(conversationId), body);
}

Api::Record<Api::Message> Api::EditMessageAsync(int conversationId, const std::string& messageId,
                                                const std::string& body) {
    return Read<Message>(PATCH, MessagePath(conversationId, messageId), {{"body", body}});
}

Task<std::string> Api::DeleteMessageAsync(int conversationId, const std::string& messageId) {
    return Send(DELETE, MessagePath(conversationId, messageId), Json::Object());
}

Api::Record<DirectChatDeleteResultDto> Api::DeleteMessagesAsync(int conversationId, const Ids& messageIds) {
    const Json body{{"message_ids", engine::ToJson(messageIds)}};
    return Read<DirectChatDeleteResultDto>(POST, MessagesPath(conversationId) + "delete/", body);
}

Api::Record<DirectChatHideResultDto> Api::HideMessagesAsync(int conversationId, const Ids& messageIds) {
    const Json body{{"message_ids", engine::ToJson(messageIds)}};
    return Read<DirectChatHideResultDto>(POST, MessagesPath(conversationId) + "hide/", body);
}

Api::Record<DirectChatReactionResultDto> Api::SetReactionAsync(int conversationId, const std::string& messageId,
                                                               const std::string& reactionType) {
    const std::string path = MessagePath(conversationId, messageId) + "reaction/";
    return Read<DirectChatReactionResultDto>(PUT, path, {{"reaction_type", reactionType}});
}

Api::Record<DirectChatReactionResultDto> Api::RemoveReactionAsync(int conversationId, const std::string& messageId) {
    return Read<DirectChatReactionResultDto>(DELETE, MessagePath(conversationId, messageId) + "reaction/");
}

Task<std::string> Api::ReportMessageAsync(int conversationId, const std::string& messageId, const std::string& reason,
                                          const std::string& text) {
    const Json body = WithoutEmptyTexts({{"reason", reason}, {"text", text}});
    return Send(POST, MessagePath(conversationId, messageId) + "report/", body);
}

Task<std::string> HttpDirectChatApi::Send(Method method, std::string path, Json body) {
    if (canSend_.Alive() && !canSend_())
        throw DirectChatApiException(0, DirectChatErrorCodes::ChatInactive, "The friends page is closed.");
    auto response = SendAndRenewOnDenial(DirectChatHttpRequest(method, BasePath + path, std::move(body)));
    co_await engine::WhenAny(response, engine::RealSeconds(RequestTimeout));
    if (response.Done()) co_return co_await response;
    response.Stop();
    throw DirectChatApiException(0, "", "No answer from the server in time.");
}

// The chat's server also denies permission to a token that is merely old.
Task<std::string> HttpDirectChatApi::SendAndRenewOnDenial(DirectChatHttpRequest request) {
    auto sending = request.Send();
    auto reply = co_await sending;
    if (reply.status == 403 && reply.code == "permission_denied") {
        auto refreshing = net::AccessTokenRefresher::Get().Refresh();
        co_await refreshing;
        sending = request.Send();
        reply = co_await sending;
    }
    if (!reply) throw ToException(reply.status, reply.text);
    co_return reply.text;
}

}  // namespace social
