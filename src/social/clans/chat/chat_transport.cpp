/*
 * Builds the chat transports and implements a chat server held in memory. One factory makes a fake
 * server with each transport, one wraps gateways supplied by the caller, and one throws when it is
 * called. The fake gateway's coroutines pass each command straight to the server, which keeps its
 * messages in a contiguous list, appends new ones at the end and answers accepted or failed.
 * One-shot flags make the next send, report, delete or edit fail.
 */
#include "social/clans/chat/chat_transport.h"

namespace social::clans {

using engine::Own;
using engine::Task;

namespace {
constexpr std::string_view kFakeIdPrefix = "server-";
}

ChatTransportFactory DeterministicFakeChatTransportFactory() {
    // Each call makes a new strategy with a server of its own, so two transports share no
    // messages.
    return [](auto&) { return engine::Make<DeterministicFakeChatTransportStrategy>(); };
}

ChatTransportFactory ProvidedGatewaysChatTransportFactory(ChatTransportMode mode, ChatTransportGateways gateways) {
    // Thrown while the factory is being made, before a transport is asked for.
    if (mode == ChatTransportMode::Fake)
        throw std::invalid_argument("Use the dedicated fake transport factory for fake mode.");
    // The copy captured here still refers to the caller's gateways, and no owner is passed along,
    // so they must outlive the factory's transports.
    return [=](auto&) { return engine::Make<DelegatingChatTransportStrategy>(mode, gateways); };
}

ChatTransportFactory UnsupportedRealChatTransportFactory() {
    // Making this factory succeeds; only calling it throws. The return type is spelled out because
    // a body without a return would be deduced as void.
    return [](auto&) -> Own<ChatTransportStrategy> {
        throw std::logic_error("Real chat transport is selected, but no real transport factory is wired yet.");
    };
}

// Replaces the messages and forgets the reports, but leaves the reject flags and the id counter's
// progress as they are.
void DeterministicFakeChatServer::Seed(const ChatMessages& seedMessages) {
    messages_.clear();
    reports_.clear();
    for (auto& message : seedMessages) {
        if (!message.ServerMessageId) throw std::invalid_argument("Fake server messages must be confirmed.");
        messages_.push_back(message);
        const std::string_view id = message.ServerMessageId->Value;
        // Ids of another form are stored unchanged and do not move the counter.
        if (!id.starts_with(kFakeIdPrefix)) continue;
        int number = 0;
        const auto parsed = std::from_chars(id.data() + kFakeIdPrefix.size(), id.data() + id.size(), number);
        // The digits must reach the end of the id: "server-7" moves the counter to at least 8,
        // while "server-7a" is passed over. The limit keeps number + 1 from overflowing, and a
        // value too large for int leaves number at 0, which cannot raise the counter.
        if (parsed.ptr == id.data() + id.size() && number < std::numeric_limits<int>::max())
            nextServerNumber_ = std::max(nextServerNumber_, number + 1);
    }
}

// Overwrites any server id and delivery state the message had. The reference points into
// messages_, so a later Store, Seed or delete can invalidate it.
const ChatMessage& DeterministicFakeChatServer::Store(ChatMessage message) {
    message.ServerMessageId = ChatServerMessageId(std::string(kFakeIdPrefix) + std::to_string(nextServerNumber_++));
    message.DeliveryState = ChatMessageDeliveryState::Confirmed;
    return messages_.emplace_back(std::move(message));
}

ChatMessage* DeterministicFakeChatServer::Find(const ChatServerMessageId& id) {
    // The pointer given back is into messages_ too, which lets callers turn it into a position by
    // subtracting data().
    const auto found = std::ranges::find_if(messages_, [&](auto& message) { return message.ServerMessageId == id; });
    return found == messages_.end() ? nullptr : &*found;
}

SendChatMessageResult DeterministicFakeChatServer::Receive(ChatMessage message) {
    // The flag is used up by this attempt, and a rejected message is not stored and takes no
    // number.
    if (std::exchange(rejectNextSend_, false)) return SendChatMessageResult::Failed();
    Store(std::move(message));
    return SendChatMessageResult::Accepted();
}

SendChatMessageResult DeterministicFakeChatServer::ReceiveText(const SendTextMessageToServerCommand& command) {
    return Receive(ChatMessage::Pending(command.ClientMessageId, command.AuthorId, TextChatContent(command.Text)));
}

SendChatMessageResult DeterministicFakeChatServer::ReceiveSticker(const SendStickerMessageToServerCommand& command) {
    return Receive(
        ChatMessage::Pending(command.ClientMessageId, command.AuthorId, StickerChatContent(command.StickerSlug)));
}

// With messages 1 to 5 and a Limit of 2, no offset gives 4 and 5 whatever the direction, Previous
// from 4 gives 2 and 3, and Next from 4 gives 5. The offset message is left out, and the order
// stays that of messages_.
ChatMessages DeterministicFakeChatServer::LoadHistory(const ChatHistoryQuery& query) {
    auto offset = messages_.end();
    if (query.OffsetMessageId) {
        const ChatMessage* found = Find(*query.OffsetMessageId);
        // An unknown offset gives an empty page, not the newest one.
        if (!found) return {};
        offset = messages_.begin() + (found - messages_.data());
        if (query.Direction == ChatHistoryDirection::Next)
            return {offset + 1, std::ranges::next(offset + 1, query.Limit, messages_.end())};
    }
    // The bounded prev stops at the first message, so a page may be shorter than Limit.
    return {std::ranges::prev(offset, query.Limit, messages_.begin()), offset};
}

ReportChatMessageResult DeterministicFakeChatServer::ReceiveReport(const ReportChatMessageToServerCommand& command) {
    if (std::exchange(rejectNextReport_, false)) return ReportChatMessageResult::Failed();
    // The message is not looked up, so a report is kept whether or not its id is known.
    reports_.push_back(command);
    return ReportChatMessageResult::Accepted();
}

DeleteChatMessageResult DeterministicFakeChatServer::ReceiveDelete(const DeleteChatMessageToServerCommand& command) {
    const ChatMessage* message = Find(command.MessageId);
    // The exchange comes first so that the flag is used up even when the message is missing; after
    // the other test, || could skip it.
    if (std::exchange(rejectNextDelete_, false) || !message) return DeleteChatMessageResult::Failed();
    messages_.erase(messages_.begin() + (message - messages_.data()));
    return DeleteChatMessageResult::Accepted();
}

EditChatMessageResult DeterministicFakeChatServer::ReceiveEdit(const EditChatMessageToServerCommand& command) {
    ChatMessage* message = Find(command.MessageId);
    // The flag is again read first. A message without text, such as a sticker, cannot be edited.
    if (std::exchange(rejectNextEdit_, false) || !message || !message->AsText()) return EditChatMessageResult::Failed();
    *message = message->EditText(TextChatContent(command.Text));
    return EditChatMessageResult::Accepted();
}

Task<SendChatMessageResult> DeterministicFakeChatGateway::SendTextAsync(SendTextMessageToServerCommand command) {
    // There is no await in these coroutines, so once one runs, it finishes without pausing.
    co_return server_.ReceiveText(command);
}

Task<SendChatMessageResult> DeterministicFakeChatGateway::SendStickerAsync(SendStickerMessageToServerCommand command) {
    co_return server_.ReceiveSticker(command);
}

Task<ChatMessages> DeterministicFakeChatGateway::LoadHistoryAsync(ChatHistoryQuery query) {
    co_return server_.LoadHistory(query);
}

Task<ReportChatMessageResult> DeterministicFakeChatGateway::ReportAsync(ReportChatMessageToServerCommand command) {
    co_return server_.ReceiveReport(command);
}

Task<DeleteChatMessageResult> DeterministicFakeChatGateway::DeleteAsync(DeleteChatMessageToServerCommand command) {
    co_return server_.ReceiveDelete(command);
}

Task<EditChatMessageResult> DeterministicFakeChatGateway::EditAsync(EditChatMessageToServerCommand command) {
    co_return server_.ReceiveEdit(command);
}

}  // namespace social::clans
