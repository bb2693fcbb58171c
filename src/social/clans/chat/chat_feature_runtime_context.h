/*
 * Describes a clan chat's settings, its socket and the context that joins them to the
 * conversation. The context takes a transport, draws the gateways from it, and builds on them the
 * use cases that send, edit, delete, report, react and load history. These share one session, and
 * the history loaders share one request queue. The socket is attached separately and may be
 * absent.
 */
#pragma once
#include "chat/runtime/chat_conversation.h"
#include "social/clans/chat/chat_transport.h"
#include "social/clans/chat/clan_chat_activation_service.h"

namespace social::clans {

// Read while the context is constructed and not kept by it, so a later change does not reach an
// existing context. The defaults describe a fake chat in which the player may write.
struct ChatFeatureRuntimeConfiguration {
    ChatTransportMode transportMode = ChatTransportMode::Fake;
    bool hasVerifiedPhoneNumber = true;  // when the account can't tell
    bool isSendingEnabled = true;
    std::string disabledExplanation;
    int newestPageLimit = 30, maxTimelineItems = 200;
    int participantId = 0;  // 0: the signed-in player

    ChatSendingAvailability SendingAvailability() const {
        return isSendingEnabled ? ChatSendingAvailability::Enabled()
                                : ChatSendingAvailability::Disabled(disabledExplanation);
    }
    // Filled by position with two ints: a swap of the page limit and the timeline limit would
    // compile.
    ChatHistorySettings CreateHistorySettings() const { return {newestPageLimit, maxTimelineItems}; }
    ChatParticipantId Participant() const {
        // Any id other than 0 is taken as it is; 0 asks the provider at the time of the call.
        return participantId ? ChatParticipantId{participantId}
                             : DataManagerChatParticipantProvider().CurrentParticipantId();
    }
};

/// The clan's socket, which hands live messages to the context's session. Its end disconnects it.
struct ChatSocketLifecycle : engine::Object {
    /// True when it has started to open; false when it is open already or must stay closed.
    virtual bool Open() = 0;
    // The context calls this whenever it closes, even if Open was never called or returned false,
    // so an implementation has to bear that.
    virtual void Close() = 0;
    virtual ChatPresenceSource* Presence() = 0;
    engine::Event<> FirstConnected, Reconnected;  // since the last Open
};

/// The clan's conversation, with its transport and use cases. The order of the members is their wiring.
class ChatFeatureRuntimeContext final : public ChatConversation {
public:
    ChatFeatureRuntimeContext(const ChatFeatureRuntimeConfiguration& configuration,
                              engine::Own<ChatTransportStrategy> transport);
    // Takes ownership, and has to come before Open, which returns at once when there is no socket.
    void AttachSocket(engine::Own<ChatSocketLifecycle> socketLifecycle);

    // Serves as the key under which unsent texts are kept and under which a left conversation is
    // found again, for example "clan 7". Both uses have to build the name here, or they no longer
    // match.
    static std::string NameFor(int clanId) { return fmt::format("clan {}", clanId); }
    /// In real mode: opens the socket and loads the newest page.
    void Open(int clanId);
    /// What is on its way still goes out.
    void Close();
    // Stays false in fake mode, where Open returns before it sets the flag.
    bool IsOpen() const { return isOpen_; }
    /// False in fake mode, where the screen loads the first page.
    bool LifecycleOwnsInitialHistory() const { return lifecycleOwnsInitialHistory_; }
    // Null without a socket. The pointer is borrowed from the socket, which the context owns.
    ChatPresenceSource* MembersPresence() const { return socketLifecycle_ ? socketLifecycle_->Presence() : nullptr; }
    // Opened is raised once the first page has begun to load. SocketReconnected passes on the
    // socket's reconnects, so listeners need not know the socket.
    engine::Event<> Opened, SocketReconnected;

    // As the screen needs them
    ChatSendingAvailability Availability() const override { return SendingAvailabilityProvider.Availability(); }
    engine::Task<ChatPageNavigationResult> LoadPageAsync(ChatServerMessageId boundary,
                                                         ChatHistoryDirection direction) override;
    engine::Task<bool> EnsureReplyTargetAsync(std::string id) override;
    bool IsCatchingUp() const override { return ResumeHistoryInputPort.IsFilling(); }
    engine::Task<> SendTypedTextAsync(std::string text) override;
    /// Never as a reply: one that was begun waits for the next text.
    engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) override;
    engine::Task<> DeleteMessagesAsync(ChatMessages messages, bool forEverybody) override;
    engine::Task<> ReactAsync(std::string id, std::string reaction) override;

    // Stands before gateways_, whose initializer calls it. Members are destroyed in reverse order,
    // so the transport also outlives the use cases built on its gateways.
    const engine::Own<ChatTransportStrategy> Transport;
    ChatRuntimeFeedback Feedback;
    // Counts the deletions of one selection; DeleteSelectedAsync resets it before it starts and
    // compares it with the number of picked messages afterwards.
    CountingDeleteChatMessageOutputPort DeleteSelectedOutcome;
    ServiceBackedChatPhoneVerificationProvider PhoneVerificationProvider;
    ServiceBackedChatSendingAvailabilityProvider SendingAvailabilityProvider;
    ServiceBackedChatHistoryAvailabilityProvider HistoryAvailabilityProvider;

private:
    // Retiring counts as closing, so the socket does not stay open.
    void OnRetire() override { Close(); }
    engine::Task<> LoadNewestPage() override { return ScrollToNewestInputPort.ScrollToNewestAsync(); }
    engine::Task<bool> EditAsync(EditChatMessageCommand command) override;
    engine::Task<> LoadFirstPage();
    engine::Task<> DeleteSelectedAsync(ChatMessages messages);

    // Fixed by the transport mode at construction: true in real mode, where Open loads the first
    // page.
    const bool lifecycleOwnsInitialHistory_;
    bool isOpen_ = false;
    engine::Own<ChatSocketLifecycle> socketLifecycle_;

    const ChatTransportGateways gateways_ = Transport->Gateways();
    // Shared through history_ by the five use cases that load messages, so their requests meet in
    // one queue.
    ChatHistoryRequestQueue requestQueue_;
    const ChatHistoryOptions history_{&HistoryAvailabilityProvider, &requestQueue_};
    // Texts and stickers are sent through the same ports, and thus under the same checks of phone
    // number and availability.
    const ChatSendingPorts sending_{
        Session,  gateways_.MessageGateway,   participant_, ClientMessageIdProvider, PhoneVerificationProvider,
        Feedback, SendingAvailabilityProvider};
    ReportChatMessageToastOutputPort reportToasts_;
    ReactToChatMessageToastOutputPort reactToasts_;
    DeleteChatMessageToastOutputPort deleteToasts_;
    CompositeDeleteChatMessageOutputPort deleteOutput_{Feedback, deleteToasts_};
    // Differs from deleteOutput_ in its second port: a count in place of a toast, which spares the
    // player one toast per picked message.
    CompositeDeleteChatMessageOutputPort deleteSelectedOutput_{Feedback, DeleteSelectedOutcome};

public:
    // The use cases are public but have to stand below the private members: members are
    // initialized in the order of their declaration, and these take the ports and gateways above.
    SendTextMessageUseCase SendTextInputPort{sending_};
    SendStickerMessageUseCase SendStickerInputPort{sending_};
    EditChatMessageUseCase EditInputPort{Session, gateways_.EditGateway, participant_, Feedback,
                                         SendingAvailabilityProvider};
    DeleteChatMessageUseCase DeleteInputPort{Session, gateways_.DeletionGateway, participant_, deleteOutput_};
    DeleteChatMessageUseCase DeleteSelectedInputPort{Session, gateways_.DeletionGateway, participant_,
                                                     deleteSelectedOutput_};
    ReportChatMessageUseCase ReportInputPort{gateways_.ReportGateway, participant_, reportToasts_};
    // Filled in the constructor's body, once it is known that the gateway exists; ReactAsync
    // checks it before use.
    std::optional<ReactToChatMessageUseCase> ReactInputPort;  // none without a reaction gateway
    // Null when there is no reaction gateway, or when the gateway is not a catalogue as well.
    ChatReactionCatalogue* const ReactionCatalogue = dynamic_cast<ChatReactionCatalogue*>(gateways_.ReactionGateway);
    ProfileOpenerAdapter OpenUserProfileInputPort;
    DonateCouponToClanMembersToastOutputPort DonateCouponToClanMembersInputPort;

    LoadPreviousChatMessagesUseCase LoadPreviousInputPort{Session, gateways_.HistoryGateway, history_};
    LoadNextChatMessagesUseCase LoadNextInputPort{Session, gateways_.HistoryGateway, history_};
    LoadQuotedChatMessageUseCase LoadQuotedInputPort{Session, gateways_.HistoryGateway, history_};
    // Called by the socket's events rather than by the screen, which just asks through
    // IsCatchingUp whether it is still filling.
    ResumeChatHistoryUseCase ResumeHistoryInputPort{Session, gateways_.HistoryGateway, CurrentParticipantId(),
                                                    history_};
    ScrollToNewestMessagesUseCase ScrollToNewestInputPort{Session, gateways_.HistoryGateway, Feedback, history_};
};

}  // namespace social::clans
