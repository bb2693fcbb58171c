#pragma once
#include "rewards/receiver/reward_notifiers.h"
#include "rewards/receiver/reward_presentation_session.h"

namespace rewards {

/// How each step looks and how long it takes.
struct RewardPresentationView : engine::Object {
    virtual engine::Task<> ShowIntroAsync(RewardPresentationEntries entries, AnimationPlayback& playback) = 0;
    virtual engine::Task<> MoveToCenterAsync(RewardInstanceId id, AnimationPlayback& playback) = 0;
    virtual engine::Task<> EmphasizeAsync(RewardInstanceId id, AnimationPlayback& playback) = 0;
    virtual engine::Task<> FlyToDestinationAsync(RewardInstanceId id, RewardDestinationId destination,
                                                 AnimationPlayback& playback) = 0;
    virtual engine::Task<> HideAsync(RewardInstanceId id, AnimationPlayback& playback) = 0;
    /// What follows an item's arrival. The next item doesn't wait for it.
    virtual engine::Task<> SettleAsync(RewardInstanceId id, AnimationPlayback& playback) = 0;
    /// Plays the outro and releases everything, also after a cancellation.
    virtual engine::Task<> CleanupAsync() = 0;
};

struct RewardDestinationResolver {
    virtual ~RewardDestinationResolver() = default;
    /// Whether the destination is known and on the screen now.
    virtual bool TryResolve(const RewardDestinationId& destination) const = 0;
};

/// Routes the player's taps to a session.
struct SessionInputBinder {
    virtual ~SessionInputBinder() = default;
    virtual void Bind(std::shared_ptr<RewardPresentationSession> session) = 0;
    virtual void Unbind() = 0;
};

/// Owns the order of a session's steps and notifications: the intro, a tap, each item's transfer, the outro.
class RewardPresentationPresenter final : public RewardPresentationRunner {
public:
    struct Ports {
        engine::Own<RewardPresentationView> view;
        std::shared_ptr<RewardPresentationNotifier> notifier;
        std::shared_ptr<RewardDestinationResolver> destinationResolver;
        std::shared_ptr<SessionInputBinder> inputBinder;
    };
    explicit RewardPresentationPresenter(Ports ports) : ports_(std::move(ports)) {}

    /// Ends normally whatever happens: the session carries the outcome.
    engine::Task<> RunAsync(std::shared_ptr<RewardPresentationSession> session) override;

private:
    engine::Task<> RunPhasesAsync(std::shared_ptr<RewardPresentationSession> session, AnimationPlayback& playback);
    engine::Task<> TransferAsync(RewardPresentationEntry entry, AnimationPlayback& playback);

    Ports ports_;
};

}  // namespace rewards
