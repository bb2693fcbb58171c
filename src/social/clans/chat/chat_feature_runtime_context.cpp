/*
 * Runs the clan's conversation: it wires the use cases to the socket, opens and closes the chat,
 * and passes the screen's calls on to the use cases. In real mode Open starts the socket and loads
 * the newest page, while reconnects fetch what was missed meanwhile. Close stops the socket,
 * leaves the conversation and empties the session. A socket has to be attached before Open can do
 * anything.
 */
#include "social/clans/chat/chat_feature_runtime_context.h"

#include "foundation/util/log.h"

namespace social::clans {

using engine::Task;
using foundation::LogWarning;

ChatFeatureRuntimeContext::ChatFeatureRuntimeContext(const ChatFeatureRuntimeConfiguration& configuration,
                                                     engine::Own<ChatTransportStrategy> transport)
    : ChatConversation(configuration.CreateHistorySettings(), configuration.Participant(), "[ClanChat] "),
      Transport(std::move(transport)),
      PhoneVerificationProvider(configuration.hasVerifiedPhoneNumber),
      SendingAvailabilityProvider(configuration.SendingAvailability()),
      lifecycleOwnsInitialHistory_(configuration.transportMode == ChatTransportMode::Real) {
    const bool canWrite = Availability().IsSendingEnabled;
    // Decided once, at construction. With sending switched off, editing and replying go too, while
    // own messages can still be deleted; reactions depend on the gateway alone.
    MessageActionsPresenter = {.CanEditOwnMessages = canWrite,
                               .CanDeleteOwnMessages = true,
                               .CanReplyToMessages = canWrite,
                               .CanReactToMessages = gateways_.ReactionGateway != nullptr};
    if (gateways_.ReactionGateway) ReactInputPort.emplace(Session, *gateways_.ReactionGateway, reactToasts_);
    // Listens to the context's own event, which exists before any socket does; AttachSocket later
    // feeds the reconnects into it.
    SocketReconnected.Add(&ResumeHistoryInputPort, &ResumeChatHistoryUseCase::FetchMissedAndChanged);
    Session.Changed.Add(this, [this] {  // a message may arrive after the chat was closed, and comes with its next page
        // Asking for a confirmed id leaves a session alone that holds none, and so also ends the
        // matter once the session has been cleared.
        if (lifecycleOwnsInitialHistory_ && IsLeft() && Session.TryGetNewestConfirmedMessageId()) Session.Clear();
    });
}

void ChatFeatureRuntimeContext::AttachSocket(engine::Own<ChatSocketLifecycle> socketLifecycle) {
    socketLifecycle_ = std::move(socketLifecycle);
    // The first connection fetches just what was missed; a reconnect also fetches what was changed
    // in the meantime.
    socketLifecycle_->FirstConnected.Add(&ResumeHistoryInputPort, &ResumeChatHistoryUseCase::FetchMissed);
    socketLifecycle_->Reconnected.Add(this, [this] { SocketReconnected.Raise(); });
}

void ChatFeatureRuntimeContext::Open(int clanId) {
    // A second Open does nothing, even for another clan: Close has to come between them.
    if (!lifecycleOwnsInitialHistory_ || isOpen_) return;
    KeepUnsentTextsAs(NameFor(clanId));  // also while the history is switched off, since the player can write
    if (!socketLifecycle_ || !socketLifecycle_->Open()) return;
    // Set before Opened is raised, so that its listeners already see IsOpen() as true.
    isOpen_ = true;
    LoadFirstPage().Forget();  // before the screen asks for unsent texts, since the page may hold them
    Opened.Raise();
}

void ChatFeatureRuntimeContext::Close() {
    // May be called when nothing is open: OnRetire and the bootstrap do so without asking.
    // Clearing the flag lets the next Open start afresh.
    isOpen_ = false;
    if (socketLifecycle_) socketLifecycle_->Close();
    Leave();
    Session.Clear();
}

Task<> ChatFeatureRuntimeContext::LoadFirstPage() {
    // The task is detached, so a failure has to be caught here. It is logged, and the chat stays
    // open without its first page.
    try {
        co_await LoadNewestAsync();
    } catch (const std::exception& error) {
        LogWarning("{}The newest messages were not loaded: {}", LogTag, error.what());
    }
}

Task<ChatPageNavigationResult> ChatFeatureRuntimeContext::LoadPageAsync(ChatServerMessageId boundary,
                                                                        ChatHistoryDirection direction) {
    return direction == ChatHistoryDirection::Previous ? LoadPreviousInputPort.LoadPreviousAsync(std::move(boundary))
                                                       : LoadNextInputPort.LoadNextAsync(std::move(boundary));
}

Task<bool> ChatFeatureRuntimeContext::EnsureReplyTargetAsync(std::string id) {
    return LoadQuotedInputPort.LoadAsync(std::move(id));
}

Task<> ChatFeatureRuntimeContext::SendTypedTextAsync(std::string text) {
    // Has to come first, since the next line moves the text away.
    const auto sentBeforeAs = TakeIdOfReturned(text);
    return SendTextInputPort.SendTextAsync({std::move(text), TakeReply(), sentBeforeAs});
}

Task<> ChatFeatureRuntimeContext::SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) {
    return SendStickerInputPort.SendStickerAsync({currencyId, std::move(currencyName), std::move(stickerSlug)});
}

Task<bool> ChatFeatureRuntimeContext::EditAsync(EditChatMessageCommand command) {
    // Awaited here rather than passed on, so that a refused edit can show its toast before the
    // caller gets the answer.
    const bool isAccepted = co_await EditInputPort.EditAsync(std::move(command));
    if (!isAccepted) ShowChatToast("chat.toast.edit_failed");
    co_return isAccepted;
}

Task<> ChatFeatureRuntimeContext::DeleteMessagesAsync(ChatMessages messages, bool) {
    // A single message reports through its own toasts; a selection goes through a counting port,
    // so that one toast sums it up.
    return messages.size() == 1 ? DeleteInputPort.DeleteAsync(messages.front())
                                : DeleteSelectedAsync(std::move(messages));
}

Task<> ChatFeatureRuntimeContext::DeleteSelectedAsync(ChatMessages messages) {
    DeleteSelectedOutcome.Reset();
    // Deletes one message after another. A logic_error skips that message and the loop goes on;
    // other exceptions end it.
    for (const ChatMessage& message : messages) {
        try {
            co_await DeleteSelectedInputPort.DeleteAsync(message);
        } catch (const std::logic_error& error) {
            LogWarning("[Chat] A picked message was not deleted: {}", error.what());
        }
    }
    // Any shortfall counts as a failure: with three picked and one refused, Succeeded is 2, not 3,
    // and the failure toast is shown. The first message's id stands for the whole selection.
    if (DeleteSelectedOutcome.Succeeded == int(messages.size()))
        deleteToasts_.ShowDeleteSucceeded(*messages.front().ServerMessageId);
    else
        deleteToasts_.ShowDeleteFailed(*messages.front().ServerMessageId);
}

Task<> ChatFeatureRuntimeContext::ReactAsync(std::string id, std::string reaction) {
    // Does nothing without a reaction gateway or for an empty id.
    if (ReactInputPort && !id.empty())
        co_await ReactInputPort->ReactAsync({ChatServerMessageId(std::move(id)), std::move(reaction)});
}

}  // namespace social::clans
