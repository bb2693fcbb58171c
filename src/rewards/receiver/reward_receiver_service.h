#pragma once
#include <deque>

#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

/// Shows players what they were given.
namespace rewards {

struct CurrencyRewardItem {
    std::string identifier;  // "coin", "gem"
    int amount = 0;
};
/// Where a reward flies to: "coin" and "gem" are the counters of the home screen.
struct RewardDestinationId {
    std::string value;
};
struct GrantedRewardPresentationItem {
    CurrencyRewardItem reward;
    RewardDestinationId destination;
};
struct GrantedRewardsPresentation {
    std::vector<GrantedRewardPresentationItem> items;
};

enum class RewardPresentationPhase { Queued, Intro, AwaitInteraction, Transfer, Outro, Completed, Cancelled, Faulted };

/// One showing, for whoever asked for it.
class RewardPresentationSession {
public:
    explicit RewardPresentationSession(GrantedRewardsPresentation presentation)
        : presentation(std::move(presentation)) {}
    const GrantedRewardsPresentation presentation;
    RewardPresentationPhase Phase = RewardPresentationPhase::Queued;

    bool IsCompleted() const { return Phase >= RewardPresentationPhase::Completed; }
    /// The player has taken the rewards.
    bool IsPastTap() const {
        return Phase >= RewardPresentationPhase::Transfer && Phase <= RewardPresentationPhase::Completed;
    }
    /// Throws when it failed, or when the scene ended under it.
    engine::Task<> Completion() const { return completion_.Result(); }

private:
    friend class RewardReceiverService;
    void End(RewardPresentationPhase how, std::exception_ptr error = nullptr);
    engine::Completion<> completion_;
};

/// Shows granted rewards, one showing after another. The queue of popups waits meanwhile.
///
///     auto shown = ServiceLocator::Find<RewardReceiverService>().Show({{{{"coin", 500}, {"coin"}}}});
///     co_await shown->Completion();
class RewardReceiverService final : public engine::Object, public foundation::Service {
public:
    /// Throws when there is no screen for it.
    std::shared_ptr<const RewardPresentationSession> Show(GrantedRewardsPresentation presentation);

private:
    engine::Task<> PlayAll();
    std::deque<std::shared_ptr<RewardPresentationSession>> waiting_;
    bool playing_ = false;
};

}  // namespace rewards
