/*
 * Takes a player from the wish to play up to the change into the match scene, by way of a new
 * search, a rejoin or a seat as spectator. The checks ask the main server and store its answer in
 * the shared data; after that, the gameplay port finds or re-enters the match on the relay. In a
 * search, the relay delivers the room's players through SetRoomData, and OnMatchFindSuccessfully
 * needs them before it can report success. matchJoinFlowState records the progress, and the page's
 * waiting loop reads it. ChangeToGameplayScene comes last.
 */
#include "lobby/join/match_join_flow_handler_service.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "hosted/wire/relay_wire.h"
#include "lobby/friendly/popup_initialize_friendly_match.h"
#include "lobby/join/can_join_data.h"
#include "lobby/join/join_refusal.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/join/report_entry_cost.h"
#include "net/http/refusal.h"
#include "net/socket/socket_io_manager.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"

namespace lobby {

using engine::Json;
using engine::Task;
using namespace foundation;

using State = MatchJoinFlowState;
using Port = AbstractMetaGameplayPort;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

struct CanJoinRequest : net::Request<CanJoinResponseData> {
    explicit CanJoinRequest(int matchTypeID) : Request(GET, Path("/api/match/type/{}/can_join/", matchTypeID)) {}
};
// Has the same response type as CanJoinRequest, which lets CheckIfCanUserCanJoinAMatch choose
// between the two in one expression.
struct CanJoinGodRequest : net::Request<CanJoinResponseData> {
    explicit CanJoinGodRequest(int matchTypeID) : Request(GET, Path("/api/match/type/{}/can_join_god/", matchTypeID)) {}
};
// Names a single match by its id, whereas the two requests above ask about a match type. The reply
// has to convert to that of CanJoinResponseData, since StoreResponse takes it.
struct CanJoinAsSpectatorRequest : net::Request<CanJoinAsSpectatorResponseData> {
    explicit CanJoinAsSpectatorRequest(const std::string& matchUuid)
        : Request(POST, Path("/api/match/{}/can_spectate/", matchUuid)) {}
};

std::string LastMatchWithoutNode() { return hosted::relay::WithoutNode(Data<LastMatchID>()); }

// Appends to what is already there, so several lists can be gathered into one. Anything that isn't
// a list adds nothing, and a missing field becomes an empty text or 0.
void ReadPlayers(const Json& list, std::vector<RoomPlayerData>& into) {
    if (!list.IsList()) return;
    for (auto& player : list.Items())
        into.push_back({player.Get("profile_name", ""), player["avatar"].Get("current", ""), player.Get("id", 0),
                        player.Get("uuid", "")});
}

/// Stores the servers or the block from the response; true if the player may join.
bool StoreResponse(const net::Reply<CanJoinResponseData>& reply) {
    // There are three outcomes: an answer with canJoin stores the match info, a failed request
    // stores the block from its body, and an answer without canJoin stores nothing and counts as
    // not allowed.
    const bool allowed = reply && reply->canJoin;
    if (allowed)
        CacheMatchInfo(*reply);
    else if (!reply)
        StoreBlock(Json::TryParse(reply.text).value_or(Json()));
    return allowed;
}

/// The players of a match on the relay, those who are out of it last.
struct RoomPlayers {
    std::vector<RoomPlayerData> all;
    FIELDS()
    void AfterRead(const Json& from) {
        for (auto list : {"players", "dead_players"})
            ReadPlayers(from[list], all);
    }
};
struct GetRoomPlayersRequest : net::Request<RoomPlayers> {
    explicit GetRoomPlayersRequest(const std::string& match) : Request(GET, Path("/api/match/{}/players/", match)) {
        // RejoinRelayMatch deals with a failure itself, by telling the port.
        SetHandleError(false);
    }
};

/// "1TimeInSession", "2TimeInSession", "3OrMoreTimeInSession"
std::string CalculateMatchMakedCount() {
    const int count = Data<MatchCounterInSession>() + 1;
    SetData<MatchCounterInSession>(count);
    return count == 0 ? "1TimeInSession" : count == 1 ? "2TimeInSession" : "3OrMoreTimeInSession";
}

}  // namespace

// Used for searches that end without a playable match. It replaces open popups with one whose
// background and back button are disabled, so that the player leaves it through onConfirmed.
void ShowMatchFindFailure(const std::string& source, engine::Callback<void()> onConfirmed) {
    static const std::map<std::string, std::pair<ui::PopupText, ui::PopupText>> kTexts{
        {kNoPlayers,
         {PopupTexts::title_MatchTerminatedServerResponseError,
          PopupTexts::message_MatchTerminatedServerResponseError}},
        {hosted::kRelayUnreachable, {PopupTexts::title_ServerNotAvailable, PopupTexts::message_ServerNotAvailable}},
        {hosted::kRelayLost,
         {PopupTexts::title_SocketDisconnectInMatchMaking, PopupTexts::message_SocketDisconnectInMatchMaking}},
        {kRelayRefused, {PopupTexts::title_MatchNotAllowedToPlay, PopupTexts::message_MatchNotAllowedToPlay}}};
    // Throws std::out_of_range for a source that isn't in the table, so a new kind of failure
    // needs a row there before it is passed in.
    const auto& [title, text] = kTexts.at(source);
    Popups().CloseAllClosablePopup();  // such as the question whether to leave
    ui::Popup_Message::Show({.Title = title,
                             .Content = text,
                             .Kind = ui::DialogKind::Error,
                             .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_MatchNotAllowedToPlay,
                             .ConfirmButtonAction = std::move(onConfirmed),
                             .MustDisableBackgroundButton = true})
        .DisableBackButton();
    SetData<EndMatchmakingTick>(int(Utility::GetCurrentUnixTime()));
    Raise(analytics::MatchmakingUnsuccessful());
}

// Removes the node itself, so callers can pass LastMatchID just as it is stored.
CanRejoinRequest::CanRejoinRequest(const std::string& matchId)
    : Request(POST, Path("/api/match/{}/re_join/", hosted::relay::WithoutNode(matchId))) {}

/// The relay sends a JSON document within a JSON text.
std::optional<std::vector<RoomPlayerData>> ReadRoomData(const std::string& matchData) {
    auto text = Json::TryParse(matchData);
    // For example, "{\"players\":[]}" with its outer quotes parses to a text first, and that text
    // then parses to the object. A document that comes without the extra wrapping is used as it
    // is.
    auto room = text && text->IsString() ? Json::TryParse(text->String()) : text;
    if (!room) {
        LogWarning("[MatchJoinFlowHandler]: the room's players can't be read");
        return std::nullopt;
    }
    // A readable document without a list of players gives an empty vector, not nullopt. Callers
    // therefore take it as data received.
    std::vector<RoomPlayerData> players;
    ReadPlayers((*room)["players"], players);
    return players;
}

// Works in two steps: the port takes the seat again, and only when it has called back are the
// players fetched from the main server. The id is taken by value because it is still needed after
// the first wait.
Task<bool> RejoinRelayMatch(std::string matchId) {
    Port& port = ServiceLocator::Find<Port>();
    // Only the port holds the completion: if it drops the callback, this is cancelled.
    co_await [&] {
        engine::Completion<> done;
        port.RejoinPreviousMatch(matchId, {&port, [done] { done.Set(); }});
        return done.Result();
    }();
    auto players = co_await GetRoomPlayersRequest(hosted::relay::WithoutNode(matchId)).Send();
    // The seat has been asked for by now, so the port has to hear that the match can't be entered
    // after all.
    if (!players) {
        port.OnMatchJoinFailureFromMiddleware();
        co_return false;
    }
    LogInfo("[MatchJoinFlowHandler]: Got room info for rejoin successfully...");
    // True marks a rejoin here; OnMatchFindSuccessfully passes false for a new match.
    port.MakeThePlayersPresentationDataReadyForGameplay(players->all, true);
    co_return true;
}

// Clears away what belongs to the lobby before it asks for the new scene: music, popups, the
// social socket and the page strip's position and handler. The music is skipped when no sound
// service is registered.
void EnterHostedMatchScene() {
    LogInfo("[MatchJoinFlowHandler]: ChangeToGameplayScene");
    if (auto* sound = ServiceLocator::TryFind<SoundPort>()) sound->StopMusic();
    Popups().CloseAllClosablePopup();
    MatchJoinFlowHandlerService::DeactiveActions();
    ui::PageStripState::Get().currentPageIndex = 0;
    ui::PageStripState::Get().OnNavigatePage = {};
    ServiceLocator::Find<SceneController>().RequestToChangeScene(engine::EnumName(Scenes::VidiDarodOvuridOdar));
}

// Looks only in the list that is already loaded and sends no request. When the name isn't found,
// RiziMatchTypeId keeps its former value.
bool MatchJoinFlowHandlerService::ResolveRiziMatchId() {
    const std::string& wanted = Data<DesiredMatchTypeName>();
    LogInfo("DesiredMatchTypeName {}", wanted);
    auto* type = ServiceLocator::Find<MatchTypeDataProviderService>().GetByName(wanted);
    if (type) SetData<RiziMatchTypeId>(type->Id);
    return type != nullptr;
}

// First makes sure that the chosen type has an id, loading the list of types if needed, then asks
// whether the player may join. Each way to false shows the player a message first.
Task<bool> MatchJoinFlowHandlerService::CheckIfCanUserCanJoinAMatch() {
    ui::Loading loading(engine::Texts::Get("busy.match"));
    matchJoinFlowState = State::WaitingForMiddlewareToGiveMatchTypes;
    if (!ResolveRiziMatchId()) {  // the start-up may have failed to get the list
        if (!co_await ServiceLocator::Find<MatchTypeDataProviderService>().RequestAndCache()) {
            // The empty reply carries no code, so ShowJoinRefusal passes it over and the general
            // texts of ShowSearchRefusal apply.
            ShowSearchRefusal({});
            co_return false;
        }
        // Second try with the fresh list. If the name is still missing, another request wouldn't
        // help, so the player is told that the server isn't available.
        if (!ResolveRiziMatchId()) {
            LogWarning("[MatchJoinFlowHandler]: the server has no match type '{}'", Data<DesiredMatchTypeName>());
            ShowServerNotAvailable();
            co_return false;
        }
    }

    matchJoinFlowState = State::WaitingForMiddlewareToSayIfYoureAllowedToPlay;
    LogInfo("[MatchJoinFlowHandler]: Sending CheckIfUserCanJoinAMatch request");
    const int matchType = Data<RiziMatchTypeId>();
    // The override of IsForGameMaster picks the address here, while the wording of a refusal
    // follows SearchesAsGameMaster.
    auto reply = co_await (IsForGameMaster() ? CanJoinGodRequest(matchType).Send() : CanJoinRequest(matchType).Send());
    const bool allowed = StoreResponse(reply);
    LogInfo("[MatchJoinFlowHandler]: {}", !reply ? "CANT JOIN" : allowed ? "CAN JOIN True" : "CAN JOIN False");
    // The else branch also covers a successful answer whose canJoin is false, so the reply it
    // passes on needn't be a failed one.
    if (allowed)
        matchJoinFlowState = State::AllowedToMakeMatch;
    else
        ShowSearchRefusal(reply);
    co_return allowed;
}

// A refusal shows no popup here; the caller only gets false, and the state stays at waiting for
// permission. A given matchId is sent unchanged, and only the fallback from LastMatchID has its
// node removed.
Task<bool> MatchJoinFlowHandlerService::CheckIfCanUserCanJoinAMatchAsASpectator(std::string matchId) {
    if (matchId.empty()) matchId = LastMatchWithoutNode();
    ui::Loading loading(engine::Texts::Get("busy.match"));
    matchJoinFlowState = State::WaitingForMiddlewareToSayIfYoureAllowedToPlay;
    auto reply = co_await CanJoinAsSpectatorRequest(matchId).Send();
    const bool allowed = StoreResponse(reply);
    if (allowed) matchJoinFlowState = State::AllowedToMakeMatch;
    co_return allowed;
}

// Without a stored match it returns an empty reply and sends nothing.
Task<RejoinReply> MatchJoinFlowHandlerService::CheckIfCanUserCanRejoinAMatch() {
    if (!CheckIfUserHasHadOngoingMatch()) co_return RejoinReply();
    // The result is ignored on purpose of the flow: the rejoin goes by the match id, and an
    // unknown type doesn't stop it.
    ResolveRiziMatchId();
    auto reply = co_await CanRejoinRequest(Data<LastMatchID>()).Send();
    const bool allowed = StoreResponse(reply);
    LogInfo(allowed ? "[MatchJoinFlowHandler]: CAN REJOIN" : "[MatchJoinFlowHandler]: CANT REJOIN");
    // A success with canJoin false and a reasoned refusal are both final, so the match is
    // forgotten. A lost connection is neither, and LastMatchID stays for another try.
    const bool isAnswered = reply.success || net::IsReasonedRefusal(reply);
    if (!allowed && isAnswered) {  // otherwise the match may still be there
        // From here on CheckIfUserHasHadOngoingMatch is false, so the next call returns at once
        // without a request.
        SetData<LastMatchID>("");
        engine::Preferences::Set("TOURNAMENT_ID", "");
        engine::Preferences::Remove("DEZODERE_VADIZOZERI");
    }
    // Keeps the promise of RejoinReply: a successful answer with canJoin false does carry data,
    // which callers would otherwise take for permission. StoreResponse has read it by now.
    if (!allowed) reply.data.reset();
    co_return reply;
}

Task<> MatchJoinFlowHandlerService::CheckIfCanUserCanJoinFriendlyLobby() {
    // Held in an optional so that the overlay can be taken away before the end of the function,
    // ahead of the toast or the popup.
    std::optional<ui::Loading> loading(std::in_place, engine::Texts::Get("busy.lobby"));
    const auto loaded = co_await ServiceLocator::Find<MatchTypeDataProviderService>().RequestAndCache();
    loading.reset();
    if (!loaded) {
        LogWarning("Failed to get essential data for friendly match.");
        ui::Toast(ui::ToastKey::DataFetchError);
        co_return;
    }
    // The popup opens whether or not the type is found; this only updates the stored id when it
    // is.
    ResolveRiziMatchId();
    LogInfo("No lobby to rejoin. Opening the Initialize Friendly Match popup.");
    Popup_InitializeFriendlyMatch::Open(SetupLobby::FriendlyMatch);
}

bool MatchJoinFlowHandlerService::CheckingTrueTheHostAndPortBeforeJoinOfSpectatorToTheMatch() {
    // A negative port or an empty address means that no relay is known yet.
    return Data<NakamaPort>() >= 0 && !Data<NakamaIP>().empty();
}
bool MatchJoinFlowHandlerService::CheckIfUserHasHadOngoingMatch() { return !Data<LastMatchID>().empty(); }

// Starts a search and returns without waiting for its end. The result arrives through one of the
// callbacks, and the failing one may run before this returns. The callbacks are stored first
// because every later step may need them.
void MatchJoinFlowHandlerService::PrepareTheGameplayAndRequestToFindMatch(engine::Callback<void()> found, Failed failed,
                                                                          engine::Callback<void()> disableBackButton) {
    matchJoinFlowState = State::WaitingForMatchmakerToFindMatch;
    matchJoinPageMatchFindSuccessCallback = std::move(found);
    matchJoinPageMatchFindFailCallback = std::move(failed);
    // Players left over from an earlier search would otherwise pass the test in
    // OnMatchFindSuccessfully and be shown in the new match.
    retrievedRoomData.reset();
    auto* port = ServiceLocator::TryFind<Port>();
    if (!port) return matchJoinPageMatchFindFailCallback(kRelayRefused);
    port->SetupANewGameplaySession(false);
    // The hooks are set before the request goes out, so that no early message from the relay is
    // missed. A failed start goes straight to the page, while a closed socket passes through
    // RetryFindMatch, which adds the source.
    if (auto* relay = ServiceLocator::TryFind<RelayMatchSearch>()) {
        relay->matchDataRetrievedCallback = {this, &MatchJoinFlowHandlerService::SetRoomData};
        relay->matchStartFailedCallback = matchJoinPageMatchFindFailCallback;
        relay->onSocketCloseInMatchmakingCallback = {this, &MatchJoinFlowHandlerService::RetryFindMatch};
    }
    // From the moment it is found the player can come back to it, whatever happens before the scene is there.
    const engine::Callback<void()> keep{port, [port, disableBackButton] {
                                            SetData<LastMatchID>(port->GetMatchId());
                                            disableBackButton();
                                        }};
    // Goes through a virtual method, so a subclass can send another kind of search while the hooks
    // and callbacks stay the same.
    RequestToFindMatch(*port, {this, &MatchJoinFlowHandlerService::OnMatchFindSuccessfully}, keep);
}

void MatchJoinFlowHandlerService::SetRoomData(const std::string& matchData) {
    // Unreadable data changes nothing: a list that was read earlier in this search stays, and
    // without one the search fails with kNoPlayers.
    if (auto players = ReadRoomData(matchData)) retrievedRoomData = std::move(players);
}

void MatchJoinFlowHandlerService::OnMatchFindSuccessfully(const std::string&) {
    matchJoinFlowState = State::WaitingForMiddlewareToGiveUserData;
    Raise(analytics::MatchmakingSuccessful(), this);
    Raise(analytics::MatchMakedInSession(CalculateMatchMakedCount()), this);
    // Has to be set before the next event, since CalculateTimeSpanRange subtracts the start from
    // it.
    SetData<EndMatchmakingTick>(int(Utility::GetCurrentUnixTime()));
    Raise(analytics::MatchmakingSuccessfulWithSpentTime(CalculateTimeSpanRange()), this);
    Port& port = ServiceLocator::Find<Port>();
    // The match exists on the relay, but without its players it can't be presented. The port is
    // told before the page, whose failure handler goes on to end the session.
    if (!retrievedRoomData) {
        port.OnMatchJoinFailureFromMiddleware();
        return matchJoinPageMatchFindFailCallback(kNoPlayers);
    }
    port.MakeThePlayersPresentationDataReadyForGameplay(*retrievedRoomData, false);
    // Reported only once the players are known, so a match that fails for lack of them reports no
    // cost.
    ReportEntryCost(SearchesAsGameMaster());
    // Set before the callback, because the page's FillSeatsByChance runs until it sees this state.
    matchJoinFlowState = State::ReadyToEnterTheMatch;
    matchJoinPageMatchFindSuccessCallback();
}

void MatchJoinFlowHandlerService::PrepareTheGameplayToRejoin() {
    ServiceLocator::Find<Port>().SetupANewGameplaySession(false);
}

Task<bool> MatchJoinFlowHandlerService::RejoinPreviousMatch() {
    const bool rejoined = co_await RejoinRelayMatch(Data<LastMatchID>());
    // After a failure the state stays as it was; RejoinRelayMatch has already told the port.
    if (rejoined) matchJoinFlowState = State::ReadyToEnterTheMatch;
    co_return rejoined;
}

void MatchJoinFlowHandlerService::ChangeToGameplayScene() {
    // Taken from the port once more, so the stored id is that of the match being entered, also
    // when it wasn't found through a search.
    SetData<LastMatchID>(ServiceLocator::Find<Port>().GetMatchId());
    LogInfo("rawMatchId : {}", Data<LastMatchID>());
    EnterHostedMatchScene();
}

void MatchJoinFlowHandlerService::DeactiveActions() {
    if (auto* social = ServiceLocator::TryFind<net::SocketIOManager>()) social->DisconnectSocket();
    LogInfo("MatchJoinFlowHandlerService : social actions deactived");
}

void MatchJoinFlowHandlerService::TerminateMatchJoinFlow() {
    // Without a registered port there is no session to end and nothing happens. The callbacks
    // stored for the search are kept, so it is up to the page to make its own ineffective.
    if (auto* port = ServiceLocator::TryFind<Port>()) port->TerminateGameplaySession(true);
}

/// The relay is lost, and the search with it.
void MatchJoinFlowHandlerService::RetryFindMatch() { matchJoinPageMatchFindFailCallback(hosted::kRelayLost); }

std::string MatchJoinFlowHandlerService::CalculateTimeSpanRange() {
    // Both ticks are Unix times in seconds, and the caller has to set the end before asking.
    const int seconds = Data<EndMatchmakingTick>() - Data<StartMatchmakingTick>();
    static constexpr std::pair<int, const char*> kLabels[] = {{15, "Under15Seconds"},
                                                              {30, "Between15And30Seconds"},
                                                              {60, "Between30And60Seconds"},
                                                              {120, "Between1And2Minutes"},
                                                              {300, "Between2And5Minutes"}};
    // The first limit above the time wins, and the limits themselves are excluded: 14 gives
    // "Under15Seconds", 15 gives "Between15And30Seconds", and 300 passes every row and gives
    // "MoreThan5Minutes".
    for (auto& [below, label] : kLabels)
        if (seconds < below) return label;
    return "MoreThan5Minutes";
}

}  // namespace lobby
