/*
 * Holds one live link to the social server and turns its events into typed notifications. The
 * constructor fills a table of handlers by event name; after that, a message from the port goes to
 * HandleEvent, which looks up the handler, and the handler reads the record from JSON and raises
 * the notification. ConnectToSocket replaces the port, and connection_ ends the listeners and
 * tasks of the one before. A refusal or a disconnect by the server goes through ConnectAgain,
 * which leads back to ConnectToSocket.
 */
#include "net/socket/socket_io_manager.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/access_token_refresher.h"
#include "net/http/main_server_request.h"
#include "net/http/server_connection.h"
#include "net/socket/best_socket_io_client.h"

namespace net {
namespace {

// Also how long a connection must last before ForgetPauses clears the pauses.
constexpr double kLongestPause = 30;  // seconds

using engine::Json;
using foundation::Data;
using foundation::ServiceLocator;

struct GroupId {
    int id = 0;
    FIELDS(id)
};
struct MyGroupsRequest : Request<std::vector<GroupId>> {
    MyGroupsRequest() : Request(GET, "/api/social/group/") {}
};

template <class Model, class Payload>
Model MakeMessage(const Payload& payload, SocialChatMessageSender sender, bool mine) {
    Model message;
    message.id = payload.id;
    message.message = payload.message;
    // A date that can't be read becomes the present time in UTC, so the message is still raised.
    message.dateTime = foundation::ParseDateTime(payload.date).value_or(foundation::Utility::GetDateTimeUtc());
    message.sender = std::move(sender);
    message.isMyMessage = mine;
    return message;
}

SocialChatMessageSender SenderOf(const ChatUser& user) {
    return {std::to_string(user.id), user.profile_name, user.avatar.current};
}

}  // namespace

std::string CustomError::Text() const {
    const std::string code = data ? std::to_string(data->code) : "", content = data ? data->content : "";
    return "[CustomError " + message + ", " + code + ", " + content + "]";
}

SocketIOManager::SocketIOManager() {
    foundation::Listen<foundation::MetaSceneWasLoaded>(this, &SocketIOManager::ConnectToSocket);
    // Without a port nothing is opened here: before the first load, and after DisconnectSocket,
    // port_ is null.
    foundation::Listen<foundation::LookAgain>(this, [this] {
        if (port_ && !Connected) ConnectToSocket();  // the port may be pausing
    });
    foundation::WhenAccountEnds({this, &SocketIOManager::DisconnectSocket});

    Handle<Json>("connected", [this](const Json& hello) {
        const Json& id = hello["data"];
        MySocketId = id.IsString() ? id.String() : id.IsNull() ? "" : id.Text();
    });
    // Stopping with connection_ keeps a slow group request from joining rooms over a later
    // connection.
    Handle<Json>("subscribe", [this](const Json&) { JoinGroupRooms().StopWith(connection_); });
    Handle<Json>("error",
                 [](const Json& error) { foundation::LogWarning("OnErrorCallback_Response : {}", error.Text()); });
    AddChatHandlers();
    AddForwardedEvents();
}

void SocketIOManager::AddChatHandlers() {
    Handle<GetChatResponse>("get_chat", [this](const GetChatResponse& chat) {
        OnGetChat.Raise(MakeMessage<SocketChatMessageModel>(chat, SenderOf(chat.sender), false));
    });
    Handle<ChatResponse>("chat", [this](const ChatResponse& chat) {
        OnChat.Raise(chat.recipient, MakeMessage<SocketChatMessageModel>(chat, OwnSender(), true));
    });
    Handle<GetChatGroupResponse>("get_chat__group", [this](const GetChatGroupResponse& chat) {
        auto message = MakeMessage<SocketGroupMessageModel>(chat, SenderOf(chat.sender), false);
        message.GroupId = chat.room;
        OnGetChatGroup.Raise(message, chat.Avatar);
    });
    Handle<ChatGroupRsponse>("chat__group", [this](const ChatGroupRsponse& chat) {
        auto message = MakeMessage<SocketGroupMessageModel>(chat, OwnSender(), true);
        message.GroupId = chat.room;
        message.Name = Data<foundation::Username>();
        message.Avatar = Data<foundation::AvatarID>();
        OnChatGroup.Raise(chat.room, message);
    });
    Handle<Json>("friendly_match_invited", [this](const Json& payload) {
        auto invitation = engine::FromJson<FriendlyMatchInvitedResponse>(payload["invitation"]);
        auto& owner = invitation.owner;
        OnFriendlyMatchInvited.Raise({owner.avatar.current, owner.profile_name, std::to_string(owner.id), invitation.id,
                                      std::to_string(invitation.lobby), invitation.is_shared});
    });
}

void SocketIOManager::AddForwardedEvents() {
    Forward("friend_request_received", OnFriendRequestReceived);
    Forward("friend_request_accepted", OnFriendRequestAccepted);
    Forward("join_rooms", OnJoinRoom);
    Forward("new_member", OnNewMember);
    Forward("member_left", OnMemberLeft);
    Forward("group_leveled_up", OnGroupLeveledUp);
    Forward("group_player_donated", OnGroupPlayerDonated);
    Forward("group_kicked", OnGroupKiked);
    Forward("group_invited", OnGroupInvited);
    Forward("group_join_request", OnGroupJoinRequest);
    Forward("group_request_accepted", OnGroupRequestAccepted);
    Forward("group_game_lobby_created", OnGroupGameLobbyCreated);
    Forward("group_game_started", OnGroupGameStarted);
    Forward("group_game_lobby_deleted", OnGroupLobbyClosed);
    Forward("group_left", OnGroupLeft);
    Forward("invitations", OnInvitations);
}

void SocketIOManager::ConnectToSocket() {
    std::string url = Data<foundation::SocketIP>();
    if (url.empty()) {
        std::string server = ServiceLocator::Find<ServerConnection>().GetBaseUrl();
        return foundation::LogWarning(
            "[SocketIOManager]: The common configuration of server '{}' has no 'socket' entry in 'servers'; skipping the socket connection.",
            server);
    }
    // Ends the old listeners and tasks before there is a new port, so that a late event of the old
    // one can't change Connected. pause_ is kept, so the waits go on growing over several
    // attempts.
    DisconnectSocket();

    auto address = SocketIOAddress::Parse(url);
    // Cuts the namespace at its second slash: "/social/x" has one at 7 and gives "/social". With
    // no second slash, find returns npos and the whole is kept.
    namespace_ = address.Namespace.substr(0, address.Namespace.find('/', 1));
    port_ = newSocketIo();
    port_->joined.Add(&connection_, [this](const std::string&) { OnNamespaceJoined(); });
    port_->left.Add(&connection_, [this](const std::string&, const std::string& cause) {
        foundation::LogWarning("Socket Disconnect: {}", cause);
        Connected = false;
        if (cause == "io server disconnect") ConnectAgain(/*isTokenRefused=*/false);
    });
    port_->refused.Add(&connection_, [this](const std::string&, const Json& reason) {
        // A reason that isn't a map can't be read as a record, so a default CustomError stands in
        // for it.
        OnSocketError(reason.IsMap() ? engine::FromJson<CustomError>(reason) : CustomError());
    });
    port_->received.Add(&connection_, [this](const engine::SocketIoPort::Message& message) { HandleEvent(message); });
    // The token is read inside the callback, each time the port calls it, so a port that outlives
    // a token doesn't hold on to the old one.
    port_->Connect(address.ServerRoot,
                   {.renew = [](auto& options) { options.query = {{"token", Data<foundation::AccessToken>()}}; }});
    port_->Join(namespace_);
}

void SocketIOManager::DisconnectSocket() {
    connection_.End();
    // The pending reconnect has just ended with connection_, so its flag is cleared too; left set,
    // it would make ConnectAgain ignore the next refusal.
    Connected = isConnectingAgain_ = false;
    if (!port_) return;
    port_->Disconnect();
    // Moving the port out leaves port_ null at once, so Emit drops events until there is a new
    // one, while the old port lives until the loop runs the posted function.
    engine::Loop::Post([ended = std::shared_ptr(std::move(port_))] {});  // it may be raising an event right now
}

void SocketIOManager::Emit(const std::string& event, Json argument) {
    if (port_) port_->Emit(event, {std::move(argument)}, namespace_);
}

void SocketIOManager::OnNamespaceJoined() {
    // The pauses are forgotten only after the connection has lasted; if connection_ ends sooner,
    // the task stops and the next wait is a longer one.
    ForgetPauses().StopWith(connection_);
    Connected = true;
    OnConnected.Raise();
    Emit("subscribe", {{"room", "single"}});
}

void SocketIOManager::OnSocketError(const CustomError& error) {
    foundation::LogWarning("OnSocketError : {}", error.Text());
    ConnectAgain(error.message == "NOT AUTHORIZED");
}

/// The port comes back from a lost link by itself, but not when the server has refused or ended the connection.
void SocketIOManager::ConnectAgain(bool isTokenRefused) {
    // Several refusals in a row start one reconnect: while it is pending the flag is true and
    // later calls do nothing, whatever their cause. DisconnectSocket clears the flag.
    if (!std::exchange(isConnectingAgain_, true)) ConnectAfterPause(isTokenRefused).StopWith(connection_);
}

/// A new token is tried at once. Everything else waits, longer each time.
engine::Task<> SocketIOManager::ConnectAfterPause(bool isTokenRefused) {
    const bool isFirst = !pause_;
    if (isFirst) pause_.emplace(kLongestPause);
    // The first "NOT AUTHORIZED" finds pause_ empty and skips the wait. A second one finds it set
    // and waits, so a server that refuses fresh tokens too isn't asked in a tight loop. Any other
    // cause waits the first time as well.
    if (!isFirst || !isTokenRefused) co_await pause_->Next();
    if (isTokenRefused) co_await AccessTokenRefresher::Get().Refresh();
    ConnectToSocket();
}

engine::Task<> SocketIOManager::ForgetPauses() {
    co_await engine::RealSeconds(kLongestPause);
    pause_.reset();
}

engine::Task<> SocketIOManager::JoinGroupRooms() {
    auto groups = co_await MyGroupsRequest().Send();
    // A failed request is repeated until one succeeds or connection_ ends. An empty list is a
    // success too and sends nothing below.
    for (foundation::RetryPause pause(kLongestPause); !groups; groups = co_await MyGroupsRequest().Send()) {
        foundation::LogWarning("MyGroupsFailed.");
        co_await pause.Next();
    }
    Json rooms = Json::Array();
    for (auto& group : *groups)
        rooms.Add(group.id);
    if (rooms.Size() > 0) Emit("join_rooms", {{"rooms", rooms}});
}

void SocketIOManager::HandleEvent(const engine::SocketIoPort::Message& message) {
    Json payload = message.arguments.empty() ? Json() : message.arguments[0];
    // Only the id is logged: what players write is private.
    foundation::LogInfo("[SocketIOManager]: {} {}", message.event, payload["id"].Text());
    auto handler = handlers_.find(message.event);
    if (handler == handlers_.end()) return;
    // A record that can't be read costs this one event; the connection and later events go on.
    try {
        handler->second(payload);
    } catch (const engine::JsonError& e) {
        foundation::LogWarning("[SocketIOManager]: {} can't be read: {}", message.event, e.what());
    }
}

SocialChatMessageSender SocketIOManager::OwnSender() const {
    return {MySocketId, Data<foundation::ProfileName>(), Data<foundation::AvatarID>()};
}

}  // namespace net
