/*
 * Show turns a presentation into a session, queues it and returns it at once, so the caller can
 * wait on a session whose turn hasn't come yet. The queue's loop takes sessions from the front
 * until none is left, and running_ both names the current one and tells Enqueue that no second
 * loop is needed. The popup-blocking runner wraps another runner and passes its outcome on.
 */
#include "rewards/receiver/reward_receiver_service.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "ui/loading/curtain.h"

using engine::Task;

namespace rewards {

void RewardPresentationQueue::Enqueue(std::shared_ptr<RewardPresentationSession> session) {
    pending_.push_back(std::move(session));
    if (!IsProcessing()) Process().Forget();
}

void RewardPresentationQueue::CancelAll() {
    // The cancelled sessions stay in the deque; the loop in Process still takes each one out.
    for (auto& session : pending_)
        session->Cancel();
    if (running_) running_->Cancel();
}

Task<> RewardPresentationQueue::Process() {
    while (!pending_.empty()) {
        running_ = pending_.front();
        pending_.pop_front();
        co_await ui::Curtain::Opened();
        // The session may have ended during the wait for the curtain; then it is never given to
        // the runner.
        if (running_->IsCompleted()) continue;
        // Both handlers put the outcome into the session and let the exception go no further, so
        // the loop reaches the next one.
        try {
            co_await runner_->RunAsync(running_);
        } catch (const engine::Cancelled&) {
            running_->CompleteCancelled();
        } catch (...) {
            running_->Fault(std::current_exception());
        }
    }
    running_ = nullptr;
}

Task<> PopupQueueBlockingRewardPresentationRunner::RunAsync(std::shared_ptr<RewardPresentationSession> session) {
    SetQueueBlocked(true);
    auto run = inner_->RunAsync(std::move(session));
    // Waits for the end first and takes the result only after unblocking, so an exception that
    // surfaces at the last co_await can't leave the popups blocked.
    co_await run.Finished();
    SetQueueBlocked(false);
    co_await run;
}

void PopupQueueBlockingRewardPresentationRunner::SetQueueBlocked(bool blocked) {
    if (auto* popups = foundation::PrimitiveGameManager::PopupAndStateManagerInstance())
        popups->SetQueueBlocked(this, blocked);
}

RewardReceiverService::RewardReceiverService(engine::Own<RewardPresentationRunner> runner)
    : queue_(engine::Make<RewardPresentationQueue>(std::move(runner))) {
    foundation::WhenAccountEnds({queue_.get(), &RewardPresentationQueue::CancelAll});
}

std::shared_ptr<RewardPresentationSession> RewardReceiverService::Show(const GrantedRewardsPresentation& presentation) {
    auto session = std::make_shared<RewardPresentationSession>(RewardPresentationEntries::Create(presentation));
    queue_->Enqueue(session);
    return session;
}

}  // namespace rewards
