/*
 * Runs the spectator's side of a match, from the wait for a snapshot to leaving or the end. A
 * snapshot is replayed through PresenterRegistry as a rejoin start, so the presenters that build a
 * player's table build this one too, and a neutral role follows once the players are there.
 * SpectatorReadOnlyGuard tells whether the session is a spectator's before a snapshot is accepted;
 * afterwards the model's IsSpectator flag carries that fact to the timeout and the finish.
 * Refusals and timeouts go out through SpectatorErrorExit.
 */
#include "match/live/spectator/spectator_presenters.h"

#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "match/core/entry/spectator_session.h"
#include "match/live/spectator/spectator_remote_config_cache.h"
#include "match/transport/registry/presenter_registry.h"
#include "matchside/tv/reduv_od_model.h"

using namespace foundation;
using engine::Task;

namespace match {
namespace {

/// The spectator watches from the place of the first seated player.
template <class Start> void ReplayStart(const SpectatorStartGameResponse& snapshot) {
    const auto& ids = snapshot.allPlayerLogicalIds;
    // The game master has no player's place to watch from. With ids 4, 7, 9 and game master 4, the
    // spectator gets 7; if the game master is the sole id, it gets kNobody.
    const auto first = std::ranges::find_if(ids, [&](int id) { return id != snapshot.gameMasterLogicalId; });
    Start start;
    start.MatchId = snapshot.MatchId;
    start.playerLogicalId = first == ids.end() ? GameModel::kNobody : *first;
    start.allPlayerLogicalIds = ids;
    start.profiles = snapshot.profiles;
    start.playersVoiceChats = snapshot.playersVoiceChats;
    // One of the two start messages has no such field, and this check lets the same template serve
    // both.
    if constexpr (requires { start.gameMasterLogicalId; }) start.gameMasterLogicalId = snapshot.gameMasterLogicalId;
    PresenterRegistry::InvokePresenters(RejoinResponseModel<Start>{std::move(start)});
}

}  // namespace

const engine::TypeOf<SpectatorLeaveButtonView> SpectatorLeaveButtonView::type{
    "Vorn.SpectatorLeaveButtonView",
    {engine::Base<VornView>(), engine::Field("leaveButton", &SpectatorLeaveButtonView::leaveButton)}};

SpectatorStartGamePresenter::SpectatorStartGamePresenter() {
    if (SpectatorReadOnlyGuard::IsSpectatorSession()) WatchJoinTimeout().Forget();
}

// Started by the constructor, so the time runs from the presenter's creation. IsSpectator doubles
// as the sign that a usable snapshot arrived in time.
Task<> SpectatorStartGamePresenter::WatchJoinTimeout() {
    const int timeout = SpectatorRemoteConfigCache::GetJoinTimeoutSeconds();
    co_await engine::RealSeconds(timeout);
    if (model_->IsSpectator) co_return;
    LogWarning("[Spectator] No SpectatorStartGameResponse within {}s; returning to meta (match not joinable).",
               timeout);
    SpectatorErrorExit::ShowAndExit(SpectatorErrorExit::kTimeout);
}

void SpectatorStartGamePresenter::Present(const SpectatorStartGameResponse& snapshot) {
    constexpr double kRoomWithoutRole = 230;                    // a spectator has no strip with a role
    if (!SpectatorReadOnlyGuard::IsSpectatorSession()) return;  // a player keeps their seat
    // Returns before IsSpectator is set, so a snapshot without players doesn't call off the join
    // timeout.
    if (snapshot.allPlayerLogicalIds.empty())
        return LogWarning("[Spectator] SpectatorStartGameResponse had no players; nothing to render.");
    SpectatorJoinSnapshotState::MarkSnapshotReceived();
    // Set before the replay, so presenters invoked by it already find a spectator in the model.
    model_->IsSpectator = true;
    model_->SpectatorId = snapshot.spectatorId;
    screen_->LengthenTable(kRoomWithoutRole);
    if (snapshot.gameMasterLogicalId == GameModel::kNobody)
        ReplayStart<StartGameSuccessResponseModel>(snapshot);
    else
        ReplayStart<GameMasterModeStartGameSuccessResponseModel>(snapshot);
    ShowNeutralRole(snapshot.MatchId).Forget();
}

/// Ends the dealing for this client, once the seats stand.
Task<> SpectatorStartGamePresenter::ShowNeutralRole(Guid matchId) {
    constexpr int kMaxWaits = 100;
    constexpr double kWaitSeconds = 0.1;
    for (int waits = 0; model_->Players.empty(); ++waits) {
        if (waits == kMaxWaits)
            co_return LogWarning("[Spectator] board never finished building; skipping citizen role state.");
        co_await engine::RealSeconds(kWaitSeconds);
    }
    RoleDistributionResponse dealt{.Role = RoleType::CitizenRoleType};
    dealt.MatchId = matchId;
    PresenterRegistry::InvokePresenters(RejoinResponseModel<RoleDistributionResponse>{dealt});
}

void SpectatorPresenceResponsePresenter::Present(const SpectatorPresenceResponse& presence) {
    // The model keeps both counts: those watching now and the total.
    model_->PresentSpectatorCount = presence.presentSpectatorCount;
    model_->TotalSpectatorCount = presence.totalSpectatorCount;
    LogInfo("[Spectator] watching now={} total={}", presence.presentSpectatorCount, presence.totalSpectatorCount);
}

void SpectatorLeavePresenter::Present(const SpectatorStartGameResponse&) {
    if (!SpectatorReadOnlyGuard::IsSpectatorSession()) return;
    auto& view = screen_->GetOrCreate<SpectatorLeaveButtonView>();
    view.leaveButton->SetClick(this, [this] { Leave(); });
    view.GetNode().SetActive(true);
}

// The leave message goes out before the exit to the home page, and it needs both stored ids to
// parse.
void SpectatorLeavePresenter::Leave() {
    const auto matchId = Guid::Parse(Data<RiziMatchId>());
    const auto client = Guid::Parse(Data<ClientGuid>());
    if (!matchId || !client) return LogWarning("[Spectator] cannot send leave: matchId '{}'", Data<RiziMatchId>());
    SpectatorConnectionSender::SendLeave(*matchId, *client);
    SpectatorErrorExit::ExitToMeta();
}

void SpectatorFinishGamePresenter::OnFinish() {
    // Players get the same finish messages; the list is meant for spectators.
    if (!model_->IsSpectator) return;
    FlagsHolder::Get().MustOpenReduvOdOnMeta = true;
    matchside::ReduvOdListSnapshot::Get().Clear();  // it lists this match
}

void SpectatorJoinFailurePresenter::Present(const CannotJoinAsSpectatorResponse& refusal) {
    if (!SpectatorReadOnlyGuard::IsSpectatorSession()) return;
    // A refusal settles the join just as a snapshot does, so the state is marked here too.
    SpectatorJoinSnapshotState::MarkSnapshotReceived();
    const auto known = engine::EnumAll<CannotJoinAsSpectatorReason>();
    // A newer server may send a reason that this client's enum lacks. It then has no name, and its
    // number is used for the key: a reason of 42 gives the prefix followed by "42".
    const bool named = std::ranges::find(known, refusal.reason) != known.end();
    const std::string reason = named ? engine::EnumName(refusal.reason) : std::to_string(int(refusal.reason));
    SpectatorErrorExit::ShowAndExit(SpectatorErrorExit::kKeyPrefix + reason);
}

}  // namespace match
