/*
 * Sets up a clan chat's runtime and takes it through opening, loading and closing. Open starts the
 * attached socket, announces itself and loads the newest page without waiting for it. Both
 * connection events of the socket lead to CatchUp, which fills the gaps in the session. Close
 * undoes Open and empties the session.
 */
#include "chat/runtime/chat_feature_runtime_context.h"

#include "foundation/util/log.h"

namespace chat {

ChatFeatureRuntimeContext::ChatFeatureRuntimeContext(const ChatFeatureRuntimeConfiguration& configuration,
                                                     engine::Own<ChatTransportStrategy> transport)
    : Transport(std::move(transport)),
      CurrentParticipantId(configuration.participantId ? ChatParticipantId{configuration.participantId}
                                                       : DataManagerChatParticipantProvider().CurrentParticipantId()),
      Session(configuration.CreateHistorySettings()),
      PhoneVerificationProvider(configuration.hasVerifiedPhoneNumber),
      SendingAvailabilityProvider(configuration.SendingAvailability()),
      lifecycleOwnsInitialHistory_(configuration.transportMode == ChatTransportMode::Real) {
    // The use case takes its gateway by reference, so it can only be built once the pointer is
    // known to be set.
    if (gateways_.ReactionGateway) ReactInputPort.emplace(Session, *gateways_.ReactionGateway, reactToasts_);
    SocketReconnected.Add(&CatchUp, &CatchUpChatHistoryUseCase::FetchMissedAndChanged);
}

void ChatFeatureRuntimeContext::AttachSocket(engine::Own<ChatSocketLifecycle> socketLifecycle) {
    socketLifecycle_ = std::move(socketLifecycle);
    // A first connection fetches only what was missed; a later one goes through SocketReconnected,
    // to which the constructor tied FetchMissedAndChanged.
    socketLifecycle_->FirstConnected.Add(&CatchUp, &CatchUpChatHistoryUseCase::FetchMissed);
    socketLifecycle_->Reconnected.Add(this, [this] { SocketReconnected.Raise(); });
}

void ChatFeatureRuntimeContext::Open() {
    // The socket is asked last, so in fake mode it is never opened. When it answers false, a
    // repeated Open neither raises Opened nor loads again.
    if (!lifecycleOwnsInitialHistory_ || !socketLifecycle_ || !socketLifecycle_->Open()) return;
    isOpen_ = true;
    Opened.Raise();
    LoadFirstPage().Forget();
}

void ChatFeatureRuntimeContext::Close() {
    isOpen_ = false;
    historyState_ = ChatHistoryState::Ready;
    if (socketLifecycle_) socketLifecycle_->Close();
    ComposerState.CancelEditing();
    Session.Clear();
}

engine::Task<> ChatFeatureRuntimeContext::LoadNewestAsync() {
    SetHistoryState(ChatHistoryState::Loading);
    try {
        co_await ScrollToNewestInputPort.ScrollToNewestAsync();
    } catch (...) {
        // Listeners learn of the failure before the exception goes on to the caller.
        SetHistoryState(ChatHistoryState::Failed);
        throw;
    }
    SetHistoryState(ChatHistoryState::Ready);
}

engine::Task<> ChatFeatureRuntimeContext::LoadFirstPage() {
    try {
        co_await LoadNewestAsync();
    } catch (const std::exception& error) {
        foundation::LogWarning("[ClanChat] The newest messages were not loaded: {}", error.what());
    }
}

void ChatFeatureRuntimeContext::SetHistoryState(ChatHistoryState state) {
    // Stored before the event, so that a listener that asks HistoryState() gets the new value.
    historyState_ = state;
    HistoryStateChanged.Raise();
}

}  // namespace chat
