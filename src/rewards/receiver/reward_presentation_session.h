#pragma once
#include "engine/kernel/task.h"
#include "rewards/receiver/reward_item.h"

namespace rewards {

/// In this order: callers compare them.
enum class RewardPresentationPhase { Queued, Intro, AwaitInteraction, Transfer, Outro, Completed, Cancelled, Faulted };

/// Holds a presentation until the player taps.
class InteractionGate {
public:
    void Release() { release_.Set(); }
    bool IsReleased() const { return release_.Result().Done(); }
    engine::Task<> WaitAsync() const { return release_.Result(); }

private:
    engine::Completion<> release_;
};

/// The pace of a session's animations. It is also the session's cancellation token: it ends when the session is
/// cancelled or over, and with it every step that took it by reference.
class AnimationPlayback final : public engine::Object {
public:
    bool IsFastForwarded() const { return isFastForwarded_; }
    /// Only the first request counts.
    void RequestFastForward();
    engine::Event<> FastForwardRequested;

private:
    bool isFastForwarded_ = false;
};

/// One presentation, from its place in the queue to its end.
class RewardPresentationSession {
public:
    explicit RewardPresentationSession(RewardPresentationEntries entries);

    RewardPresentationPhase Phase() const { return phase_; }
    bool IsCompleted() const { return phase_ >= RewardPresentationPhase::Completed; }
    bool IsFastForwarded() const { return isFastForwarded_; }
    /// The player has taken the rewards.
    bool IsPastTap() const {
        return phase_ >= RewardPresentationPhase::Transfer && phase_ <= RewardPresentationPhase::Completed;
    }
    /// Throws the failure, or engine::Cancelled.
    engine::Task<> Completion() const { return completion_.Result(); }

    /// The player's tap: it starts the transfer, and then hurries it. In other phases it does nothing.
    void Interact();
    void Cancel();

    // For whoever plays the session. Once it is completed these change nothing.
    const RewardPresentationEntries& Entries() const { return entries_; }
    const InteractionGate& Gate() const { return gate_; }
    /// Throws engine::Cancelled once the session was cancelled.
    AnimationPlayback& Playback() const;
    void EnterPhase(RewardPresentationPhase phase);
    void CompleteSuccessfully();
    void CompleteCancelled();
    void Fault(std::exception_ptr failure);

private:
    bool Complete(RewardPresentationPhase phase);

    RewardPresentationEntries entries_;
    RewardPresentationPhase phase_ = RewardPresentationPhase::Queued;
    InteractionGate gate_;
    engine::Own<AnimationPlayback> playback_ = engine::Make<AnimationPlayback>();
    engine::Completion<> completion_;
    bool isFastForwarded_ = false;
};

/// Plays one session to its end.
struct RewardPresentationRunner : engine::Object {
    virtual engine::Task<> RunAsync(std::shared_ptr<RewardPresentationSession> session) = 0;
};

}  // namespace rewards
