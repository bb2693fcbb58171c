/*
 * Plays one session from the intro to the outro and reports each step to the notifier. RunAsync
 * wraps the phases: whatever stops them, it unbinds the input, tells the notifier, lets the view
 * clean up and only then completes the session. RunPhasesAsync holds the order of the phases, and
 * TransferAsync that of one item. A cancelled session ends its playback, which stops the steps
 * that hold it.
 */
#include "rewards/receiver/reward_presentation_presenter.h"

using engine::Task;
using Phase = rewards::RewardPresentationPhase;

namespace rewards {

Task<> RewardPresentationPresenter::RunAsync(std::shared_ptr<RewardPresentationSession> session) {
    // The outcome is stored and handled below, because a catch block can't contain co_await.
    std::exception_ptr failure;
    bool cancelled = false;
    engine::Lifetime run{this};
    try {
        ports_.inputBinder->Bind(session);
        session->Playback().FastForwardRequested.Add(&run, [this] { ports_.notifier->FastForwardStarted(); });
        co_await RunPhasesAsync(session, session->Playback());
    } catch (const engine::Cancelled&) {
        cancelled = true;
    } catch (...) {
        failure = std::current_exception();
    }

    // Ends the subscription made above, so that no FastForwardStarted can follow
    // PresentationEnded.
    run.End();
    engine::Guarded("unbinding the rewards' input", [&] { ports_.inputBinder->Unbind(); });
    ports_.notifier->PresentationEnded();
    try {
        co_await ports_.view->CleanupAsync();
    } catch (...) {
        // The first failure wins, and an error in the cleanup of a cancelled run doesn't turn it
        // into a fault.
        if (!failure && !cancelled) failure = std::current_exception();
    }

    if (failure) {
        session->Fault(failure);
    } else if (cancelled) {
        session->CompleteCancelled();
    } else {
        ports_.notifier->OutroCompleted();
        session->CompleteSuccessfully();
    }
}

Task<> RewardPresentationPresenter::RunPhasesAsync(std::shared_ptr<RewardPresentationSession> session,
                                                   AnimationPlayback& playback) {
    ports_.notifier->PresentationStarted(session->Entries());
    session->EnterPhase(Phase::Intro);
    co_await ports_.view->ShowIntroAsync(session->Entries(), playback);
    ports_.notifier->IntroCompleted();

    // Must come before the wait: a tap opens the gate in this phase only.
    session->EnterPhase(Phase::AwaitInteraction);
    co_await session->Gate().WaitAsync();

    session->EnterPhase(Phase::Transfer);
    std::vector<Task<>> settles;
    for (auto& entry : session->Entries()) {
        co_await TransferAsync(entry, playback);
        // The task is collected and not awaited here, so the next item can start while this one
        // settles.
        settles.push_back(ports_.view->SettleAsync(entry.InstanceId, playback));
    }
    co_await engine::WhenAll(std::move(settles));
    ports_.notifier->TransferCompleted();
    session->EnterPhase(Phase::Outro);
}

// The entry is taken by value, so the copy lives as long as the coroutine and `id` can refer to
// it.
Task<> RewardPresentationPresenter::TransferAsync(RewardPresentationEntry entry, AnimationPlayback& playback) {
    const RewardInstanceId& id = entry.InstanceId;
    auto& notifier = *ports_.notifier;
    auto& view = *ports_.view;

    notifier.RewardCentering(id);
    co_await view.MoveToCenterAsync(id, playback);
    notifier.RewardCentered(id);
    co_await view.EmphasizeAsync(id, playback);
    notifier.RewardEmphasized(id);
    notifier.RewardDeparting(id);

    // Asked when the item leaves and not at the start, since the destination may have gone from
    // the screen by then.
    if (entry.Destination && ports_.destinationResolver->TryResolve(*entry.Destination)) {
        co_await view.FlyToDestinationAsync(id, *entry.Destination, playback);
        notifier.RewardArrived(id, *entry.Destination);
    } else {
        co_await view.HideAsync(id, playback);
        notifier.RewardHidden(id);
    }
}

}  // namespace rewards
