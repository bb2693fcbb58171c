#include "hosted/relay/vavuz_meta_gameplay_port.h"

#include "engine/device/store.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "hosted/relay/get_match_config_request.h"
#include "hosted/relay/photon_voice_core_service.h"
#include "hosted/relay/relay_match_session.h"
#include "hosted/rules/session_services.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/moderator.h"

namespace hosted {

using engine::Json;
using engine::Task;
using namespace foundation;

namespace {

constexpr double kFoundDelaySeconds = 6, kKeyRetrySeconds = 2, kGodSearchSeconds = 180, kLongestConnectSeconds = 15;
constexpr int kAdultAgeCode = 2;

Task<> SyncClientServerTime(NakamaManager& relay) {
    if (const auto time = co_await relay.GetCurrentUTCTimeFromServer()) Utility::SetServerTime(*time);
}

/// Gets the key of the commands, connects and sets the clock. Tries until it has the first two.
Task<> PrepareRelay(NakamaManager& relay, bool isFriendly) {
    for (;;) {
        auto settings = co_await GetMatchConfigRequest().Send();
        if (settings && EncryptionManager::Get().SetKey(settings->Get("match_key", ""))) break;
        co_await engine::RealSeconds(kKeyRetrySeconds);
    }
    co_await relay.HandleNakamaActivityPrequesites(isFriendly);
    co_await SyncClientServerTime(relay);
}

/// False when the relay is silent, which ends the search.
Task<bool> PrepareSearch(NakamaManager& relay) {
    auto prepared = PrepareRelay(relay, /*isFriendly=*/false);
    co_await engine::WhenAny(prepared, engine::RealSeconds(kLongestConnectSeconds));
    if (prepared.Done()) co_return true;
    prepared.Stop();
    relay.matchStartFailedCallback(kRelayUnreachable);
    co_return false;
}

MatchSettings SettingsOfThePlayer() {
    const auto size = [](int debugSize) {
        return Data<ShouldUseMinMaxLobbySize>() > 0 && debugSize > 0 ? debugSize : match::rules::kSeats;
    };
    return {.minLobbySize = size(Data<MinLobbySize>()),
            .maxLobbySize = size(Data<MaxLobbySize>()),
            .minVersion = ServiceLocator::Find<ApplicationMetaDataContainer>().GetNakamaVersion(),
            .queryString = Data<NakamaMatchmakingQuery>(),
            .isPlayerOverAge = Data<AgeClassificationCode>() == kAdultAgeCode,
            .isPlayerExperienced = Data<PlayerWinsAsCity>() + Data<PlayerWinsAsVavuz>() >=
                                   Data<MinMatchCountForExperienceForMatchmaking>(),
            .isAgeApplied = Data<IsAgeAppliedForMatchmaking>() > 0,
            .isExperienceApplied = Data<IsExperienceAppliedForMatchmaking>() > 0,
            .amIGod = Data<AmIGod>()};
}

void ForgetStoredMatches() {
    SetData<LastFriendlyMatchID>("");
    SetData<LastMatchID>("");
    engine::Preferences::Set("TOURNAMENT_ID", "");
    engine::Preferences::Remove("DEZODERE_VADIZOZERI");
}

template <class... T> void UnRegisterIfThere() {
    ((ServiceLocator::TryFind<T>() ? ServiceLocator::UnRegister<T>() : void()), ...);
}

/// All of a session but the relay client.
void EndMatchServices() {
    SetData<MutePlayerLocally>("");  // it goes by seat
    if (auto* voice = ServiceLocator::TryFind<IVoiceChatService>()) voice->KillSession();
    if (ServiceLocator::TryFind<VavuzMetaGameplayDataHolder>()) ServiceLocator::UnRegister<ui::Moderator>();
    UnRegisterIfThere<RelayMatchSession, MicrophoneManager, IVoiceChatService, VavuzMetaGameplayDataHolder>();
}

NakamaManager& RelayOfSession() { return ServiceLocator::Find<NakamaManager>(); }

Task<> ConnectForLobby(NakamaManager& relay, Done done) {
    co_await PrepareRelay(relay, /*isFriendly=*/true);
    done();
}

Task<> RejoinOverRelay(NakamaManager& relay, std::string matchId, Done onRejoined) {
    co_await PrepareRelay(relay, /*isFriendly=*/false);
    LogInfo("[ RejoinPreviousMatch ] :{}", matchId);
    const auto joined = co_await relay.matchmaker->JoinMatchOfID(matchId);
    if (joined) co_return onRejoined();
    if (joined.mustWipeMatchId) ForgetStoredMatches();
    ServiceLocator::Find<ui::LoadingOverlay>().StopShowingLoadingOverlay();
}

}  // namespace

void VavuzMetaGameplayPort::SetupANewGameplaySession(bool isFriendly) {
    if (gameplaySessionIsSetuppedSuccessfully) TerminateGameplaySession(/*mustWipeMatchId=*/false);
    auto& relay = ServiceLocator::Register(engine::Make<NakamaManager>(isFriendly));
    relay.clientSettings = {Data<NakamaScheme>(), Data<NakamaIP>(), Data<NakamaPort>(), Data<NakamaServerKey>()};
    relay.SetCredentials(Data<UUID>());
    LogInfo("[VavuzMetaGameplayPort]: From server ~ {}", relay.clientSettings.host);
    ServiceLocator::Register(engine::Make<VavuzMetaGameplayDataHolder>(*relay.presence));
    ServiceLocator::Register(engine::Make<ui::Moderator>());
    if (Data<PhotonVoiceActive>()) {
        LogInfo("[VavuzMetaGameplayPort]: voice chat is set to the voice-room service");
        ServiceLocator::Register(
            engine::Make<PhotonVoiceCoreService>(engine::Callback<int()>(&relay, &NakamaManager::MySeat)));
    }
    ServiceLocator::Register(engine::Make<MicrophoneManager>());
    gameplaySessionIsSetuppedSuccessfully = true;
}

void VavuzMetaGameplayPort::TerminateGameplaySession(bool mustWipeMatchId) {
    LogInfo("[VavuzMetaGameplayPort]: Terminating gameplay session");
    if (!std::exchange(gameplaySessionIsSetuppedSuccessfully, false))
        return LogInfo("[VavuzMetaGameplayPort]: Terminating gameplay session before it was setup completely...");
    if (mustWipeMatchId) {
        ForgetStoredMatches();
        SetData<LastSpectatingID>("");
        LogInfo("Last friendly match id {}", Data<LastFriendlyMatchID>());
        LogInfo("LastMatchID {}", Data<LastMatchID>());
        LogInfo("LastSpectatingID {}", Data<LastSpectatingID>());
    }
    EndMatchServices();
    UnRegisterIfThere<NakamaManager>();
}

void VavuzMetaGameplayPort::TerminateGameplayPhoton(bool mustWipeMatchId) {
    if (mustWipeMatchId) SetData<LastFriendlyMatchID>("");
    EndMatchServices();
}

void VavuzMetaGameplayPort::RequestToFindMatch(MatchFound onFound, Done disableBackButton) {
    matchFoundSuccessfullyCallback = std::move(onFound);
    backButtonDisableCallback = std::move(disableBackButton);
    NakamaManager& relay = RelayOfSession();
    relay.matchmaker->RegisterCallbackForMatchMakeSuccess(
        {this, [this, &relay] { OnMatchFindSuccessfully(relay).Forget(); }});
    FindAsPlayer(relay).Forget();
}

void VavuzMetaGameplayPort::GodModeRequestToFindMatch(MatchFound onFound, Done disableBackButton) {
    matchFoundSuccessfullyCallback = std::move(onFound);
    backButtonDisableCallback = std::move(disableBackButton);
    NakamaManager& relay = RelayOfSession();
    relay.recievedMatchMakingMatchedForGod = {
        this, [this, &relay](const std::string& report) { MatchMakingMatchedForGod(relay, report).Forget(); }};
    relay.matchmaker->RegisterCallbackForMatchMakeWithMatchIdSuccess(
        {this, [this, &relay] { OnMatchFindSuccessfully(relay).Forget(); }});
    (Data<AmIGod>() ? RequestToFindMatchAsAGod(relay) : FindAsPlayer(relay)).Forget();
}

Task<> VavuzMetaGameplayPort::FindAsPlayer(NakamaManager& relay) {
    if (!co_await PrepareSearch(relay)) co_return;
    relay.matchmaker->RequestToFindAMatch(SettingsOfThePlayer(), Data<RiziMatchTypeId>()).Forget();
}

/// The game master waits in a room of their own until the relay reports the match.
Task<> VavuzMetaGameplayPort::RequestToFindMatchAsAGod(NakamaManager& relay) {
    if (!co_await PrepareSearch(relay)) co_return;
    const RelayReply reply = co_await relay.Call("find_match_with_god_test");
    if (const std::string id = reply.result.Get("id", ""); !id.empty()) {
        LogInfo("match id ====>>>>>>>>> {}", id);
        if (co_await relay.matchmaker->JoinMatchOfID(id)) co_await engine::RealSeconds(kGodSearchSeconds);
    }
    if (relay.matchmaker->matchmakingStatus != NakamaMatchmaker::Status::Done)
        relay.matchStartFailedCallback(kRelayRefused);
}

Task<> VavuzMetaGameplayPort::MatchMakingMatchedForGod(NakamaManager& relay, std::string rawData) {
    LogInfo("god raw data ===========> {}", rawData);
    const Json report = Json::TryParse(rawData).value_or(Json());
    co_await relay.LeaveMatchAsync(report.Get("previous_match_id", ""));
    if (co_await relay.matchmaker->JoinFoundMatch(report.Get("next_match_id", "")))
        LogInfo("god joined in the ====>>>>>>>>> {}", relay.matchmaker->GetMatchID());
}

Task<> VavuzMetaGameplayPort::OnMatchFindSuccessfully(NakamaManager& relay) {
    backButtonDisableCallback();
    const std::string matchType = std::to_string(Data<RiziMatchTypeId>());
    LogInfo("Senidng matchType which is {}", matchType);
    relay.SendMessage_AsMatchState(relay::kMatchType, matchType);
    co_await engine::Seconds(kFoundDelaySeconds);
    matchFoundSuccessfullyCallback(relay.matchmaker->GetCleanedMatchID());
}

void VavuzMetaGameplayPort::RequestToConnectToNakama(Done done) {
    LogInfo("RequestToConnectToNakama");
    ConnectForLobby(RelayOfSession(), std::move(done)).Forget();
}

void VavuzMetaGameplayPort::RejoinPreviousMatch(const std::string& matchId, Done onRejoined) {
    RejoinOverRelay(RelayOfSession(), matchId, std::move(onRejoined)).Forget();
}

std::string VavuzMetaGameplayPort::GetMatchId() { return RelayOfSession().matchmaker->GetMatchID(); }

bool VavuzMetaGameplayPort::DoesUserHaveOngoingMatchIdCached() { return !Data<LastMatchID>().empty(); }

void VavuzMetaGameplayPort::MakeThePlayersPresentationDataReadyForGameplay(const std::vector<RoomPlayerData>& players,
                                                                           bool isRejoining) {
    LogInfo("MakeThePlayersPresentationDataReadyForGameplay");
    auto& people = ServiceLocator::Find<VavuzMetaGameplayDataHolder>();
    people.SetIfUserIsRejoining(isRejoining);
    try {
        people.FillIngamePlayerData(players);
    } catch (const std::exception&) {
        ServiceLocator::Find<ui::LoadingOverlay>().StopShowingLoadingOverlay();
        ShowRelayFailure();
        throw;
    }
    UnRegisterIfThere<RelayMatchSession>();
    ServiceLocator::Register(engine::Make<RelayMatchSession>(RelayOfSession(), people));
}

void VavuzMetaGameplayPort::MakeThePlayersPresentationDataInLobby(const std::string& rawData) {
    ServiceLocator::Find<VavuzMetaGameplayDataHolder>().FillLobbyPlayerData(rawData);
}

void VavuzMetaGameplayPort::OnMatchJoinFailureFromMiddleware() {
    LogWarning("[VavuzMetaGameplayPort]: Couldn't collect players data from the server");
}

}  // namespace hosted
