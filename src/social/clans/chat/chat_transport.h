/*
 * Defines how the clan chat reaches a server. A factory takes the runtime configuration and makes
 * a transport strategy, which states its mode and hands out a set of gateways. The strategy either
 * passes on gateways it was given or holds a fake server in memory with a gateway in front of it.
 * That server keeps all the fake's state, which can be seeded, read and told to reject.
 */
#pragma once
#include "chat/application/chat_ports.h"

namespace social::clans {

using namespace chat;  // these files put that module's parts together

// A forward declaration is enough, as the factory type takes it only by reference.
struct ChatFeatureRuntimeConfiguration;
enum class ChatTransportMode { Fake, Real };

// The members are references, so a copy of this struct copies no gateway. The gateways must stay
// alive as long as any copy is in use.
struct ChatTransportGateways {
    ChatMessageGateway& MessageGateway;
    ChatHistoryGateway& HistoryGateway;
    ChatReportGateway& ReportGateway;
    ChatDeletionGateway& DeletionGateway;
    ChatEditGateway& EditGateway;
    ChatReactionGateway* ReactionGateway = nullptr;  // null switches reactions off; it may be a catalogue too

    /// Of one object that implements them all, with or without reactions.
    template <class G> static ChatTransportGateways Of(G& gateway) {
        // The first five conversions are checked when compiling, the reactions at run time: a
        // gateway that does not implement ChatReactionGateway gives null here.
        return {gateway, gateway, gateway, gateway, gateway, dynamic_cast<ChatReactionGateway*>(&gateway)};
    }
};

struct ChatTransportStrategy : engine::Object {
    virtual ChatTransportMode Mode() const = 0;
    virtual ChatTransportGateways Gateways() = 0;
};

class DelegatingChatTransportStrategy final : public ChatTransportStrategy {
public:
    /// `owned` is what implements the gateways, if it should end with the transport.
    DelegatingChatTransportStrategy(ChatTransportMode mode, ChatTransportGateways gateways,
                                    engine::Own<engine::Object> owned = nullptr)
        : mode_(mode), gateways_(gateways), owned_(std::move(owned)) {}
    ChatTransportMode Mode() const override { return mode_; }
    ChatTransportGateways Gateways() override { return gateways_; }

private:
    ChatTransportMode mode_;
    ChatTransportGateways gateways_;
    // Kept only so that it is destroyed with the transport. When null, something else must keep
    // the gateways alive.
    engine::Own<engine::Object> owned_;
};

using ChatTransportFactory = std::function<engine::Own<ChatTransportStrategy>(const ChatFeatureRuntimeConfiguration&)>;
ChatTransportFactory DeterministicFakeChatTransportFactory();
ChatTransportFactory ProvidedGatewaysChatTransportFactory(ChatTransportMode mode, ChatTransportGateways gateways);
ChatTransportFactory UnsupportedRealChatTransportFactory();

/// A chat server in memory, with no delay and no randomness. It names its messages "server-1", "server-2" and so on,
/// and accepts a message without returning it.
class DeterministicFakeChatServer {
public:
    // A view of the live list, so later commands change what it shows.
    const ChatMessages& Messages() const { return messages_; }
    const std::vector<ReportChatMessageToServerCommand>& Reports() const { return reports_; }
    void Seed(const ChatMessages& seedMessages);
    // Each of these four arms a single failure, which the next command of its kind uses up. Texts
    // and stickers share the send flag.
    void RejectNextSend() { rejectNextSend_ = true; }
    void RejectNextReport() { rejectNextReport_ = true; }
    void RejectNextDelete() { rejectNextDelete_ = true; }
    void RejectNextEdit() { rejectNextEdit_ = true; }

    SendChatMessageResult ReceiveText(const SendTextMessageToServerCommand& command);
    SendChatMessageResult ReceiveSticker(const SendStickerMessageToServerCommand& command);
    ChatMessages LoadHistory(const ChatHistoryQuery& query);
    ReportChatMessageResult ReceiveReport(const ReportChatMessageToServerCommand& command);
    // An unknown id gives Failed, as it does for an edit.
    DeleteChatMessageResult ReceiveDelete(const DeleteChatMessageToServerCommand& command);
    // An edited message is replaced where it stands, so its place in the history stays the same.
    EditChatMessageResult ReceiveEdit(const EditChatMessageToServerCommand& command);

    /// Stores a message under the next id, as if another client had sent it.
    const ChatMessage& Store(ChatMessage message);
    /// Null when there is none.
    ChatMessage* Find(const ChatServerMessageId& id);

private:
    // Both kinds of send end here, where the reject flag is applied. A direct call of Store passes
    // the flag by.
    SendChatMessageResult Receive(ChatMessage message);

    ChatMessages messages_;
    std::vector<ReportChatMessageToServerCommand> reports_;
    bool rejectNextSend_ = false, rejectNextReport_ = false, rejectNextDelete_ = false, rejectNextEdit_ = false;
    // Seed can raise it, but neither Seed nor a delete lowers it, so Store does not hand out the
    // same number twice.
    int nextServerNumber_ = 1;
};

// Holds no state of its own and does not own the server, which must outlive it. It has no
// ChatReactionGateway among the bases listed here, so the fake transport offers no reactions.
class DeterministicFakeChatGateway : public ChatObject,
                                     public ChatMessageGateway,
                                     public ChatHistoryGateway,
                                     public ChatReportGateway,
                                     public ChatDeletionGateway,
                                     public ChatEditGateway {
public:
    explicit DeterministicFakeChatGateway(DeterministicFakeChatServer& server) : server_(server) {}
    engine::Task<SendChatMessageResult> SendTextAsync(SendTextMessageToServerCommand command) override;
    engine::Task<SendChatMessageResult> SendStickerAsync(SendStickerMessageToServerCommand command) override;
    engine::Task<ChatMessages> LoadHistoryAsync(ChatHistoryQuery query) override;
    engine::Task<ReportChatMessageResult> ReportAsync(ReportChatMessageToServerCommand command) override;
    engine::Task<DeleteChatMessageResult> DeleteAsync(DeleteChatMessageToServerCommand command) override;
    engine::Task<EditChatMessageResult> EditAsync(EditChatMessageToServerCommand command) override;

protected:
    // Protected, so that a derived gateway can work on the same server.
    DeterministicFakeChatServer& server_;
};

struct DeterministicFakeChatTransportStrategy final : ChatTransportStrategy {
    ChatTransportMode Mode() const override { return ChatTransportMode::Fake; }
    // The references lead to this object's own Gateway and are good only while the strategy lives.
    ChatTransportGateways Gateways() override { return ChatTransportGateways::Of(Gateway); }
    // Must stay declared before Gateway: members are built in this order and destroyed in reverse,
    // and Gateway keeps a reference to Server.
    DeterministicFakeChatServer Server;
    DeterministicFakeChatGateway Gateway{Server};
};

}  // namespace social::clans
