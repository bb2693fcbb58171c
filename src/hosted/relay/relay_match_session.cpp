#include "hosted/relay/relay_match_session.h"

#include "engine/device/texts.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/scene_controller.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/rules/match_analytics.h"
#include "hosted/rules/match_settings.h"
#include "net/http/refusal.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"

namespace hosted {

using engine::Task;
using engine::Texts;

namespace {

constexpr double kLongestReconnectSeconds = 90, kSessionRetrySeconds = 2;

struct FinishMatchRequest : net::Request<> {
    FinishMatchRequest(const std::string& match, const MatchStatsData& stats)
        : Request(POST, Path("/api/match/{}/finish/", match), engine::ToJson(stats)) {
        SetHandleError(false);
    }
};

/// Ends with the server's answer.
Task<> PostResult(std::string match, MatchStatsData stats) {
    constexpr double kLongestPause = 10;
    for (foundation::RetryPause pause(kLongestPause);; co_await pause.Next()) {
        const auto reply = co_await FinishMatchRequest(match, stats).Send();
        if (reply || net::IsReasonedRefusal(reply)) co_return;
    }
}

void GoHomeFromMatch(bool mustWipeMatchId) {
    foundation::ServiceLocator::Find<foundation::SceneController>().ChangeSceneToMetaAfterGameplaySession(
        {.mustWipeMatchId = mustWipeMatchId});
}

/// It belongs to the match: whoever has no place there any more would ask for a pass in vain, again and again.
void LeaveVoiceRoom() {
    if (auto* voice = foundation::ServiceLocator::TryFind<IVoiceChatService>()) voice->LeaveRoom();
}

void ShowWayHome(const std::string& texts, Done goHome) {
    auto& popup = ui::Popup_Message::Show({.Title = Texts::Get(texts + ".title"),
                                           .Content = Texts::Get(texts + ".text"),
                                           .Kind = ui::DialogKind::Error,
                                           .ConfirmButtonAction = std::move(goHome),
                                           .MustDisableBackgroundButton = true});
    popup.DisableBackButton();
    popup.canForceClose = false;  // phases may still end behind it
}

}  // namespace

void ShowRelayFailure() {
    ShowWayHome("relay.failure", [] { GoHomeFromMatch(/*mustWipeMatchId=*/false); });
}

RelayMatchSession::RelayMatchSession(NakamaManager& relay, VavuzMetaGameplayDataHolder& people)
    : relay_(&relay), people_(&people) {
    relay.isInMatch = true;
    relay.connectionLost.Add(this, [this] {
        if (!leaving_ && !isSeatTaken_ && (!reconnecting_ || reconnecting_->Done())) reconnecting_ = Reconnect();
    });
    if (relay.connectionStatus == NakamaConnectionStatus::Disconnected) reconnecting_ = Reconnect();  // lost before
    relay.matchState.Add(this, [this](int opCode, const std::string&, int senderId) {
        if (senderId != relay::kFromRelay) return;
        if (opCode == relay::kPlaysElsewhere) return HandleSeatTaken();
        if (opCode != relay::kStartRefused) return;
        const bool isNewMatch = people_ && !people_->IsUserRejoining() && !leaving_ && !IsOver();
        if (isNewMatch) MatchAnalytics::OnCanceledAtTable(strategy_ && strategy_->AmIHost());
        HandleMatchGone();
    });
}

MatchSessionPort::Seating RelayMatchSession::TakeSeat() {
    auto transport = engine::Make<VavuzNakamaModel>(*relay_);
    transport_ = transport.get();
    people_->FillInGameSpectatorData();
    Seating seating{.setup = {.players = people_->GetPlayersData(),
                              .users = people_->GetUsersSmallData(),
                              .spectators = people_->GetSpectatorsData(),
                              .roomId = relay_->matchmaker->GetCleanedMatchID()},
                    .myId = relay_->MySeat()};
    for (auto& player : seating.setup.players)
        if (player.userId == kGodSeat) seating.setup.godUuid = player.uuid;
    if (people_->IsOwnRoom()) {
        seating.setup.scenario = ChosenScenario();
        seating.setup.speakingTimes = ChosenSpeakingTimes();
    }
    if (seating.myId > kGodSeat)
        seating.status = AgentStatus::Spectator;
    else if (seating.myId == transport->hostId)
        seating.status = AgentStatus::Host;
    else if (seating.myId == kGodSeat)
        seating.status = AgentStatus::God;
    seating.transferer = std::move(transport);
    return seating;
}

void RelayMatchSession::OnSeated(OnlineGamePlayStrategy& strategy, Done start) {
    strategy_ = &strategy;
    start_ = std::move(start);
    transport_->historyReceived.Add(&strategy, &OnlineGamePlayStrategy::RestoreFromHistory);
    // A host that drops between the last command and its report leaves the report to the next, or to its own return.
    transport_->hostChanged.Add(this, &RelayMatchSession::ReportAsNextHost);
    transport_->historyReceived.Add(this, [this](auto&) { ReportAsNextHost(); });
    if (people_->IsUserRejoining())
        CatchUp(strategy).Forget();
    else
        BeginTransport();
    // What was shown before went with the last scene.
    if (std::exchange(isSeatTaken_, false))
        HandleSeatTaken();
    else if (isGone_)
        HandleMatchGone();
    else if (reconnecting_ && !reconnecting_->Done())
        ShowReconnecting();
}

Task<> RelayMatchSession::CatchUp(OnlineGamePlayStrategy& strategy) {
    if (const auto history = co_await relay_->GetCommandHistoryFromServer())
        strategy.DecodeCommandAndAddToHistory(*history);
    else
        foundation::LogWarning("Command History Received From Server Is Null");
    BeginTransport();
}

void RelayMatchSession::BeginTransport() {
    seated_ = true;
    if (transport_) transport_->Begin(start_);
}

bool RelayMatchSession::IsOver() const { return strategy_ && strategy_->gameModel.State() == GameStates::Finish; }

void RelayMatchSession::ShowReconnecting() { loading_.emplace(Texts::Get("relay.reconnecting")); }

Task<> RelayMatchSession::Reconnect() {
    if (!IsOver()) ShowReconnecting();
    auto resuming = Resume();
    co_await engine::WhenAny(resuming, engine::RealSeconds(kLongestReconnectSeconds));
    loading_.reset();
    if (IsOver()) co_await resuming.Finished();  // only the chat needs the relay now, for as long as the player stays
    if (!resuming.Done()) {
        resuming.Stop();
        relay_->KillTheSession();
        LeaveVoiceRoom();
        ShowWayHome("relay.lost", [] { GoHomeFromMatch(/*mustWipeMatchId=*/false); });
    } else if (co_await resuming) {
        relay_->connectionRestored.Raise();
    } else {
        HandleMatchGone();
    }
}

/// False when the relay has no place for this player any more.
Task<bool> RelayMatchSession::Resume() {
    using Joining = NakamaMatchmaker::Joining;
    for (;;) {
        co_await relay_->HandleNakamaActivityPrequesites(/*isFriendlyMatch=*/false);
        const bool hadTable = seated_;
        const auto joined = co_await relay_->matchmaker->JoinMatchOfID(relay_->matchmaker->GetMatchID(),
                                                                       hadTable ? Joining::Resume : Joining::Afresh);
        // The connection may be lost again in the frame in which the answer comes, as on a phone that wakes up.
        const bool isBack = joined && relay_->connectionStatus == NakamaConnectionStatus::Connected;
        if (isBack && seated_ && !hadTable) relay_->SendMessage_AsMatchState(relay::kSeated, "");
        if (isBack || joined.mustWipeMatchId) co_return isBack;
        if (isSeatTaken_) co_return true;  // there is a place, but not for this device
        co_await engine::RealSeconds(kSessionRetrySeconds);
    }
}

void RelayMatchSession::HandleMatchGone() {
    LeaveVoiceRoom();
    isGone_ = true;
    if (!IsOver() && !leaving_) ShowWayHome("relay.gone", {this, &RelayMatchSession::Leave});
}

/// Another device of the player has it. To connect again would take it back, and the two would do so in turns.
void RelayMatchSession::HandleSeatTaken() {
    LeaveVoiceRoom();
    if (std::exchange(isSeatTaken_, true) || leaving_ || IsOver()) return;
    ShowWayHome("relay.elsewhere", [] { GoHomeFromMatch(/*mustWipeMatchId=*/true); });
}

void RelayMatchSession::ReportAsNextHost() {
    if (IsOver() && strategy_->AmIHost()) ReportResult(strategy_->gameModel.matchStatsData);
}

/// The report goes on when the match has been left.
void RelayMatchSession::ReportResult(const MatchStatsData& stats) {
    if (report_ && !report_->Done()) return;
    report_ = PostResult(relay_->matchmaker->GetCleanedMatchID(), stats);
    report_->StopWith(foundation::AccountLifetime());
}

void RelayMatchSession::Leave() {
    if (std::exchange(leaving_, true)) return;
    if (reconnecting_) reconnecting_->Stop();
    loading_.reset();
    relay_->LeaveMatchAsync(relay_->matchmaker->GetMatchID()).Forget();
    GoHomeFromMatch(/*mustWipeMatchId=*/true);
}

}  // namespace hosted
