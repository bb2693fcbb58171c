/*
 * Handles what is particular to a spectator: which requests are blocked, how long the first
 * snapshot may take, and how a failed entry ends. Joining and leaving both go through
 * `SendAsSpectator`, which turns a missing connection into `ShowAndExit`. `JoinMatchInitializer`
 * starts the wait, polls it each frame and takes the same exit on a timeout. `ShowAndExit` resets
 * the wait and shows a dialog if it can, and `ExitToMeta` cleans the match's data and goes home.
 */
#include "match/core/entry/spectator_session.h"

#include <set>

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "match/core/entry/leaving.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/core/views/message_dialog_view.h"
#include "match/transport/link/game_server.h"
#include "matchside/tv/reduv_od_model.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"

using namespace foundation;

namespace match {
namespace {

/// The server's text, or else the built-in one.
std::string JoinErrorText(const std::string& part) {
    // For "title" the server's key is "spectator_join_error_title" and the built-in one
    // "match.spectator_failed.title".
    return matchside::ReduvOdVipRemoteConfigCache::GetText(SpectatorErrorExit::kKeyPrefix + part)
        .value_or(engine::Texts::Get("match.spectator_failed." + part));
}

void SendAsSpectator(const Message& message) {
    try {
        ServiceLocator::Find<GameServer>().Send(message);
    } catch (const GameServerNotConnected& error) {
        LogWarning("game server socket is not connected, cannot send spectator message; navigating to meta ({})",
                   error.what());
        SpectatorErrorExit::ShowAndExit(SpectatorErrorExit::kNetwork);
    }
}

}  // namespace

bool SpectatorReadOnlyGuard::IsSpectatorSession() {
    // The order matters: `Data` is read only when the locator and the data manager exist. Asked
    // earlier than that, the answer is false.
    return ServiceLocator::IsInited() && ServiceLocator::TryFind<DataManager>() &&
           Data<IsServerAuthoritativeSpectator>();
}

bool SpectatorReadOnlyGuard::ShouldBlock(const Message& request) {
    // Whatever isn't listed passes, as the spectator's own join and leave do. A new gameplay
    // request has to be added here by name.
    static const std::set<std::string, std::less<>> blocked{"NormalEliminationVoteDemandRequest",
                                                            "DefenseVoteDemandRequest",
                                                            "SkippingSpeakRequestModel",
                                                            "ChallengeDemandRequest",
                                                            "ChallengeAcceptRequest",
                                                            "PlayerLikeRequest",
                                                            "PlayerDisLikeRequest",
                                                            "PlayerStickerRequest",
                                                            "PlayerEmoteRequest"};
    // An empty message is sorted out before its type is read, and isn't blocked.
    return request && blocked.contains(request.kind.type->shortName) && IsSpectatorSession();
}

void SpectatorJoinSnapshotState::MarkJoinRequestSent(int timeoutSeconds) {
    constexpr int kDefaultTimeoutSeconds = 7;
    Get().IsWaitingForSnapshot = true;
    // Stored as a moment in real time. At second 100, a timeout of 12 gives 112, and a timeout of
    // 0 gives 107.
    Get().until_ = engine::Loop::Get().real.now + (timeoutSeconds < 1 ? kDefaultTimeoutSeconds : timeoutSeconds);
}

bool SpectatorJoinSnapshotState::HasTimedOut() {
    // Reaching the moment exactly counts as timed out. Without a wait the answer is false, so an
    // old `until_` does no harm.
    return Get().IsWaitingForSnapshot && engine::Loop::Get().real.now >= Get().until_;
}

void SpectatorErrorExit::ShowAndExit(const std::string& bodyKey) {
    // Tests and sets the flag in one step. It stays set until `Reset`, so a timeout after a failed
    // send shows no second dialog.
    if (std::exchange(Get().isExiting_, true)) return;
    SpectatorJoinSnapshotState::Reset();
    matchside::ReduvOdListSnapshot::Get().Clear();  // it lists a match that can't be watched
    LogWarning("[Spectator] join failed ({}); showing message and returning to meta.", bodyKey);
    if (auto* loading = MatchObjects::TryFind<LoadingOverlayView>()) loading->HideLoading();
    // The dialog needs the match's screen. Without it there would be no button to lead home, so
    // the exit follows at once.
    if (!MatchObjects::TryFind<MatchScreen>()) {
        LogWarning("[Spectator] failure dialog could not open; exiting anyway. (no match scene)");
        return ExitToMeta();
    }
    // Three texts are tried for the timeout: the server's for that key, the server's default, and
    // the built-in default.
    const auto body = matchside::ReduvOdVipRemoteConfigCache::GetText(bodyKey);
    MessageDialogBuilder{.Title = JoinErrorText("title"),
                         .Message = body.value_or(JoinErrorText("default")),
                         .Kind = ui::DialogKind::Error,
                         .Buttons = {{JoinErrorText("button"), ButtonAssetIdentifier::Green, [] { ExitToMeta(); }}}}
        .Show();
}

void SpectatorErrorExit::ExitToMeta() {
    // Set by hand, because `NavigateToMeta` doesn't set it and the cleaning below removes the mark
    // of a spectator's session.
    FlagsHolder::Get().MustOpenReduvOdOnMeta = true;
    MatchDataCleaner::CleanMatch();
    MetaNavigator::NavigateToMeta();
}

void SpectatorConnectionSender::SendJoin(const Guid& matchId, const Guid& spectatorClient) {
    SendAsSpectator(JoinSpectatorToRoomRequest{.matchId = matchId, .spectatorClient = spectatorClient});
}

void SpectatorConnectionSender::SendLeave(const Guid& matchId, const Guid& spectatorClient) {
    // A leave that can't be sent takes the same error exit as a failed join.
    SendAsSpectator(LeaveSpectatorFromRoomRequest{.matchId = matchId, .spectatorClient = spectatorClient});
}

}  // namespace match
