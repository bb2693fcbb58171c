#include "social/clans/chat/general_purpose_rest_chat_gateway.h"

#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/send_once.h"
#include "ui/toasts/failure_text.h"

namespace social::clans {

using chat::ChatActionResult;
using chat::ChatHistoryDirection;
using chat::SendChatMessageResult;
using engine::Json;
using engine::Task;

namespace {

struct ChatRestTextBody {
    static Json Fill(const std::string& message, const chat::ChatClientMessageId& clientMessageId,
                     const std::optional<chat::ChatServerMessageId>& replyTo = {}) {
        Json body{{"message", message}};
        if (replyTo) body.Set("reply_to", replyTo->Value);
        body.Set("message_type", "text");
        body.Set("metadata", {{"client_message_id", clientMessageId.Value}});
        body.Set("client_sent_time", chat::ClientSentTime());
        return body;
    }
};

struct GetChatHistoryRequest : net::Request<ChatRestHistoryDto> {
    explicit GetChatHistoryRequest(const chat::ChatHistoryQuery& query)
        : Request(GET, net::WithQuery("/api/clan/chat/",
                                      {{"limit", query.Limit},
                                       {"direction", query.Direction == ChatHistoryDirection::Next ? "asc" : "desc"},
                                       {"cursor", query.OffsetMessageId ? query.OffsetMessageId->Value : ""}})) {}
};

struct PostChatTextRequest : net::Request<ChatRestMessageDto> {
    explicit PostChatTextRequest(const chat::SendTextMessageToServerCommand& command)
        : Request(POST, "/api/clan/chat/",
                  ChatRestTextBody::Fill(command.Text, command.ClientMessageId, command.ReplyToMessageId)) {}
};

struct PatchChatTextRequest : net::Request<ChatRestMessageDto> {
    explicit PatchChatTextRequest(const chat::EditChatMessageToServerCommand& command)
        : Request(PATCH, Path("/api/clan/chat/{}/", command.MessageId.Value),
                  ChatRestTextBody::Fill(command.Text, command.ClientMessageId)) {}
};

struct PostChatStickerRequest : net::Request<ChatRestMessageDto> {
    explicit PostChatStickerRequest(const chat::SendStickerMessageToServerCommand& command)
        : Request(POST, "/api/clan/chat/send-sticker/") {
        const bool hasId = command.StickerCurrencyId > 0;
        Body().Set("sticker_id", hasId ? Json(command.StickerCurrencyId) : Json(command.StickerCurrencyName));
        Body().Set("message_type", "sticker");
        Body().Set("metadata",
                   {{"client_message_id", command.ClientMessageId.Value}, {"sticker_slug", command.StickerSlug}});
        Body().Set("client_sent_time", chat::ClientSentTime());
    }
};

struct DeleteChatRestRequest : net::Request<> {
    explicit DeleteChatRestRequest(const std::string& id) : Request(DELETE, Path("/api/clan/chat/{}/", id)) {}
};

struct ReportChatRestRequest : net::Request<> {
    explicit ReportChatRestRequest(const std::string& id) : Request(POST, Path("/api/clan/chat/{}/report-chat/", id)) {}
};

struct PostChatReactionRequest : net::Request<> {
    explicit PostChatReactionRequest(const chat::ReactToChatMessageToServerCommand& command)
        : Request(POST, Path("/api/clan/chat/{}/react/", command.MessageId.Value),
                  {{"reaction_type", command.Reaction}}) {}
};

struct GetChatReactionTypesRequest : net::Request<std::vector<ChatRestReactionTypeDto>> {
    GetChatReactionTypesRequest() : Request(GET, "/api/clan/chat/reaction-type/") {}
};

/// The server may say why, such as that the text is too long or that there are too many.
template <class Result> Result ToldFailure(const net::RawReply& reply) {
    constexpr int kTooManyRequests = 429;
    if (net::IsReasonedRefusal(reply) || reply.status == kTooManyRequests) ui::ToastFailure(reply);
    return Result::Failed();
}

}  // namespace

chat::ChatMessage GeneralPurposeRestChatGateway::MapRequired(const ChatRestMessageDto& dto) const {
    auto message = mapper_.Map(dto);
    if (!message) throw engine::JsonError("The successful response used an unsupported message_type.");
    return std::move(*message);
}

Task<SendChatMessageResult> GeneralPurposeRestChatGateway::SendTextAsync(chat::SendTextMessageToServerCommand command) {
    return sendQueue_.Enqueue<SendChatMessageResult>({this, [this, command] { return PostText(command); }});
}

Task<SendChatMessageResult> GeneralPurposeRestChatGateway::SendStickerAsync(
    chat::SendStickerMessageToServerCommand command) {
    return sendQueue_.Enqueue<SendChatMessageResult>({this, [this, command] { return PostSticker(command); }});
}

Task<SendChatMessageResult> GeneralPurposeRestChatGateway::PostText(chat::SendTextMessageToServerCommand command) {
    auto reply = co_await PostChatTextRequest(command).Send();
    co_return reply ? SendChatMessageResult::Accepted(MapRequired(*reply)) : ToldFailure<SendChatMessageResult>(reply);
}

Task<SendChatMessageResult> GeneralPurposeRestChatGateway::PostSticker(
    chat::SendStickerMessageToServerCommand command) {
    auto reply = co_await PostChatStickerRequest(command).Send();
    try {
        if (reply) co_return SendChatMessageResult::Accepted(MapRequired(*reply));
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[ClanChat] A sticker's confirmation was not read: {}", error.what());
    }
    co_return ToldFailure<SendChatMessageResult>(reply);
}

void GeneralPurposeRestChatGateway::RememberNoticeCursors(const ChatRestHistoryDto& history) {
    for (const ChatRestMessageDto& message : *history.results)
        if (message.metadata.id && !chat::IsBlankText(message.lookup_id))
            cursorsByNoticeId_[kNoticeIdPrefix + std::to_string(*message.metadata.id)] = message.lookup_id;
}

Task<chat::ChatMessages> GeneralPurposeRestChatGateway::LoadHistoryAsync(chat::ChatHistoryQuery query) {
    chat::ChatMessages page;
    if (query.OffsetMessageId && query.OffsetMessageId->Value.starts_with(kNoticeIdPrefix)) {
        const auto cursor = cursorsByNoticeId_.find(query.OffsetMessageId->Value);
        if (cursor == cursorsByNoticeId_.end()) co_return page;
        query.OffsetMessageId = chat::ChatServerMessageId(cursor->second);
    }
    while (query.Limit > 0) {
        auto reply = co_await GetChatHistoryRequest(query).Send();
        if (!reply) throw std::runtime_error("Clan chat request failed: " + reply.text);
        const chat::ChatMessages shown = mapper_.Map(*reply, query.Direction);
        RememberNoticeCursors(*reply);
        page.insert(query.Direction == ChatHistoryDirection::Next ? page.end() : page.begin(), shown.begin(),
                    shown.end());

        const auto& sent = *reply->results;
        if (std::ssize(sent) < query.Limit || chat::IsBlankText(sent.back().lookup_id)) break;
        const chat::ChatServerMessageId cursor(sent.back().lookup_id);
        if (std::exchange(query.OffsetMessageId, cursor) == cursor) break;
        query.Limit -= int(shown.size());
    }
    co_return page;
}

Task<ChatActionResult> GeneralPurposeRestChatGateway::DeleteAsync(chat::DeleteChatMessageToServerCommand command) {
    const auto reply = co_await net::RepeatUntilKnown(DeleteChatRestRequest(command.MessageId.Value));
    co_return ChatActionResult{reply || reply.code == "not_found"};  // perhaps on another phone
}

Task<ChatActionResult> GeneralPurposeRestChatGateway::EditAsync(chat::EditChatMessageToServerCommand command) {
    auto reply = co_await net::RepeatUntilKnown(PatchChatTextRequest(command));
    if (!reply) co_return ToldFailure<ChatActionResult>(reply);
    MapRequired(*reply);
    co_return ChatActionResult::Accepted();
}

Task<chat::ReportChatMessageResult> GeneralPurposeRestChatGateway::ReportAsync(
    chat::ReportChatMessageToServerCommand command) {
    using enum chat::ChatReportFailure;
    const std::string reported = "already_reported";
    const auto reply = co_await net::RepeatUntilKnown(ReportChatRestRequest(command.ReportedMessageId.Value), reported);
    if (reply) co_return chat::ReportChatMessageResult::Accepted();
    if (reply.code == reported) co_return chat::ReportChatMessageResult::Failed(AlreadyReported);
    ui::ToastFailure(reply);
    co_return chat::ReportChatMessageResult::Failed(Explained);
}

Task<ChatActionResult> GeneralPurposeRestChatGateway::ReactAsync(chat::ReactToChatMessageToServerCommand command) {
    // The same request again would withdraw the reaction.
    constexpr int kLookedThrough = 30;
    const chat::ChatHistoryQuery newest(command.NewerMessageId, ChatHistoryDirection::Previous, kLookedThrough);
    const auto isShown = [](const ChatRestHistoryDto& page, const chat::ReactToChatMessageToServerCommand& wanted) {
        return page.results && std::ranges::any_of(*page.results, [&](const ChatRestMessageDto& message) {
                   return message.lookup_id == wanted.MessageId.Value && message.my_reaction == wanted.Mine;
               });
    };
    const auto reply = co_await net::SendOnce(PostChatReactionRequest(command), GetChatHistoryRequest(newest), command,
                                              isShown, net::WhoWaits::Nobody);
    co_return ChatActionResult{reply.success};
}

Task<std::vector<chat::ChatReactionType>> GeneralPurposeRestChatGateway::LoadAsync() {
    auto reply = co_await GetChatReactionTypesRequest().Send();
    std::vector<chat::ChatReactionType> types;
    if (!reply) co_return types;
    for (const auto& [name, slug, icon] : *reply)
        if (!chat::IsBlankText(slug)) types.push_back({slug, chat::IsBlankText(name) ? slug : name, icon});
    co_return types;
}

ChatTransportFactory GeneralPurposeRestChatTransportFactory() {
    return [](const ChatFeatureRuntimeConfiguration&) -> engine::Own<ChatTransportStrategy> {
        auto gateway = engine::Make<GeneralPurposeRestChatGateway>();
        const auto gateways = ChatTransportGateways::Of(*gateway);
        return engine::Make<DelegatingChatTransportStrategy>(ChatTransportMode::Real, gateways, std::move(gateway));
    };
}

}  // namespace social::clans
