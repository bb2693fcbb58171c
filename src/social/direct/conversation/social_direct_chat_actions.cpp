/*
 * Carries out what the player does in an open direct chat: sending, editing, deleting, reacting
 * and reporting. Texts and stickers go through the send use cases and the timeline is sorted once
 * they are done. Deletions for several messages go straight to the API in batches, and each batch
 * leaves the timeline only after the server has answered. Ids that the timeline does not hold as
 * confirmed are dropped before a call is made.
 */
#include "chat/views/chat_view_helpers.h"
#include "engine/device/texts.h"
#include "social/direct/conversation/social_direct_chat_controller.h"

namespace social {

using namespace chat;
using engine::Task;
using engine::Texts;

Task<> SocialDirectChatController::SendTypedTextAsync(std::string text) {
    return SendLongTextAsync(text, MaxMessageLength);
}

Task<> SocialDirectChatController::SendTextAsync(std::string text, bool continues) {
    if (IsBlankText(text)) co_return;
    // Has to come before the text is moved away in the next statement.
    const auto sentBeforeAs = TakeIdOfReturned(text);
    co_await SortWhenSent(sendText_.SendTextAsync({std::move(text), TakeReply(), sentBeforeAs, continues}));
}

// Each piece after the first is marked as continuing, so the gateway holds back the rest once one
// has failed.
Task<> SocialDirectChatController::SendLongTextAsync(const std::string& text, int limit) {
    std::vector<Task<>> sends;
    for (std::string& chunk : DirectChatTextChunks::Split(text, limit))
        sends.push_back(SendTextAsync(std::move(chunk), !sends.empty()));
    return engine::WhenAll(std::move(sends));
}

Task<> SocialDirectChatController::SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) {
    return SortWhenSent(sendSticker_.SendStickerAsync({currencyId, currencyName, stickerSlug, TakeReply()}));
}

// A confirmed message takes its pending copy's place, which the peer's messages may have overtaken.
Task<> SocialDirectChatController::SortWhenSent(Task<> sending) {
    // Sorts after a failed send too, as long as the failure comes as a result and not as an
    // exception.
    co_await sending;
    Session.SortConfirmedByServerId();
}

// A reply in progress is dropped only once editing has really begun, so a refused edit leaves it
// alone.
bool SocialDirectChatController::BeginEditing(const std::string& id) {
    if (!ChatConversation::BeginEditing(id)) return false;
    CancelReply();
    return true;
}

Task<bool> SocialDirectChatController::EditAsync(EditChatMessageCommand command) {
    // An unchanged text counts as done without asking the server, so it does not become an edited
    // message.
    if (command.Message.Content == ChatMessageContent(TextChatContent(command.Text))) co_return true;
    co_return co_await edit_.EditAsync(std::move(command));
}

ChatDeletionQuestion SocialDirectChatController::AskBeforeDeleting(const ChatMessages& messages) const {
    ChatDeletionQuestion question = ChatConversation::AskBeforeDeleting(messages);
    if (messages.size() > 1)
        question.Text =
            Texts::Get("direct_chat.delete.several", {ChatText::LocalDigits(std::to_string(messages.size()))});
    // Deleting for everybody is offered only if all the messages are the player's own; one of the
    // peer's among them is enough to leave it out.
    if (!std::ranges::all_of(messages, [this](const ChatMessage& message) { return IsMine(message); })) return question;
    const std::string peer = mapper_.peer ? mapper_.peer->Name : "";
    question.ForEverybody =
        Texts::Get(IsBlankText(peer) ? "direct_chat.delete.for_peer" : "direct_chat.delete.for_named", {peer});
    return question;
}

// Each message must have a server id, as it is read without a test. A single message deleted for
// everybody takes the ordinary path for one message, the rest goes in batches.
Task<> SocialDirectChatController::DeleteMessagesAsync(ChatMessages messages, bool forEverybody) {
    if (forEverybody && messages.size() == 1) return DeleteAsync(messages.front());
    Ids ids;
    for (const ChatMessage& message : messages)
        ids.push_back(message.ServerMessageId->Value);
    return forEverybody ? DeleteForEveryoneAsync(ids, deleteBatchLimit_) : DeleteForMeAsync(ids, deleteBatchLimit_);
}

/// The ids that the timeline holds, each once.
std::vector<SocialDirectChatController::Ids> SocialDirectChatController::Batches(const Ids& ids, int batchLimit) const {
    // With a limit below 1 no batch would ever count as full, and all ids would land in one.
    const int limit = batchLimit < 1 ? DefaultDeleteBatchLimit : batchLimit;
    std::vector<Ids> batches;
    std::set<std::string> seen;
    for (const std::string& id : ids) {
        if (!FindConfirmed(id) || !seen.insert(id).second) continue;
        // Opens a batch only when an id needs it, so none is empty: 250 ids with a limit of 100
        // give 100, 100 and 50.
        if (batches.empty() || std::ssize(batches.back()) == limit) batches.emplace_back();
        batches.back().push_back(id);
    }
    return batches;
}

Task<> SocialDirectChatController::DeleteForMeAsync(Ids ids, int batchLimit) {
    const auto batches = Batches(ids, batchLimit);
    for (const Ids& batch : batches) {
        try {
            co_await api_.HideMessagesAsync(conversationId_, batch);
        } catch (const DirectChatApiException& error) {
            // Messages that the server does not find are removed from the timeline like hidden
            // ones. Any other failure stops here, and batches that went through before stay
            // removed.
            if (!error.Is(DirectChatErrorCodes::MessageNotFound)) co_return output_.ShowDeletedForMe(false);
        }
        Remove(batch);
    }
    // No toast when there was nothing to hide.
    if (!batches.empty()) output_.ShowDeletedForMe(true);
}

Task<> SocialDirectChatController::DeleteForEveryoneAsync(Ids ids, int batchLimit) {
    // Only the player's own messages can go for everybody; others are dropped silently.
    std::erase_if(ids, [this](const std::string& id) { return !FindConfirmed(id) || !IsMine(*FindConfirmed(id)); });
    if (ids.empty()) co_return;
    const ChatServerMessageId first(ids.front());
    try {
        // The batches are made before the first Remove, since Batches asks the timeline which ids
        // it still holds.
        for (const auto batches = Batches(ids, batchLimit); const Ids& batch : batches) {
            co_await api_.DeleteMessagesAsync(conversationId_, batch);
            Remove(batch);
        }
        co_return output_.deleteToasts.ShowDeleteSucceeded(first);
    } catch (const DirectChatApiException& error) {
        output_.deleteToasts.ShowDeleteFailed(first);
        // Other failures end with the toast. Only a message that was not found leads on to
        // catching up, which has to be awaited outside the handler.
        if (!error.Is(DirectChatErrorCodes::MessageNotFound)) co_return;
    }
    auto catchingUp = CatchUpAsync();  // the timeline shows a message that the server no longer has
    co_await catchingUp;
}

Task<> SocialDirectChatController::ReactAsync(std::string id, std::string reaction) {
    if (FindConfirmed(id) && reactionsEnabled_ && !IsReadOnly())
        co_await react_.ReactAsync({ChatServerMessageId(id), std::move(reaction)});
}

Task<> SocialDirectChatController::ReportWithReasonAsync(ChatMessage message, std::string explanation) {
    // Does nothing for a message without a server id, for the player's own, or without an
    // explanation.
    if (!message.ServerMessageId || IsMine(message) || IsBlankText(explanation)) co_return;
    const auto result = co_await gateway_.ReportWithText(message.ServerMessageId->Value, explanation);
    if (result.IsAccepted)
        output_.reportToasts.ShowReportSucceeded(*message.ServerMessageId);
    else
        output_.reportToasts.ShowReportFailed(*message.ServerMessageId, result.Failure);
}

}  // namespace social
