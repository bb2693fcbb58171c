#pragma once
#include "foundation/services/state_service.h"
#include "hosted/wire/records.h"

namespace hosted {

/// The timers of a match that a player's device hosts, in seconds.
struct TimersConfig final : foundation::StateService<TimersConfig> {
    float timeScale = 1;  // multiplies the length of every phase

    float DefaultStartTimer() const { return Speech(); }
    float Speech() const { return Turn({}, /*isChallenge=*/false, /*isDefence=*/false); }
    float Turn(const SpeakingTimes& times, bool isChallenge, bool isDefence) const {
        return float(isChallenge ? times.challenge : isDefence ? times.defence : times.turn) * timeScale;
    }
    float InitialVote() const { return 5 * timeScale; }  // on one candidate
    float FinalVote() const { return 10 * timeScale; }
    float Mayor() const { return 10 * timeScale; }
    float LastMove() const { return 15 * timeScale; }
    float LastMoveTarget() const { return 30 * timeScale; }
    float Night() const { return 30 * timeScale; }
    float JointSpeech() const { return 30 * timeScale; }
    float Handshake() const { return 10 * timeScale; }

    /// The host's timer runs this much longer than a phase, so that answers sent at its end still count.
    static constexpr float kHostGrace = 2;
};

}  // namespace hosted
