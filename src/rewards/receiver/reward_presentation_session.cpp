/*
 * Keeps the state of one session: its phase, the gate that a tap opens, and the playback whose end
 * stops the running steps. Taps and cancellation act on it from outside, while the runner sets the
 * phases. The three ways to finish meet in Complete, which lets the first through and ignores
 * later ones.
 */
#include "rewards/receiver/reward_presentation_session.h"

namespace rewards {

using enum RewardPresentationPhase;

void AnimationPlayback::RequestFastForward() {
    if (!std::exchange(isFastForwarded_, true)) FastForwardRequested.Raise();
}

RewardPresentationSession::RewardPresentationSession(RewardPresentationEntries entries) : entries_(std::move(entries)) {
    if (entries_.empty()) throw std::invalid_argument("A presentation session must carry at least one entry.");
}

void RewardPresentationSession::Interact() {
    if (!playback_) return;
    if (phase_ == AwaitInteraction) gate_.Release();
    if (phase_ != Transfer) return;
    // Kept here as well, because the playback is gone once the session is over.
    isFastForwarded_ = true;
    playback_->RequestFastForward();
}

void RewardPresentationSession::Cancel() {
    playback_.reset();
    // A queued session has no run yet that could report the end, so it completes itself.
    if (phase_ == Queued) CompleteCancelled();
}

AnimationPlayback& RewardPresentationSession::Playback() const {
    if (!playback_) throw engine::Cancelled();
    return *playback_;
}

void RewardPresentationSession::EnterPhase(RewardPresentationPhase phase) {
    if (!IsCompleted()) phase_ = phase;
}

void RewardPresentationSession::CompleteSuccessfully() {
    if (Complete(Completed)) completion_.Set();
}

void RewardPresentationSession::CompleteCancelled() {
    if (Complete(Cancelled)) completion_.Fail(std::make_exception_ptr(engine::Cancelled()));
}

void RewardPresentationSession::Fault(std::exception_ptr failure) {
    if (Complete(Faulted)) completion_.Fail(failure);
}

bool RewardPresentationSession::Complete(RewardPresentationPhase phase) {
    if (IsCompleted()) return false;
    phase_ = phase;
    playback_.reset();
    return true;
}

}  // namespace rewards
