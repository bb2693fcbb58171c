#include "lobby/friendly/friendly_match_join_flow_handler_service.h"

#include "account/auth/profile_requests.h"
#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"
#include "foundation/util/utility.h"
#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"
#include "lobby/friendly/popup_lobby.h"
#include "lobby/join/hosted_rejoin.h"
#include "lobby/join/join_refusal.h"
#include "lobby/matchmaking/running_match.h"
#include "net/http/refusal.h"
#include "ui/links/deep_link_manager.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/navigation_events.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace lobby {

using engine::Task;
using engine::Texts;
using namespace foundation;
using hosted::relay::WithoutNode;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

constexpr int kAlreadyHasLobby = 208;
constexpr auto kLobbyNotFound = "LOBBY_NOT_FOUND";
constexpr int kLongestConnectSeconds = 15, kLongestReturnSeconds = 30;

AbstractMetaGameplayPort& GameplayPort() { return ServiceLocator::Find<AbstractMetaGameplayPort>(); }

void ShowLobbyMessage(const std::string& title, const std::string& text) {
    ui::Popup_Message::Show(
        {.Title = title, .Content = text, .ConfirmButtonTitle = Texts::Get("friendly.okay"), .ConfirmButtonAction = [] {
         }});
}

void ShowAlreadyInLobby() { ShowLobbyMessage(Texts::Get("friendly.error"), Texts::Get("friendly.already_in_lobby")); }

void ShowLobbyRefusal(net::RawReply reply) {
    if (reply.code == "INSUFFICIENT_FUND" || reply.code == "NOT_ENOUGH_CREDIT") reply.code = "not_enough_credits";
    if (ShowJoinRefusal(reply)) return;
    if (reply.code == "permission_denied")
        ShowLobbyMessage(PopupTexts::title_DataError, PopupTexts::message_DataError);
    else if (reply.code == kLobbyNotFound)
        ShowLobbyMessage(PopupTexts::title_LobbyNotFound, PopupTexts::message_LobbyNotFound);
    else
        ShowLobbyMessage(PopupTexts::title_LobbyConnectionProblem, PopupTexts::message_LobbyConnectionProblem);
}

std::string LobbyLink(const std::string& id) {
    return ui::DeepLinkManager::Get().GenerateDeepLinkUrl(ui::DeepLinkType::JoinLobby, {{"id", id}});
}

void ForgetLinkTo(int lobby) {
    if (StoredId(Data<OpenedUsingLobbyDeepLink>()) == lobby) SetData<OpenedUsingLobbyDeepLink>("");
}

void CacheLobbyInfo(const LobbyResponseData& lobby) {
    SetData<LastFriendlyLobbyID>(std::to_string(lobby.lobbyID));
    SetData<LastFriendlyRoomName>(lobby.lobbyName);
    SetData<LastFriendlyLobbyOwner>(std::to_string(lobby.owner.id));
    SetData<RiziMatchTypeId>(lobby.matchType);
}

std::vector<RoomPlayerData> PlayersOfLobby() {
    std::vector<RoomPlayerData> players;
    for (auto& player : ServiceLocator::Find<hosted::VavuzMetaGameplayDataHolder>().GetInLobbyPlayersData())
        players.push_back({player.playerName, player.avatarId, player.id, player.uuid});
    return players;
}

void ClearLobbyInfo() {
    SetData<LastFriendlyLobbyID>("");
    SetData<LastFriendlyLobbyOwner>("");
    SetData<LastFriendlyRoomName>("");
}

Task<> CloseLobby(int id) {
    constexpr double kLongestPause = 10;
    for (RetryPause pause(kLongestPause);; co_await pause.Next()) {
        const auto closed = co_await DeleteFriendlyLobbyRequest(id).Send();
        if (closed || net::IsReasonedRefusal(closed)) co_return;
    }
}

/// Behind another app the phone may keep the game from the network, or let no time pass for it.
Task<> SecondsInForeground(int seconds) {
    for (; seconds > 0; --seconds) {
        co_await engine::App::Foreground();
        co_await engine::RealSeconds(1);
    }
}

}  // namespace

void StoreLobbyOwner(const std::string& id, const std::string& name, const std::string& avatarId) {
    SetData<LastFriendlyLobbyOwner>(id);
    SetData<LastFriendlyLobbyOwnerName>(name);
    SetData<LastFriendlyMatchOwnerAvatar>(avatarId);
}

FriendlyMatchJoinFlowHandlerService::FriendlyMatchJoinFlowHandlerService() {
    Listen<OnLobbyClosedEvent>(this, [this] {
        if (!AmIOwnerOfALobby()) EndLobbyWithMessage("friendly.closed_by_owner");
    });
    Listen<OnMatchTerminateEvent>(this, [this] { EndLobbyWithMessage("friendly.time_over"); });
    ui::DeepLinkManager::Get().Serve(ui::DeepLinkType::JoinLobby,
                                     {this, [this](const ui::DeepLink&) { TryJoinLobbyWithDeepLink().Forget(); }});
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] { RetryDeepLink().Forget(); });
}

Task<bool> FriendlyMatchJoinFlowHandlerService::TryToCreateAFriendlyLobby(SetupLobby identifier) {
    return Attempt({this, [=, this] { return CreateLobby(identifier); }});
}

Task<bool> FriendlyMatchJoinFlowHandlerService::TryJoinALobby(SetupLobby setupLobby, int lobbyID) {
    return Attempt({this, [=, this] { return JoinLobby(setupLobby, lobbyID); }});
}

Task<bool> FriendlyMatchJoinFlowHandlerService::Attempt(engine::Callback<Task<bool>()> enter) {
    const auto isEntering = [this] { return attempt_ && !attempt_->Done(); };
    if (isEntering()) co_return false;
    if (customMatch) {
        ShowAlreadyInLobby();
        co_return false;
    }
    if (!co_await ServiceLocator::Find<RunningMatch>().OfferBeforeSearch()) co_return false;
    if (isEntering() || customMatch) co_return false;  // by another way, meanwhile
    ui::Loading loading(Texts::Get("busy.lobby"));
    const Task<bool> attempt = attempt_.emplace(enter());  // the next one may replace the member before this goes on
    const bool entered = co_await attempt;
    if (!entered) LeaveLobby();
    co_return entered;
}

Task<bool> FriendlyMatchJoinFlowHandlerService::GetFriendlyMatchTypes() {
    auto types = co_await GetFriendlyMatchTypesRequest().Send();
    if (types) {
        const auto type = ReadFriendlyMatchType(*types);
        LogInfo("[GetMatchTypesResponseData]: {} ~ {}", type.winCoinAmount, type.winCupAmount);
    } else {
        LogInfo("[GET MATCH TYPE ] : request fail {}", types.text);
        ShowLobbyRefusal(types);
    }
    co_return bool(types);
}

Task<bool> FriendlyMatchJoinFlowHandlerService::CreateLobby(SetupLobby identifier) {
    if (!co_await GetFriendlyMatchTypes()) co_return false;
    const bool allowed = co_await CheckIfUserCanCreateFriendlyLobbyRequest();
    LogInfo(allowed ? "[MatchJoinFlowHandler]: CAN CREATE LOBBY" : "[MatchJoinFlowHandler]: CANT CREATE LOBBY");
    if (!allowed) co_return false;
    if (!co_await PrepareTheGameplayAndRequestToJoinToNakama(identifier)) co_return false;
    if (!co_await customMatch->CreateCustomMatch()) co_return false;
    co_return co_await HandleLobbyCreation(identifier);
}

/// A lobby of the player's with the other way of paying is deleted to make room.
Task<bool> FriendlyMatchJoinFlowHandlerService::CheckIfUserCanCreateFriendlyLobbyRequest() {
    auto reply = co_await CanCreateFriendlyLobbyRequest(isFriendlyMatchShared).Send();
    if (reply && reply.status == kAlreadyHasLobby) {
        const AlreadyHasLobbyResponseData& own = *reply;
        allServers_ = own.serverTexts;
        if (own.isShared == isFriendlyMatchShared) {
            ShowAlreadyInLobby();
            co_return false;
        }
        auto deleted = co_await DeleteFriendlyLobbyRequest(own.lobbyID).Send();
        if (!deleted) ShowLobbyRefusal(deleted);
        if (own.permission.canJoin) CacheMatchInfo(own.permission);  // this may be the device's first lobby
        co_return bool(deleted);
    }
    if (!reply || !reply->permission.canJoin) {
        ShowLobbyRefusal(reply);
        co_return false;
    }
    allServers_ = reply->serverKeys;
    CacheMatchInfo(reply->permission);
    co_return true;
}

Task<bool> FriendlyMatchJoinFlowHandlerService::HandleLobbyCreation(SetupLobby identifier) {
    const CreateLobbyDto lobby{.servers = allServers_,
                               .isShared = isFriendlyMatchShared,
                               .link = LobbyLink("{id}"),  // the server fills it in
                               .uuid = WithoutNode(Data<LastFriendlyRoomName>()),
                               .name = Data<LastFriendlyRoomName>(),
                               .ownerId = StoredId(Data<ID>())};
    auto created =
        co_await (identifier == SetupLobby::Group ? CreateGroupLobbyRequest(lobby, Data<LastOpenedGroup>()).Send()
                                                  : CreateFriendlyLobbyRequest(lobby).Send());
    // The server may call a group's new lobby a bad request, and still send it.
    if (!created && created.detail == "BAD REQUEST")
        created.data =
            FromJson<CreateGroupLobbyResponse>(engine::Json::TryParse(created.text).value_or(engine::Json::Object()));
    if (!created || !created->lobbyID) {
        ShowLobbyRefusal(created);
        co_return false;
    }
    CacheLobbyInfo(*created);
    SetData<LastFriendlyMatchDeepLink>(LobbyLink(Data<LastFriendlyLobbyID>()));
    customMatch->AnnounceLobbyId(Data<LastFriendlyLobbyID>());
    Raise(OnLobbyCreatedEvent(), this);
    co_return true;
}

Task<bool> FriendlyMatchJoinFlowHandlerService::JoinLobby(SetupLobby setupLobby, int lobbyID) {
    if (!co_await GetFriendlyMatchTypes()) co_return false;
    auto lobby = co_await (setupLobby == SetupLobby::Group ? GroupCanJoinLobbyRequest(lobbyID).Send()
                                                           : CanJoinFriendlyLobbyRequest(lobbyID).Send());
    if (!lobby || !lobby->permission.canJoin) {
        LogInfo("[MatchJoinFlowHandler]: Can't join");
        if (lobby.code == kLobbyNotFound) ForgetLinkTo(lobbyID);
        ShowLobbyRefusal(lobby);
        co_return false;
    }
    CacheLobbyInfo(*lobby);
    CacheMatchInfo(lobby->permission);
    if (setupLobby == SetupLobby::FriendlyMatch) SetData<LastFriendlyMatchDeepLink>(lobby->link);
    if (!co_await PrepareTheGameplayAndRequestToJoinToNakama(setupLobby)) co_return false;
    if (!co_await customMatch->JoinCustomMatchLobby()) co_return false;
    LogInfo("[MatchJoinFlowHandler]: Can join");
    state_ = FriendlyMatchJoinFlowState::AllowedToMakeMatch;
    Raise(OnCanJoinToLobbyEvent(), this);
    co_return true;
}

/// A lobby that refused the player, as for want of coins, may let them in later.
Task<> FriendlyMatchJoinFlowHandlerService::RetryDeepLink() {
    if (Data<OpenedUsingLobbyDeepLink>().empty()) co_return;
    co_await ui::RedirectGate::Get().WaitUntilOpen();
    co_await TryJoinLobbyWithDeepLink();
}

Task<> FriendlyMatchJoinFlowHandlerService::TryJoinLobbyWithDeepLink() {
    const std::string link = Data<OpenedUsingLobbyDeepLink>();
    if (link.empty()) co_return;
    LogInfo("[State Main]: lobby With Deep link {}", link);
    if (!co_await TryJoinALobby(SetupLobby::FriendlyMatch, StoredId(link))) co_return;
    SetData<OpenedUsingLobbyDeepLink>("");
    ui::Loading loading(Texts::Get("busy.lobby"));
    const std::string ownerId = Data<LastFriendlyLobbyOwner>();
    auto owner = co_await account::GetOtherUserProfileInfoRequest(ownerId).Send();
    if (!customMatch) co_return;
    StoreLobbyOwner(ownerId, owner ? owner->structure.ProfileName : "", owner ? owner->structure.AvatarId : "");
    Popup_Lobby::Open(SetupLobby::FriendlyMatch);
}

Task<bool> FriendlyMatchJoinFlowHandlerService::PrepareTheGameplayAndRequestToJoinToNakama(SetupLobby identifier) {
    state_ = FriendlyMatchJoinFlowState::WaitingForMatchmakerToFindMatch;
    SetData<AmIGod>(false);
    GameplayPort().SetupANewGameplaySession(/*isFriendly=*/true);
    auto& relay = ServiceLocator::Find<hosted::NakamaManager>();
    customMatch = engine::Make<CustomMatch>(relay, identifier);
    lobbyNakamaModel_ = engine::Make<LobbyNakamaModel>();
    relay.presence->RegisterCallBackForMatchPresenceLobbyUpdate(
        {lobbyNakamaModel_.get(), &LobbyNakamaModel::MatchPresenceHasBeenUpdatedCallback});
    CustomMatch* room = customMatch.get();  // the handlers end with it
    relay.matchStartFailedCallback = {room, [this](std::string source) { OnMatchFindFail(source); }};
    relay.onSocketCloseInLobbyCallback = {room, [this] { HandleConnectionLost(); }};
    relay.matchState.Add(room, [this](int opCode, const std::string&, int) {
        if (opCode == hosted::relay::kPlaysElsewhere) EndLobbyWithMessage("friendly.elsewhere");
    });

    engine::Completion<> connected;
    GameplayPort().RequestToConnectToNakama({room, [connected] { connected.Set(); }});
    auto connecting = connected.Result();
    co_await engine::WhenAny(connecting, SecondsInForeground(kLongestConnectSeconds));
    if (!connecting.Done()) Raise(OnLobbyConnectionProblem(), this);
    co_return connecting.Done();
}

void FriendlyMatchJoinFlowHandlerService::StayWhileShown(engine::Object& screen) {
    if (customMatch) LeaveAfter(*customMatch, &screen).Forget();
}

Task<> FriendlyMatchJoinFlowHandlerService::LeaveAfter(CustomMatch& room, engine::Ref<engine::Object> screen) {
    while (screen)
        co_await engine::NextFrame();
    if (!room.HasStarted()) LeaveLobby();
}

void FriendlyMatchJoinFlowHandlerService::LeaveLobby() {
    if (customMatch) customMatch->LeaveCustomMatchLobby();
    EndSession();
}

void FriendlyMatchJoinFlowHandlerService::EndSession() {
    if (attempt_) attempt_->Stop();
    if (customMatch) GameplayPort().TerminateGameplaySession(/*mustWipeMatchId=*/false);
    customMatch.reset();
    lobbyNakamaModel_.reset();
    ClearLobbyInfo();
}

void FriendlyMatchJoinFlowHandlerService::HandleConnectionLost() {
    if (attempt_ && !attempt_->Done())
        DeleteSession("no connection");
    else if (!returning_ || returning_->Done())
        returning_ = ReturnToLobby(*customMatch);
}

Task<> FriendlyMatchJoinFlowHandlerService::ReturnToLobby(CustomMatch& room) {
    ui::Loading loading(Texts::Get("relay.reconnecting"));
    const engine::Ref<CustomMatch> lobby = &room;
    const auto returned = room.ReturnToLobby();
    co_await engine::WhenAny(returned, SecondsInForeground(kLongestReturnSeconds));
    if (!lobby) co_return;  // it was left meanwhile, and another one may be open
    if (!returned.Done() && AmIOwnerOfALobby()) {
        CloseLostLobby();
        co_return EndLobbyWithMessage("friendly.offline_too_long");
    }
    const std::string error = returned.Done() ? co_await returned : "no connection";
    if (!error.empty()) DeleteSession(error);
}

void FriendlyMatchJoinFlowHandlerService::DeleteSession(const std::string& error) {
    LogInfo("RetryFindMatch Friendly match");
    CloseLostLobby();
    EndSession();
    RaiseJoinFailure(error);
}

void FriendlyMatchJoinFlowHandlerService::EndLobbyWithMessage(const std::string& textKey) {
    if (!customMatch || customMatch->HasStarted()) return;
    LeaveLobby();
    Popups().CloseAllClosablePopup();
    ShowLobbyMessage(Texts::Get("friendly.system_message"), Texts::Get(textKey));
}

void FriendlyMatchJoinFlowHandlerService::OnMatchFindFail(const std::string& source) {
    PlaySound(SoundType::HardError);
    LeaveLobby();
    ShowMatchFindFailure(source, [] { Raise(ui::ReturnToHomeEvent()); });
}

/// The owner can't come back, and the guests would wait for as long as the server keeps that seat.
void FriendlyMatchJoinFlowHandlerService::CloseLostLobby() {
    if (AmIOwnerOfALobby()) CloseLobby(StoredId(Data<LastFriendlyLobbyID>())).StopWith(AccountLifetime());
}

bool FriendlyMatchJoinFlowHandlerService::AmIOwnerOfALobby() const {
    const int owner = StoredId(Data<LastFriendlyLobbyOwner>());
    return owner != 0 && owner == StoredId(Data<ID>());
}

bool FriendlyMatchJoinFlowHandlerService::PrepareTheMatch() {
    const auto players = PlayersOfLobby();
    if (players.empty()) {
        OnMatchFindFail(kNoPlayers);
        return false;
    }
    // From here on the match's session looks after the connection, and the player can come back.
    SetData<LastFriendlyMatchID>(GameplayPort().GetMatchId());
    lobbyNakamaModel_.reset();
    const auto room = std::move(customMatch);
    ClearLobbyInfo();
    GameplayPort().MakeThePlayersPresentationDataReadyForGameplay(players, /*isRejoining=*/false);
    state_ = FriendlyMatchJoinFlowState::ReadyToEnterTheMatch;
    return true;
}

void FriendlyMatchJoinFlowHandlerService::ChangeSceneToGameScene() {
    SetData<LastFriendlyMatchID>(GameplayPort().GetMatchId());
    LogInfo("rawMatchId : {}", Data<LastFriendlyMatchID>());
    EnterHostedMatchScene();
}

Task<RejoinReply> FriendlyMatchJoinFlowHandlerService::CheckIfCanUserRejoinAFriendlyMatch() {
    if (customMatch || (attempt_ && !attempt_->Done())) co_return RejoinReply();
    ClearLobbyInfo();  // no lobby outlives the run of the game
    if (Data<LastFriendlyMatchID>().empty()) co_return RejoinReply();
    auto reply = co_await CanRejoinRequest(Data<LastFriendlyMatchID>()).Send();
    const bool allowed = reply && reply->canJoin;
    LogInfo(allowed ? "[checkIfCanUserRejoinAFriendlyMatch]: CAN REJOIN"
                    : "[checkIfCanUserRejoinAFriendlyMatch]: CANT REJOIN");
    if (allowed)
        CacheMatchInfo(*reply);
    else if (reply.success || net::IsReasonedRefusal(reply))  // otherwise the match may still be there
        SetData<LastFriendlyMatchID>("");
    if (!allowed) reply.data.reset();
    co_return reply;
}

Task<bool> FriendlyMatchJoinFlowHandlerService::RejoinPreviousFriendlyMatch() {
    return EnterRunningHostedMatch({.prepare = [] { GameplayPort().SetupANewGameplaySession(true); },
                                    .rejoin = [] { return RejoinRelayMatch(Data<LastFriendlyMatchID>()); },
                                    .enter = {this, &FriendlyMatchJoinFlowHandlerService::ChangeSceneToGameScene}});
}

}  // namespace lobby
