/*
 * Brings configured timings into usable ranges. Clamped works on a copy, first raising values that
 * are too low and then lowering the intensities that are too high, and leaves the original as it
 * was.
 */
#include "rewards/receiver/view/reward_animation_timings.h"

namespace rewards {
namespace {

// Takes the fields by reference and overwrites each in turn.
template <class... T> void AtLeast(double least, T&... values) { ((values = std::max(values, least)), ...); }
template <class... T> void AtMost(double most, T&... values) { ((values = std::min(values, most)), ...); }

}  // namespace

RewardAnimationTimings RewardAnimationTimings::Clamped() const {
    RewardAnimationTimings t = *this;
    AtLeast(0, t.sectionRevealDuration, t.sectionHoldDuration, t.sectionCurrencyHoldDuration, t.sectionHideDuration,
            t.circleRadius, t.minItemSpacing, t.centerGlowLeadTime, t.centerGlowPeakScale, t.centerGlowDuration,
            t.glowIntensity, t.sunburstScale, t.sunburstFadeInDuration, t.sunburstIntensity, t.idleScalePulseAmplitude,
            t.sunburstPulseScale, t.centerHoldDuration, t.highlightBurstPeakScale, t.highlightBurstIntensity,
            t.sunburstPulseLeadDelay, t.centerPulseOvershootAmplitude, t.sunburstGlowIdleIntensity,
            t.sunburstGlowIdlePulseAmplitude, t.highlightGlowLeadTime, t.highlightGlowPeakIntensity);
    AtLeast(0.001, t.sunburstGlowRadius, t.highlightGlowRadius, t.highlightGlowPeakRadius);
    // Among these are the rounds of the endless pulses, which must not have a length of zero: 0
    // becomes 0.01.
    AtLeast(0.01, t.emphasizeDuration, t.sectionRevealFromScale, t.sectionHideToScale, t.idleScalePulseDuration,
            t.highlightBurstDuration, t.sunburstGlowSoftness, t.sunburstGlowRevealDuration,
            t.sunburstGlowIdlePulseDuration, t.highlightGlowSoftness, t.highlightGlowDuration);
    // A factor below 1 would make fast-forward slow the motion down.
    AtLeast(1, t.fastForwardTimeScale);
    // An intensity of 1.4 ends as 1. The peak of the highlight glow isn't capped, so its default
    // of 1.6 survives.
    AtMost(1, t.glowIntensity, t.sunburstIntensity, t.highlightBurstIntensity);
    return t;
}

}  // namespace rewards
