#include "match/core/entry/spectator_session.h"

#include <set>

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/leaving.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/core/views/message_dialog_view.h"

using namespace foundation;

namespace match {

bool SpectatorReadOnlyGuard::IsSpectatorSession() {
    return ServiceLocator::IsInited() && ServiceLocator::TryFind<DataManager>() &&
           Data<IsServerAuthoritativeSpectator>();
}

bool SpectatorReadOnlyGuard::ShouldBlock(const Message& request) {
    static const std::set<std::string, std::less<>> blocked{"NormalEliminationVoteDemandRequest",
                                                            "DefenseVoteDemandRequest",
                                                            "SkippingSpeakRequestModel",
                                                            "ChallengeDemandRequest",
                                                            "ChallengeAcceptRequest",
                                                            "PlayerLikeRequest",
                                                            "PlayerDisLikeRequest",
                                                            "PlayerStickerRequest",
                                                            "PlayerEmoteRequest"};
    return request && blocked.contains(request.kind.type->short_name) && IsSpectatorSession();
}

void SpectatorJoinSnapshotState::MarkJoinRequestSent(int timeoutSeconds) {
    constexpr int kDefaultTimeoutSeconds = 7;
    Get().IsWaitingForSnapshot = true;
    Get().until_ = engine::Loop::Get().real.now + (timeoutSeconds < 1 ? kDefaultTimeoutSeconds : timeoutSeconds);
}

bool SpectatorJoinSnapshotState::HasTimedOut() {
    return Get().IsWaitingForSnapshot && engine::Loop::Get().real.now >= Get().until_;
}

void SpectatorErrorExit::ShowAndExit() {
    SpectatorJoinSnapshotState::Reset();
    if (auto* loading = MatchObjects::TryFind<LoadingOverlayView>()) loading->HideLoading();
    auto text = [](const char* part) { return engine::Texts::Get(std::string("match.spectator_failed.") + part); };
    MessageDialogBuilder{.Title = text("title"),
                         .Message = text("message"),
                         .Buttons = {{text("confirm"), ButtonAssetIdentifier::Green,
                                      [] {
                                          MatchDataCleaner::CleanMatch();
                                          MetaNavigator::NavigateToMeta();
                                      }}}}
        .Show();
}

}  // namespace match
