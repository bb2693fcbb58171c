#pragma once
#include <deque>

#include "foundation/services/service_locator.h"
#include "rewards/receiver/reward_presentation_session.h"

namespace rewards {

/// Plays sessions one at a time, in the order of their arrival. One that fails doesn't stop the next.
class RewardPresentationQueue final : public engine::Object {
public:
    explicit RewardPresentationQueue(engine::Own<RewardPresentationRunner> runner) : runner_(std::move(runner)) {}
    void Enqueue(std::shared_ptr<RewardPresentationSession> session);
    void CancelAll();
    std::size_t PendingCount() const { return pending_.size(); }
    bool IsProcessing() const { return running_ != nullptr; }

private:
    engine::Task<> Process();

    engine::Own<RewardPresentationRunner> runner_;
    std::deque<std::shared_ptr<RewardPresentationSession>> pending_;
    std::shared_ptr<RewardPresentationSession> running_;
};

/// Keeps queued popups closed while a session plays.
class PopupQueueBlockingRewardPresentationRunner final : public RewardPresentationRunner {
public:
    explicit PopupQueueBlockingRewardPresentationRunner(engine::Own<RewardPresentationRunner> inner)
        : inner_(std::move(inner)) {}
    engine::Task<> RunAsync(std::shared_ptr<RewardPresentationSession> session) override;

private:
    void SetQueueBlocked(bool blocked);

    engine::Own<RewardPresentationRunner> inner_;
};

/// Shows granted rewards. Put them into the wallet first: the counters follow it when the rewards arrive.
///
///     GrantedRewardsPresentation prize({{CurrencyRewardItem("coin", 500), RewardDestinationId("coin")}});
///     auto session = ServiceLocator::Find<RewardReceiverService>().Show(prize);
///     co_await session->Completion();
class RewardReceiverService final : public engine::Object, public foundation::Service {
public:
    explicit RewardReceiverService(engine::Own<RewardPresentationRunner> runner);
    std::shared_ptr<RewardPresentationSession> Show(const GrantedRewardsPresentation& presentation);
    const RewardPresentationQueue& Queue() const { return *queue_; }

private:
    engine::Own<RewardPresentationQueue> queue_;
};

}  // namespace rewards
