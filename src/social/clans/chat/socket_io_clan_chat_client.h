#pragma once
#include "chat/runtime/chat_socket.h"
#include "social/clans/chat/chat_feature_runtime_context.h"
#include "social/clans/chat/chat_message_mappers.h"
#include "social/clans/chat/clan_members_presence.h"

namespace social::clans {

struct ChatSocketTransportConfiguration {
    std::string SocketNamespace = "/clan";
    std::string TokenEndpoint = "/api/clan/socket-token/";
    std::string JoinRoomEventName = "join_room";
    std::string MessageCreatedEventName = "message_created";
    std::string MessageUpdatedEventName = "message_updated";
    std::string MessageDeletedEventName = "message_deleted";
};

struct ClanChatSocketAuthenticator {
    /// "authorization" and "additional_token", as they are stored now.
    static net::TextMap GetAuthPayload();
};

/// Takes the player out of the clan when a notification says that they were removed.
class ClanSelfKickNotificationHandler {
public:
    explicit ClanSelfKickNotificationHandler(chat::ChatParticipantId localParticipantId)
        : localParticipantId_(localParticipantId) {}
    void BeginSocketLifecycle() { removalHandled_ = false; }
    bool IsSelfKick(const ChatSocketNotificationEnvelopeDto& envelope) const;
    /// True for the player's own removal, which is acted on once in each lifecycle.
    bool TryHandle(const ChatSocketNotificationEnvelopeDto& envelope);

private:
    static void ShowRemovalPopup();

    chat::ChatParticipantId localParticipantId_;
    bool removalHandled_ = false;
};

/// Brings the clan's messages, notifications and presence to the chat.
class SocketIoClanChatClient final : public ChatSocketLifecycle {
public:
    explicit SocketIoClanChatClient(ChatFeatureRuntimeContext& chat,
                                    ChatSocketTransportConfiguration configuration = {});

    bool Open() override;
    void Close() override;
    ClanMembersPresence* Presence() override { return &presence_; }

private:
    using Handler = void (SocketIoClanChatClient::*)(const std::string& eventName, const engine::Json& payload);

    bool IsReceiving() const { return chat_.HistoryAvailabilityProvider.IsHistoryReceivingActive(); }
    engine::Task<bool> RenewSocketToken();
    void On(const std::string& eventName, Handler handler);
    void OnSocketConnected();
    engine::Task<> WatchMembers(engine::Lifetime&);
    /// Every notification tells of a change to the clan, so its page and its members' presence are loaded anew.
    engine::Task<> FollowNews(engine::Lifetime& open, engine::Lifetime& news);

    void OnCreated(const std::string& eventName, const engine::Json& payload);
    void OnUpdated(const std::string& eventName, const engine::Json& payload);
    void OnDeleted(const std::string& eventName, const engine::Json& payload);
    void OnNotification(const std::string& eventName, const engine::Json& payload);
    void OnPresence(const std::string& eventName, const engine::Json& payload);
    void OnServerError(const std::string& eventName, const engine::Json& payload);

    ChatFeatureRuntimeContext& chat_;
    const ChatSocketTransportConfiguration configuration_;
    ChatSocketMessageMapper mapper_{chat_.ClientMessageIdProvider};
    ClanSelfKickNotificationHandler selfKick_{chat_.CurrentParticipantId()};
    chat::ChatSocket connection_;
    ClanMembersPresence presence_{{&connection_, &chat::ChatSocket::Emit}};
    engine::Lifetime whileOpen_{this};
    engine::Lifetime whileFollowingNews_{this};
    bool hasConnectedOnce_ = false;
};

/// Gives the clan chat its transport, its socket and its switches in the server's configuration.
void InstallClanChat();

}  // namespace social::clans
