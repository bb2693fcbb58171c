/*
 * Puts together what one clan chat needs from a configuration, a transport and a socket that is
 * attached afterwards. The use cases share one session: sending, editing and deleting work on it,
 * the history use cases fill it by pages, and the socket adds live messages. The members refer to
 * each other and are initialised in the order of their declaration, so moving one above something
 * it uses breaks the wiring. A caller attaches the socket first and then calls Open.
 */
#pragma once
#include "chat/application/history_use_cases.h"
#include "chat/presenters/chat_timeline_presenter.h"
#include "chat/runtime/chat_adapters.h"
#include "chat/runtime/chat_transport.h"

namespace chat {

// Read while the context is being constructed; the context keeps no reference to it as a whole.
struct ChatFeatureRuntimeConfiguration {
    ChatTransportMode transportMode = ChatTransportMode::Fake;
    bool hasVerifiedPhoneNumber = true;  // when the account can't tell
    bool isSendingEnabled = true;
    std::string disabledExplanation;
    int newestPageLimit = 30, maxTimelineItems = 200;
    int participantId = 0;  // 0: the signed-in player

    // The explanation counts only while sending is disabled.
    ChatSendingAvailability SendingAvailability() const {
        return isSendingEnabled ? ChatSendingAvailability::Enabled()
                                : ChatSendingAvailability::Disabled(disabledExplanation);
    }
    // Filled by position: the page limit first, then the timeline's limit, which is {30, 200} by
    // default.
    ChatHistorySettings CreateHistorySettings() const { return {newestPageLimit, maxTimelineItems}; }
};

/// The clan's socket, which hands live messages to the context's session. Its end disconnects it.
struct ChatSocketLifecycle : engine::Object {
    /// True when it has started to open; false when it is open already or must stay closed.
    virtual bool Open() = 0;
    virtual void Close() = 0;
    virtual ChatPresenceSource* Presence() = 0;
    engine::Event<> FirstConnected, Reconnected;  // since the last Open
};

// Ready is also the state before the first load and after Close, so it doesn't prove that messages
// are there. A load goes from Loading to Ready or Failed.
enum class ChatHistoryState { Ready, Loading, Failed };

/// Owns one clan chat: its session, transport, use cases and presenters. The order of the members is their wiring.
class ChatFeatureRuntimeContext final : public engine::Object {
public:
    // The transport must not be null, since the initialiser of gateways_ already calls it.
    ChatFeatureRuntimeContext(const ChatFeatureRuntimeConfiguration& configuration,
                              engine::Own<ChatTransportStrategy> transport);
    // Has to come before Open, which does nothing without a socket.
    void AttachSocket(engine::Own<ChatSocketLifecycle> socketLifecycle);

    /// In real mode: opens the socket and loads the newest page.
    void Open();
    // Works without a socket too, and runs once more when the context retires.
    void Close();
    // Tells whether Open succeeded and Close has not followed. It stays true while the connection
    // is down, and false in fake mode.
    bool IsOpen() const { return isOpen_; }
    /// False in fake mode, where the screen loads the first page.
    bool LifecycleOwnsInitialHistory() const { return lifecycleOwnsInitialHistory_; }
    // Null until a socket is attached.
    ChatPresenceSource* MembersPresence() const { return socketLifecycle_ ? socketLifecycle_->Presence() : nullptr; }
    /// Runs ScrollToNewestInputPort and keeps HistoryState.
    engine::Task<> LoadNewestAsync();
    ChatHistoryState HistoryState() const { return historyState_; }
    engine::Event<> Opened, SocketReconnected, HistoryStateChanged;

    // Stands first because gateways_ is read from it, and is therefore also destroyed last.
    const engine::Own<ChatTransportStrategy> Transport;
    const ChatParticipantId CurrentParticipantId;
    ChatSession Session;
    ChatComposerState ComposerState;
    ChatRuntimeFeedback Feedback;
    // Gets the outcomes of DeleteSelectedInputPort only; those of DeleteInputPort go to toasts.
    CountingDeleteChatMessageOutputPort DeleteSelectedOutcome;
    UniqueChatClientMessageIdProvider ClientMessageIdProvider;
    ServiceBackedChatPhoneVerificationProvider PhoneVerificationProvider;
    ServiceBackedChatSendingAvailabilityProvider SendingAvailabilityProvider;
    ServiceBackedChatHistoryAvailabilityProvider HistoryAvailabilityProvider;

private:
    void OnRetire() override { Close(); }
    void SetHistoryState(ChatHistoryState state);
    engine::Task<> LoadFirstPage();

    const bool lifecycleOwnsInitialHistory_;
    bool isOpen_ = false;
    ChatHistoryState historyState_ = ChatHistoryState::Ready;
    engine::Own<ChatSocketLifecycle> socketLifecycle_;

    const ChatTransportGateways gateways_ = Transport->Gateways();
    FixedChatParticipantProvider participant_{CurrentParticipantId};
    // One queue for all the history use cases, which get it through history_.
    ChatHistoryRequestQueue requestQueue_;
    const ChatHistoryOptions history_{&HistoryAvailabilityProvider, &requestQueue_};
    // Filled by position, so the order has to follow the fields of ChatSendingPorts. Text and
    // stickers are sent through the same ports.
    const ChatSendingPorts sending_{
        Session,  gateways_.MessageGateway,   participant_, ClientMessageIdProvider, PhoneVerificationProvider,
        Feedback, SendingAvailabilityProvider};
    VornChatClipboardGateway clipboard_;
    ReportChatMessageToastOutputPort reportToasts_;
    CopyChatMessageToastOutputPort copyToasts_;
    ReactToChatMessageToastOutputPort reactToasts_;
    DeleteChatMessageToastOutputPort deleteToasts_;
    CompositeDeleteChatMessageOutputPort deleteOutput_{Feedback, deleteToasts_};
    // Differs from deleteOutput_ in its second receiver: deleting a selection is counted instead
    // of raising toasts.
    CompositeDeleteChatMessageOutputPort deleteSelectedOutput_{Feedback, DeleteSelectedOutcome};

public:
    // The ports from here on are public but stand below the private members, because they are
    // built from them.
    SendTextMessageUseCase SendTextInputPort{sending_};
    SendStickerMessageUseCase SendStickerInputPort{sending_};
    BeginEditingChatMessageUseCase BeginEditingInputPort{ComposerState, participant_};
    EditChatMessageUseCase EditInputPort{Session, gateways_.EditGateway, participant_, Feedback,
                                         SendingAvailabilityProvider};
    DeleteChatMessageUseCase DeleteInputPort{Session, gateways_.DeletionGateway, participant_, deleteOutput_};
    DeleteChatMessageUseCase DeleteSelectedInputPort{Session, gateways_.DeletionGateway, participant_,
                                                     deleteSelectedOutput_};
    ReportChatMessageUseCase ReportInputPort{gateways_.ReportGateway, participant_, reportToasts_};
    CopyChatMessageUseCase CopyInputPort{clipboard_, copyToasts_};
    // Filled in the constructor's body; test it before use.
    std::optional<ReactToChatMessageUseCase> ReactInputPort;  // none without a reaction gateway
    // Null without a reaction gateway, and also when the gateway is no catalogue.
    ChatReactionCatalogue* const ReactionCatalogue = dynamic_cast<ChatReactionCatalogue*>(gateways_.ReactionGateway);
    ProfileOpenerAdapter OpenUserProfileInputPort;
    DonateCouponToClanMembersToastOutputPort DonateCouponToClanMembersInputPort;

    LoadPreviousChatMessagesUseCase LoadPreviousInputPort{Session, gateways_.HistoryGateway, history_};
    LoadNextChatMessagesUseCase LoadNextInputPort{Session, gateways_.HistoryGateway, history_};
    ResumeChatHistoryUseCase ResumeHistoryInputPort{Session, gateways_.HistoryGateway, history_};
    CatchUpChatHistoryUseCase CatchUp{Session, gateways_.HistoryGateway, CurrentParticipantId, history_};
    ScrollToNewestMessagesUseCase ScrollToNewestInputPort{Session, gateways_.HistoryGateway, Feedback, history_};

    // Reactions are offered on the same condition under which ReactInputPort exists.
    ChatMessageActionsPresenter MessageActionsPresenter{.CanEditOwnMessages = true,
                                                        .CanDeleteOwnMessages = true,
                                                        .CanReplyToMessages = true,
                                                        .CanReactToMessages = gateways_.ReactionGateway != nullptr};
    ChatTimelinePresenter TimelinePresenter{MessageActionsPresenter, {}};
};

}  // namespace chat
