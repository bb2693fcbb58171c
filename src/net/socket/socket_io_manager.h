#pragma once
#include "engine/kernel/task.h"
#include "engine/link/socket_io.h"
#include "foundation/services/event_manager.h"
#include "foundation/util/retry_pause.h"
#include "net/socket/notification.h"
#include "net/socket/social_records.h"

namespace net {

struct TryConnectToSocket : foundation::GameEvent {};

/// The live connection to the social server: chats, friends, invitations and groups. It is opened anew each time the
/// home scene has loaded; the one before ends then, or when the player signs out. Everything arrives on the main
/// thread:
///
///     ServiceLocator::Find<SocketIOManager>().OnGetChat.Add(this, &ChatPage::AddMessage);
class SocketIOManager final : public engine::Object, public foundation::Service {
public:
    SocketIOManager();

    void ConnectToSocket();
    void DisconnectSocket();
    /// Sends an event with one argument. Without a connection it is dropped.
    void Emit(const std::string& event, engine::Json argument);

    bool Connected = false;
    std::string MySocketId;  // the player's id there; kept when the connection is lost

    Notification<> OnConnected;
    Notification<const SocketChatMessageModel&> OnGetChat;                   // from another player
    Notification<const std::string&, const SocketChatMessageModel&> OnChat;  // the player's own, and whom it went to
    Notification<const SocialSocketmessageResponse&> OnFriendRequestReceived, OnFriendRequestAccepted;
    Notification<const AddFriendDto&> OnFriendlyMatchInvited;
    Notification<const std::vector<Invitation>&> OnInvitations;  // the reply to "invitations"
    /// From another member, with the avatar that came with it.
    Notification<const SocketGroupMessageModel&, const std::string&> OnGetChatGroup;
    /// The player's own, with the group's id.
    Notification<const std::string&, const SocketGroupMessageModel&> OnChatGroup;
    Notification<const GroupEventResponse&> OnNewMember, OnMemberLeft, OnGroupLeveledUp, OnGroupPlayerDonated,
        OnGroupKiked;
    Notification<const GroupInvitedResponse&> OnGroupInvited, OnGroupJoinRequest, OnGroupRequestAccepted, OnGroupLeft;
    Notification<const GroupGameStartedResponse&> OnGroupGameLobbyCreated, OnGroupGameStarted;
    Notification<const joinRoomsResponse&> OnJoinRoom;
    Notification<const GroupLobbyClosedResponse&> OnGroupLobbyClosed;

private:
    void AddChatHandlers();
    void AddForwardedEvents();
    void OnNamespaceJoined();
    void OnSocketError(const CustomError& error);
    void ConnectAgain(bool isTokenRefused);
    engine::Task<> ConnectAfterPause(bool isTokenRefused);
    engine::Task<> ForgetPauses();
    void HandleEvent(const engine::SocketIoPort::Message& message);
    engine::Task<> JoinGroupRooms();
    SocialChatMessageSender OwnSender() const;

    /// Calls `handle` with the record that comes with a server event.
    template <class T, class F> void Handle(const std::string& event, F handle) {
        handlers_[event] = [handle](const engine::Json& payload) { handle(engine::FromJson<T>(payload)); };
    }
    template <class T> void Forward(const std::string& event, Notification<const T&>& to) {
        Handle<T>(event, [&to](const T& record) { to.Raise(record); });
    }

    std::map<std::string, std::function<void(const engine::Json&)>> handlers_;
    std::unique_ptr<engine::SocketIoPort> port_;
    engine::Lifetime connection_{this};  // owns the port's listeners and the connection's requests
    std::string namespace_;
    bool isConnectingAgain_ = false;
    std::optional<foundation::RetryPause> pause_;  // since the server's first no, until a connection has lasted
};

}  // namespace net
