#include "lobby/join/hosted_rejoin.h"

#include "engine/device/texts.h"
#include "foundation/util/log.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

namespace lobby {

using engine::Task;
using foundation::ServiceLocator;

namespace {

constexpr int kRejoinCountdownSeconds = 5;
constexpr double kLongestRejoinSeconds = 20, kEnterDelaySeconds = 1;

Task<bool> RejoinInTime(MatchJoinFlowHandlerService& flow) {
    auto rejoining = flow.RejoinPreviousMatch();
    co_await engine::WhenAny(rejoining, engine::RealSeconds(kLongestRejoinSeconds));
    rejoining.Stop();
    try {
        co_return co_await rejoining;
    } catch (const std::exception& error) {
        foundation::LogWarning(std::string("[MatchJoinFlowHandler]: the rejoin failed: ") + error.what());
        co_return false;
    }
}

}  // namespace

Task<bool> EnterRunningHostedMatch(MatchJoinFlowHandlerService& flow) {
    auto& overlay = ServiceLocator::Find<ui::LoadingOverlay>();
    overlay.StartShowingLoadingOverlay(engine::Texts::Get("relay.entering"), kRejoinCountdownSeconds);
    flow.PrepareTheGameplayToRejoin();
    co_await engine::RealSeconds(kRejoinCountdownSeconds);
    auto rejoining = RejoinInTime(flow);
    const bool rejoined = co_await rejoining;
    if (rejoined) co_await engine::RealSeconds(kEnterDelaySeconds);
    overlay.StopShowingLoadingOverlay();
    if (rejoined)
        flow.ChangeToGameplayScene();
    else
        ServiceLocator::Find<foundation::AbstractMetaGameplayPort>().TerminateGameplaySession(
            /*mustWipeMatchId=*/false);
    co_return rejoined;
}

Task<bool> RejoinHostedMatchIfAny(MatchJoinFlowHandlerService& flow) {
    auto check = flow.CheckIfCanUserCanRejoinAMatch();
    if (!co_await check) co_return false;
    auto entering = EnterRunningHostedMatch(flow);
    const bool entered = co_await entering;
    if (!entered) ui::Toast(engine::Texts::Get("relay.not_rejoined"));
    co_return entered;
}

}  // namespace lobby
