#include "social/clans/chat/socket_io_clan_chat_client.h"

#include "engine/device/texts.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "social/clans/chat/chat_feature_bootstrap.h"
#include "social/clans/chat/general_purpose_rest_chat_gateway.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/popups/popup_message.h"

namespace social::clans {

using engine::Json;
using engine::Task;
using foundation::Data;
using foundation::LogWarning;

namespace {

constexpr const char* kUserKickedNotificationType = "user_kicked";
constexpr const char* kNotificationEventNames[] = {
    "user_joined",    "user_left",     "user_kicked",     "name_changed",    "join_changed",
    "tag_submitted",  "tag_extended",  "tag_revoked",     "tag_expired",     "ownership_transferred",
    "asset_selected", "user_promoted", "join_req_accept", "join_req_decline"};

struct ChatSocketTokenDto {
    std::string token;
    FIELDS(token)
};
struct GetClanChatSocketTokenRequest : net::Request<ChatSocketTokenDto> {
    explicit GetClanChatSocketTokenRequest(const std::string& endpoint) : Request(GET, endpoint) {}
};

/// The server may wrap a payload in a list.
const Json& FirstOfPayload(const Json& payload) { return payload.IsList() && payload.Size() ? payload[0] : payload; }

template <class Envelope> Envelope ReadEnvelope(const Json& payload, const std::string& kind = "event") {
    const Json& envelope = FirstOfPayload(payload);
    if (envelope.IsMap()) return engine::FromJson<Envelope>(envelope);
    const char* fault = payload.IsNull()    ? "is empty."
                        : envelope.IsList() ? "array is empty."
                                            : "is not a valid envelope.";
    throw engine::JsonError("Socket " + kind + " payload " + fault);
}

}  // namespace

net::TextMap ClanChatSocketAuthenticator::GetAuthPayload() {
    return {{"authorization", Data<foundation::AccessToken>()},
            {"additional_token", Data<foundation::ClanChatSocketAdditionalToken>()}};
}

// The player's own removal

bool ClanSelfKickNotificationHandler::IsSelfKick(const ChatSocketNotificationEnvelopeDto& envelope) const {
    return envelope.event_name == kUserKickedNotificationType &&
           envelope.metadata.notification_type == kUserKickedNotificationType &&
           chat::DirectChatPresence::ReadId(envelope.metadata.target, {"id"}) == localParticipantId_.Value;
}

bool ClanSelfKickNotificationHandler::TryHandle(const ChatSocketNotificationEnvelopeDto& envelope) {
    if (!IsSelfKick(envelope)) return false;
    if (std::exchange(removalHandled_, true)) return true;
    ClanDataGetterRequesterService::Get().AnnounceNoClan();
    ShowRemovalPopup();
    ClanDataGetterRequesterService::Get().SendClanDataRequest();
    return true;
}

void ClanSelfKickNotificationHandler::ShowRemovalPopup() {
    ui::Popup_Message::Show({.Title = engine::Texts::Get("chat.removed.title"),
                             .Content = engine::Texts::Get("chat.removed.text"),
                             .ConfirmButtonTitle = engine::Texts::Get("chat.removed.confirm"),
                             .ConfirmButtonAction = [] {}});
}

// The connection

SocketIoClanChatClient::SocketIoClanChatClient(ChatFeatureRuntimeContext& chat,
                                               ChatSocketTransportConfiguration configuration)
    : chat_(chat),
      configuration_(std::move(configuration)),
      connection_({.LogTag = "[ClanChat] ",
                   .ServerUrl = [] { return Data<foundation::ClanChatSocketUrl>(); },
                   .RenewTokens = {this, &SocketIoClanChatClient::RenewSocketToken},
                   .Client = {.Namespace = configuration_.SocketNamespace,
                              .Reconnection = true,
                              .HeaderProvider = ClanChatSocketAuthenticator::GetAuthPayload},
                   .LongestRetryDelay = 15}) {
    connection_.Connected.Add(this, &SocketIoClanChatClient::OnSocketConnected);
    connection_.Disconnected.Add(&presence_, &ClanMembersPresence::Forget);

    On(configuration_.MessageCreatedEventName, &SocketIoClanChatClient::OnCreated);
    On(configuration_.MessageUpdatedEventName, &SocketIoClanChatClient::OnUpdated);
    On(configuration_.MessageDeletedEventName, &SocketIoClanChatClient::OnDeleted);
    for (const char* name : kNotificationEventNames)
        On(name, &SocketIoClanChatClient::OnNotification);
    for (const char* name : ClanPresenceSocketEvents::Incoming)
        On(name, &SocketIoClanChatClient::OnPresence);
    for (const char* name : {ClanPresenceSocketEvents::Error, "error"})
        On(name, &SocketIoClanChatClient::OnServerError);
}

void SocketIoClanChatClient::On(const std::string& eventName, Handler handler) {
    const auto handle = [this, eventName, handler](const Json& payload) {
        try {
            if (IsReceiving()) (this->*handler)(eventName, payload);
        } catch (const engine::JsonError& error) {
            LogWarning("[ClanChat] Invalid clan socket event: {}", error.what());
        }
    };
    connection_.On(eventName, {this, handle});
}

bool SocketIoClanChatClient::Open() {
    if (connection_.IsOpen() || !IsReceiving()) return false;
    hasConnectedOnce_ = false;
    selfKick_.BeginSocketLifecycle();
    connection_.Open();
    return true;
}

void SocketIoClanChatClient::Close() {
    connection_.Close();
    whileOpen_.End();
    presence_.Forget();
}

/// The request also renews an expired access token.
Task<bool> SocketIoClanChatClient::RenewSocketToken() {
    const auto reply = co_await GetClanChatSocketTokenRequest(configuration_.TokenEndpoint).Send();
    if (!reply) {
        LogWarning("[ClanChat] Socket token request failed: {}", reply.text);
        // A refusal may mean that the clan is gone, or that the player was removed while the socket was down.
        const bool isRefused = reply.status == 403 || reply.status == 404;
        if (isRefused) ClanDataGetterRequesterService::Get().SendClanDataRequest();
        co_return false;
    }
    foundation::SetData<foundation::ClanChatSocketAdditionalToken>(reply.data->token);
    co_return !chat::IsBlankText(reply.data->token);
}

void SocketIoClanChatClient::OnSocketConnected() {
    const auto& clan = Container<ClanContainer>().RetrieveClan();
    if (!clan) return LogWarning("[ClanChat] Joining clan socket room failed: the player has no clan.");
    connection_.Emit(configuration_.JoinRoomEventName, engine::ToJson(ChatSocketJoinRoomDto{clan->organizationId}));
    (std::exchange(hasConnectedOnce_, true) ? Reconnected : FirstConnected).Raise();
    WatchMembers(whileOpen_).Forget();
}

Task<> SocketIoClanChatClient::WatchMembers(engine::Lifetime&) {
    const std::vector<int> playerIds = co_await ClanPresenceMembership::Refresh();
    presence_.Watch(playerIds);
}

Task<> SocketIoClanChatClient::FollowNews(engine::Lifetime&, engine::Lifetime&) {
    constexpr double kPauseForMore = 1;
    co_await engine::RealSeconds(kPauseForMore);
    WatchMembers(whileOpen_).Forget();
}

// Events

void SocketIoClanChatClient::OnCreated(const std::string& eventName, const Json& payload) {
    const auto envelope = ReadEnvelope<ChatSocketEventEnvelopeDto>(payload);
    if (auto message = mapper_.MapMessage(envelope, eventName))
        chat_.ResumeHistoryInputPort.ReceiveLive(std::move(*message));
}

void SocketIoClanChatClient::OnUpdated(const std::string& eventName, const Json& payload) {
    const auto envelope = ReadEnvelope<ChatSocketEventEnvelopeDto>(payload);
    if (auto message = mapper_.MapMessage(envelope, eventName)) chat_.Session.ReplaceConfirmed(std::move(*message));
}

void SocketIoClanChatClient::OnDeleted(const std::string& eventName, const Json& payload) {
    const auto envelope = ReadEnvelope<ChatSocketEventEnvelopeDto>(payload);
    chat_.Session.RemoveConfirmed(mapper_.MapDeletedMessageId(envelope, eventName));
}

void SocketIoClanChatClient::OnNotification(const std::string& eventName, const Json& payload) {
    const auto envelope = ReadEnvelope<ChatSocketNotificationEnvelopeDto>(payload, "notification");
    if (selfKick_.TryHandle(envelope)) return;
    whileFollowingNews_.End();
    FollowNews(whileOpen_, whileFollowingNews_).Forget();
    if (auto message = mapper_.MapNotification(envelope, eventName))
        chat_.ResumeHistoryInputPort.ReceiveLive(std::move(*message));
}

void SocketIoClanChatClient::OnPresence(const std::string& eventName, const Json& payload) {
    presence_.Apply(eventName, FirstOfPayload(payload));
}

void SocketIoClanChatClient::OnServerError(const std::string& eventName, const Json& payload) {
    const char* what = eventName == ClanPresenceSocketEvents::Error ? "/clan refused: " : "Clan socket event error: ";
    LogWarning("[ClanChat] {}{}", what, payload.Text());
}

void InstallClanChat() {
    foundation::AddServices<ClanChatActivationService>();
    foundation::AddConfigurationReader([](const foundation::CommonConfigDto& config) {
        auto& activation = foundation::ServiceLocator::Find<ClanChatActivationService>();
        activation.SetActivationStates(config.IsClanChatSendingActive, config.IsClanChatHistoryActive);
    });
    auto& root = ChatFeatureCompositionRoot::Get();
    root.realTransportFactory = GeneralPurposeRestChatTransportFactory();
    root.socketFactory = [](ChatFeatureRuntimeContext& chat) { return engine::Make<SocketIoClanChatClient>(chat); };
}

}  // namespace social::clans
