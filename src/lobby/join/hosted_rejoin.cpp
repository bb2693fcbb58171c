/*
 * Brings the player back into a running match behind a loading overlay. The steps come from a
 * MatchJoinFlowHandlerService or from another caller, and run in the order prepare, rejoin, enter.
 * A failed rejoin ends the session and returns false.
 */
#include "lobby/join/hosted_rejoin.h"

#include "engine/device/texts.h"
#include "foundation/util/log.h"
#include "ui/loading/loading_overlay.h"

namespace lobby {

using engine::Task;
using foundation::ServiceLocator;

namespace {

constexpr int kRejoinCountdownSeconds = 5;
constexpr double kLongestRejoinSeconds = 20, kEnterDelaySeconds = 1;

Task<bool> RejoinInTime(Task<bool> rejoining) {
    co_await engine::WhenAny(rejoining, engine::RealSeconds(kLongestRejoinSeconds));
    // WhenAny only waits, so the task is stopped here and awaited once more for its result. An
    // exception from it becomes a warning and false.
    rejoining.Stop();
    try {
        co_return co_await rejoining;
    } catch (const std::exception& error) {
        foundation::LogWarning("[MatchJoinFlowHandler]: the rejoin failed: {}", error.what());
        co_return false;
    }
}

}  // namespace

// The steps point to `flow`, so it must live until the returned task is done.
Task<bool> EnterRunningHostedMatch(MatchJoinFlowHandlerService& flow) {
    using Flow = MatchJoinFlowHandlerService;
    return EnterRunningHostedMatch({.prepare = {&flow, &Flow::PrepareTheGameplayToRejoin},
                                    .rejoin = {&flow, &Flow::RejoinPreviousMatch},
                                    .enter = {&flow, &Flow::ChangeToGameplayScene}});
}

Task<bool> EnterRunningHostedMatch(RejoinSteps steps) {
    auto& overlay = ServiceLocator::Find<ui::LoadingOverlay>();
    overlay.StartShowingLoadingOverlay(engine::Texts::Get("relay.entering"), kRejoinCountdownSeconds);
    steps.prepare();
    // The countdown runs in full before the rejoin is requested. A success can thus take up to
    // about 5 + 20 + 1 = 26 seconds.
    co_await engine::RealSeconds(kRejoinCountdownSeconds);
    const bool rejoined = co_await RejoinInTime(steps.rejoin());
    if (rejoined) co_await engine::RealSeconds(kEnterDelaySeconds);
    // Comes before the branch, so the overlay is told to stop after a failure as well.
    overlay.StopShowingLoadingOverlay();
    if (rejoined)
        steps.enter();
    else
        ServiceLocator::Find<foundation::AbstractMetaGameplayPort>().TerminateGameplaySession(
            /*mustWipeMatchId=*/false);
    co_return rejoined;
}

}  // namespace lobby
