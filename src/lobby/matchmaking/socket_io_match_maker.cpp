/*
 * Carries a search for a match from the first connection to the moment the match is made. Join
 * leaves the earlier search and starts Search, which opens the matchmaker's socket, fetches the
 * match type, reaches the game server, posts the join request and enters the lobby named in the
 * answer. From there socket events drive the page until a match, a timeout, a lost connection or a
 * scene change ends the search through Leave. The flag inMatchMaking is true from just before the
 * join request until Leave, and decides whether late events still count.
 */
#include "lobby/matchmaking/socket_io_match_maker.h"

#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/flags_holder.h"
#include "lobby/join/join_refusal.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/join/report_entry_cost.h"
#include "lobby/matchmaking/back_home.h"
#include "lobby/matchmaking/running_match.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/events.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "ui/loading/loading_overlay.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using analytics::FtueFunnel;
using engine::Json;
using engine::Task;
using match::FlowLogger;

namespace lobby {

using Steps = FlowLogger::StepsName;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

constexpr int kConnectAttempts = 3;
constexpr int kMaxReconnectSeconds = 5;
constexpr int kAccepted = 202, kAlreadyInMatch = 208;  // HTTP statuses of the join request

struct MatchTypeDto {
    int id = -1;
    Json json_config;
    FIELDS(id, json_config)
};
using MatchTypeRequest = net::Request<MatchTypeDto>;
using QueueRequest = net::Request<std::string>;

// The call brings its own slashes: type 7 with "/join_matchmaking/" gives
// /api/match/type/7/join_matchmaking/.
std::string QueuePath(int matchType, const char* call) { return net::Path("/api/match/type/{}", matchType) + call; }

/// Numbers and texts alike.
std::vector<std::string> PlayersOf(const Json& list) {
    // Anything but a list gives no players, so a message without the field empties the seats
    // instead of failing.
    std::vector<std::string> players;
    if (list.IsList())
        for (auto& player : list.Items())
            players.push_back(player.IsString() ? player.String() : player.Text());
    return players;
}

/// The match type may name another way to the game server.
void ApplyNetworkConfig(const Json& configs) {
    if (!configs.IsList()) return;
    for (auto& entry : configs.Items())
        if (entry.Get("name", "") == "game_server_network_config" && !entry["config"].IsNull())
            match::GameServerNetworkConfigStore::Update(entry["config"].Text(), "match type");
}

void LogStep(const char* step, const std::string& text) { FlowLogger::AddLogToState(step, text); }

void LogSearch(const std::string& line) { LogInfo("[SocketIO_Matchmaker] {}", line); }

// Can be null, so callers test the result before they use it.
MatchMakingPagePresenter* Page() { return engine::World::Get().Find<MatchMakingPagePresenter>(true); }

}  // namespace

SocketIoMatchMakerImpl::SocketIoMatchMakerImpl() {
    ServiceLocator::Find<EventManager>().Register(this);
    FlowLogger::SetMatchMakerSocketConnection({this, &SocketIoMatchMakerImpl::IsConnected});
    // After a made match the socket has already been handed to LeaveServer, so the arrival of the
    // match's scene just ends the matchStart_ timer. A scene change during a search finds the
    // socket still here and leaves the queue.
    engine::World::Get().activeSceneChanged.Add(this, [this](const std::string&) {
        matchStart_.End();
        if (socket) Leave().Forget();  // no search goes on without its page
    });
}

Task<> SocketIoMatchMakerImpl::Join(std::string matchType, std::string userInGameType) {
    FlowLogger::ClearLogs();
    FlowLogger::ChangeState(FlowLogger::State::RequestJoinMatch);
    // Leave has to come before the new search is tied to search_, because it ends that lifetime at
    // once and would stop the new search too. The task it returns covers the slower part, the
    // request to the server, and Search awaits it before it connects.
    auto left = Leave();
    matchType_ = std::move(matchType);
    auto search = Search(left, userInGameType);
    search.StopWith(search_);
    co_await search.Finished();
}

Task<> SocketIoMatchMakerImpl::Search(Task<> left, std::string userInGameType) {
    ui::Loading loading(engine::Texts::Get("busy.search"));
    co_await left;
    // The state of the earlier search is cleared only after its leaving is done. The matchStart_
    // timer goes too, or it could send the player home in the middle of this search.
    matchStart_.End();
    currentMatchMakingResponse = {};
    hasReceivedMatchMade = false;

    if (!co_await Connect()) {
        LogStep(Steps::MatchMakerSocketConnection, "[Failed] cant connect to match maker socket");
        socket = nullptr;  // stops its retries
        ShowServerNotAvailable();
        co_return;
    }
    LogStep(Steps::MatchMakerSocketConnection, "[Success] connected to match maker socket");

    auto type =
        co_await MatchTypeRequest(net::BaseRequest::GET, net::Path("/v1/api/match/type/{}/", matchType_)).Send();
    if (!type) {
        LogStep(Steps::JoinRequest, "[Failed] match type request failed\n[Exception] " + type.text);
        ShowSearchRefusal(type);
        Leave().Forget();
        co_return;
    }
    // Has to come before ReachGameServer if the match type's configuration is to count for that
    // connection.
    ApplyNetworkConfig(type->json_config);
    // The matchmaker's socket is tested again because it may have dropped during the requests
    // above. OnSocketLost only logs that while inMatchMaking is false, so the message has to be
    // shown here.
    if (!co_await ReachGameServer() || !IsConnected()) {
        Leave().Forget();
        ShowServerNotAvailable();
        co_return;
    }

    // Set before the request goes out, so that a socket lost while the answer is pending already
    // ends the search with a message. The request is kept in joining_ so that LeaveServer can wait
    // for it even if this coroutine is stopped.
    inMatchMaking = true;
    const int version = ServiceLocator::Find<ApplicationMetaDataContainer>().GetRiziMatchmakingVersion();
    const std::string who = fmt::format("?team={}&version={}", userInGameType, version);
    joining_ = QueueRequest(net::BaseRequest::POST, QueuePath(type->id, "/join_matchmaking/") + who).Send();
    auto answer = co_await *joining_;
    // On false, JoinLobby has already started the leaving and chosen what the player sees.
    if (!JoinLobby(answer)) co_return;

    SetData<IsInGameShopPurchaseResultSuccessful>(false);  // what an earlier match bought is of no use here
    SetData<InGamePurchasedShopPackageItemIdentifier>("");
    FlowLogger::SetMatchTicket(currentMatchMakingResponse.ticket);
    ReportIfNoneIsFound().StopWith(search_);
    FtueFunnel::OnMatchmakingStarted();
    LogStep(Steps::JoinRequest, "[Success] successfully send request to join matchmaker");
}

Task<bool> SocketIoMatchMakerImpl::Connect() {
    const std::string& url = Data<MatchmakerSocketUrl>();
    try {
        // The stored delay is divided by 1000.0 and keeps its fraction: 1500 becomes 1.5. The
        // access token is read each time the provider is called, so a token renewed during the
        // search is used for later headers.
        socket = engine::Make<net::BestSocketIOClient>(
            url, net::BestSocketIOOptions{
                     .Reconnection = true,
                     .ReconnectionDelay = Data<MatchmakerReconnectDelaySocket>() / 1000.0,
                     .ReconnectionDelayMax = kMaxReconnectSeconds,
                     .ReconnectionAttempts = Data<MatchmakerReconnectAttemptsSocket>(),
                     .HeaderProvider = [] { return net::TextMap{{"authorization", Data<AccessToken>()}}; }});
    } catch (const std::invalid_argument& error) {  // the configuration names no server, or none that can be read
        LogWarning("[SocketIO_Matchmaker] {}", error.what());
        co_return false;
    }
    // Attached before the first attempt, so that an error or event arriving right after the
    // connection finds its listener.
    AddSocketListeners();
    for (int attempt = 0; attempt < kConnectAttempts; ++attempt) {
        LogSearch("connecting...");
        if (!co_await socket->ConnectAsync()) continue;
        LogStep(Steps::MatchMakerSocketConnectedEvent, "[Success] connected to matchmaking socket");
        LogSearch("Connected");
        co_return true;
    }
    co_return false;
}

// When the configured transport reports false, a reconnection is tried, and its normal return
// counts as success. A std::runtime_error from either step is turned into a logged reason and
// false; other exceptions pass on to the caller.
Task<bool> SocketIoMatchMakerImpl::ReachGameServer() {
    std::string why;
    try {
        if (!co_await ServiceLocator::Find<match::GameServerConnectionService>().EnsureConfiguredTransportAsync()) {
            co_await ServiceLocator::Find<match::GameServerSocketReconnectionService>().Reconnect();
        }
    } catch (const std::runtime_error& error) {
        why = error.what();
    }
    const bool connected = why.empty();
    LogStep(Steps::GameServerSocketConnection, connected
                                                   ? "[Success] connected to game server socket"
                                                   : "[Failed] cant connect to GameServer socket\n[Exception] " + why);
    co_return connected;
}

/// From the queue into its lobby. False when that ended the search.
bool SocketIoMatchMakerImpl::JoinLobby(const net::Reply<std::string>& answer) {
    // A body that can't be parsed becomes a null value here, so the lobby, label and players read
    // from it are empty.
    const auto body = Json::TryParse(answer.text);
    const Json ticket = body.value_or(Json())["ticket"];
    const std::string lobby = ticket.Get("lobby_uuid", "");
    currentMatchMakingResponse = {lobby, ticket.Get("user_label", ""), PlayersOf(ticket["player"])};
    const bool isAccepted = answer.status == kAccepted && body;
    // Status 208 means a running match whatever the body says, and so does 202 with a readable
    // body but no lobby_uuid. A 202 with an unreadable body leaves isAccepted false and is handled
    // below as a refusal.
    if (answer.status == kAlreadyInMatch || (isAccepted && lobby.empty())) {
        LogStep(Steps::JoinRequest, "[Failed] already in match\n[Exception] " + answer.text);
        ServiceLocator::Find<RunningMatch>().OfferAfter(Leave()).Forget();
        return false;
    }
    if (!isAccepted) {
        LogStep(Steps::JoinRequest, "[Failed] request failed\n[Exception] " + answer.text);
        Leave().Forget();
        ShowSearchRefusal(answer);
        return false;
    }
    try {
        socket->EmitAsync("join_match_make_lobby", Json{{"match_uuid", lobby}});
        return true;
    } catch (const std::logic_error& error) {  // the connection broke meanwhile
        LogWarning("[SocketIO_Matchmaker] {}", error.what());
        Leave().Forget();
        ShowConnectionLost();
        return false;
    }
}

/// Listeners end with the search, except for "match_made", which lasts as long as the socket.
void SocketIoMatchMakerImpl::AddSocketListeners() {
    // Bound to search_, which Leave ends before it lets go of the socket, so that closing the
    // socket on purpose isn't reported as a lost connection.
    socket->Error.Add(&search_, [this](const std::string& reason) {
        LogSearch("Error: " + reason);
        OnSocketLost(Steps::MatchMakerSocketErrorEvent, reason);
    });
    socket->Disconnected.Add(
        &search_, [this](const std::string& reason) { OnSocketLost(Steps::MatchMakerSocketDisconnectEvent, reason); });
    // Both names lead to the same handler, and OnMatchMade copes with getting both.
    for (auto event : {"match_made", "match_made_broadcast"})
        socket->On(event, {socket.get(), [this](const Json& message) { OnMatchMade(message.Text()); }});

    socket->On("joined_match", {&search_, [this](const Json& message) {
                                    LogSearch("joined_match. response=> " + message.Text());
                                    LogStep(Steps::MatchMakerSocketJoinedMatchEvent,
                                            "[Success] joined matchmaking\n[Socket Message] " + message.Text());
                                    FlowLogger::ChangeState(FlowLogger::State::MatchMaking);
                                    auto* page = Page();
                                    if (!page) return;
                                    page->Present(matchType_);
                                    // A client labelled "god" starts from the players in the join
                                    // answer and lets the page add more over time. The others show
                                    // just the list they were given.
                                    if (AmIGod())
                                        page->ContinueFillingPoolPlayers(currentMatchMakingResponse.player);
                                    else
                                        page->UpdateInPoolPlayers(currentMatchMakingResponse.player);
                                }});
    // Builds the handler for both lobby events, which name their list differently: "player" on
    // joining, "players" on leaving. The three pointers are captured by value, as the handler
    // outlives this call.
    auto show = [this](const char* step, const char* text, const char* list) {
        return engine::Callback<void(const Json&)>(&search_, [=, this](const Json& message) {
            LogStep(step, text + message.Text());
            // The "god" client skips these lists, since they would overwrite the seats its page is
            // filling.
            if (auto* page = AmIGod() ? nullptr : Page()) page->UpdateInPoolPlayers(PlayersOf(message[list]));
        });
    };
    socket->On("user_joined_lobby",
               show(Steps::UserJoinedLobbyEvent, "[Success] user joined lobby\n[Socket Message] ", "player"));
    socket->On("user_left_lobby",
               show(Steps::UserLeftLobbyEvent, "[Success] user left lobby\n[Socket Message] ", "players"));
}

// Before the join request Search reports failures itself, so this only logs. Later the first loss
// calls Leave, which clears inMatchMaking, and a disconnect that follows an error shows no second
// message.
void SocketIoMatchMakerImpl::OnSocketLost(const char* step, const std::string& reason) {
    LogStep(step, "[Failed] disconnected from match maker socket\n[Reason] " + reason);
    if (!inMatchMaking) return;  // it was only being opened
    Leave().Forget();
    ShowConnectionLost();
}

/// May be called up to three times: twice by the socket and once by the game server.
void SocketIoMatchMakerImpl::OnMatchMade(const std::string& message) {
    const std::string before = hasReceivedMatchMade ? "True" : "False";
    LogStep(Steps::MatchMadeEvent, "[Success] Received matchmade\n[Socket Message] " + message +
                                       "\n[HasReceivedMatchMade] " + before + "\n[HasChangeToGameScene] " + before);
    // The first call ends in Leave, which clears the flag, so the later ones stop here after
    // logging. That keeps the entry cost and the event below to one report per match.
    if (!inMatchMaking) return;
    if (!hasReceivedMatchMade) ReportEntryCost(SearchesAsGameMaster());
    hasReceivedMatchMade = true;
    // Tied to matchStart_ and not to search_, because the Leave at the end of this method would
    // stop it at once.
    ReportIfItDoesNotBegin().StopWith(matchStart_);
    // A ticket that isn't a valid Guid skips the session's id and the funnel step, but the rest
    // still runs.
    if (auto id = match::Guid::Parse(currentMatchMakingResponse.ticket)) {
        match::MatchSession::Get().matchId = *id;
        FtueFunnel::OnMatchFound(id->Text());
    }
    if (auto* page = Page()) page->PresentLeaveMatchmakingButton(false);
    const std::string& type = Data<DesiredMatchTypeName>();
    const bool discounted = ServiceLocator::Find<MatchTypeDataProviderService>().GetDiscount(type).IsActive();
    // A type named "classic" is reported as "classic:WithDiscountedEntryCost" while its discount
    // is active.
    Raise(MatchMadeEvent(type + (discounted ? ":WithDiscountedEntryCost" : ":WithoutDiscountedEntryCost")), this);
    Leave().Forget();  // the match goes on over the game server
}

Task<> SocketIoMatchMakerImpl::ReportIfNoneIsFound() {
    const int minutes = Data<MatchmakerTimeout>();
    LogSearch("matchmaker timeout value : " + std::to_string(minutes));
    // Fires two seconds short of the configured minutes: 3 minutes wait 178 seconds. Leave stops
    // it through search_ when the search ends earlier.
    co_await engine::RealSeconds(minutes * 60.0 - 2);
    LogSearch("matchmaker timeout");
    LogStep(Steps::MatchMakingTimeout, "[Failed] matchmaking timeout");
    FtueFunnel::OnMatchmakingTimedOut();
    FlowLogger::SendAndClearLogs();
    Leave().Forget();
    SendBackHome(PopupTexts::title_MatchmakingTookTooLong, PopupTexts::message_MatchmakingTookTooLong);
}

Task<> SocketIoMatchMakerImpl::ReportIfItDoesNotBegin() {
    const float seconds = Data<FailedMatchmakingTimeoutDuration>();
    co_await engine::RealSeconds(seconds);
    LogStep(Steps::ChangeScene, "[Failed] failed to change scene to serverauthoritativegameplay");
    LogWarning("[SocketIO_Matchmaker] {} seconds passed after match_made, but scene not changed.", seconds);
    // Reads and clears the flag in one step, so that a later timeout doesn't report the same data
    // again.
    if (std::exchange(FlagsHolder::Get().HasReceivedRiziJoinAblilityData, false))
        engine::errorLog(
            "Client gets match made packet and its data but changing scene to gameplay faced with timeout problem");
    FlowLogger::SendAndClearLogs();
    Leave().Forget();
    // Leave only deals with the matchmaker, so the game server's connection has to be ended
    // separately.
    ServiceLocator::Find<match::GameServer>().DisconnectAsync().Forget();
    SendBackHome(PopupTexts::title_matchNotSetup, PopupTexts::message_matchNotSetup);
}

Task<> SocketIoMatchMakerImpl::Leave() {
    search_.End();
    inMatchMaking = false;
    if (auto* page = AmIGod() ? Page() : nullptr) page->StopFillingPoolPlayers();
    // While a leave is still running, further calls share its task and send no second request. The
    // socket can't be left behind then, because Search awaits the pending leave before it makes a
    // new one.
    if (!leaving_ || leaving_->Done()) leaving_ = LeaveServer(std::move(socket));
    return *leaving_;
}

/// Awaits a pending join request first, so that the server can't get it after the leave request.
Task<> SocketIoMatchMakerImpl::LeaveServer(engine::Own<net::BestSocketIOClient> old) {
    if (joining_) {
        // Taken out of the member, so that the next leave doesn't wait for this request again.
        auto joining = *std::exchange(joining_, std::nullopt);
        co_await joining.Finished();
    }
    // The id comes from the shared data and not from the fetched match type, so a search that
    // ended before that reply can be left too. It must equal the id Search posted to, or the
    // request concerns another queue.
    const int type = Data<RiziMatchTypeId>();
    LogSearch("LeaveMatchMakingRequest");
    auto left = co_await QueueRequest(net::BaseRequest::POST, QueuePath(type, "/leave_matchmaking/")).Send();
    LogSearch((left ? "leave match making execution success - " : "leave match making execution failed - ") +
              std::to_string(type));
    if (old) old->DisconnectAsync();
}

void SocketIoMatchMakerImpl::OnEvent(const GameEvent& event, engine::Object*) {
    if (event.As<match::ReceivedMatchMadeFromGameServer>()) {
        LogSearch(std::string("receivedMatchMadeFromGameServer.hasReceivedMatchMade ") +
                  (hasReceivedMatchMade ? "True" : "False"));
        // The game server's notice carries no text, and takes the same path as the socket's
        // message.
        OnMatchMade("");
    }
    // the game server's client handles this too, and disconnects
    if (event.As<match::ApplicationPausedOnMatchmaking>()) {
        LogStep(Steps::ApplicationPause, "[Failed] matchmaking appPause");
        FlowLogger::SendAndClearLogs();
        // Tested before the Leave below, which clears the flag. Without a running search the
        // player stays where they are and sees no message.
        if (inMatchMaking) {
            GoBackHome();
            ShowSearchWasLeft();
        }
        Leave().Forget();
    }
}

}  // namespace lobby
