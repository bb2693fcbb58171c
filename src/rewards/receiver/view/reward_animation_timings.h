#pragma once
#include "engine/kernel/record.h"
#include "engine/motion/tween.h"

namespace rewards {

/// Every number of the rewards' motion: seconds, degrees, degrees a second, and factors of the natural size.
struct RewardAnimationTimings {
    double introDuration = 0.35;
    double itemAppearDuration = 0.25;
    double itemAppearStagger = 0.06;
    double moveToCenterDuration = 0.65;
    double emphasizeDuration = 0.1;  // each half of the sunburst's pulse
    double flyDuration = 0.65;
    double hideDuration = 0.2;
    double outroDuration = 0.25;
    double fastForwardTimeScale = 4;
    double centeredScale = 1.5;
    double emphasizePunch = 0.15;  // added to the pulse of layer one, taken from that of layer two

    // The lifted section of the HUD
    double sectionRevealDuration = 0.25;
    double sectionRevealFromScale = 0.8;
    engine::Ease sectionRevealEase = engine::Ease::OutBack;
    double sectionHoldDuration = 0.35;
    double sectionCurrencyHoldDuration = 1.6;  // the counter runs meanwhile
    double sectionHideDuration = 0.15;
    double sectionHideToScale = 0.9;

    // The circle in which the items appear
    double circleRadius = 220;
    double minItemSpacing = 260;
    double startAngle = 90;
    double angleOffset = 0;

    // The flash in which an item appears
    engine::Ease revealEase = engine::Ease::OutBack;
    double centerGlowLeadTime = 0.04;
    double centerGlowPeakScale = 1.1;
    double centerGlowDuration = 0.35;
    double glowIntensity = 0.95;

    // The two turning layers behind an item
    double sunburstScale = 1.6;
    double sunburstFadeInDuration = 0.3;
    double sunburstIntensity = 0.65;
    double sunburstLayerTwoRotationOffset = 25;
    double starOneRotationSpeed = 6;
    double starTwoRotationSpeed = -4;
    double idleScalePulseAmplitude = 0.04;
    double idleScalePulseDuration = 2.5;

    // The move to the centre, and the hold there
    double sunburstPulseScale = 1.4;
    double centerHoldDuration = 1;
    double highlightBurstPeakScale = 1.6;
    double highlightBurstIntensity = 0.95;
    double highlightBurstDuration = 0.16;
    double highlightBurstRotationSpeed = 12;
    double sunburstPulseLeadDelay = 0.05;
    double centerPulseOvershootAmplitude = 0.4;

    // The glow behind a waiting item
    double sunburstGlowRadius = 0.5;
    double sunburstGlowSoftness = 2.2;
    double sunburstGlowIdleIntensity = 1;
    double sunburstGlowRevealDuration = 0.3;
    double sunburstGlowIdlePulseAmplitude = 0.3;
    double sunburstGlowIdlePulseDuration = 2.5;

    // The glow during the move
    double highlightGlowRadius = 0.5;
    double highlightGlowSoftness = 2;
    double highlightGlowLeadTime = 0.08;
    double highlightGlowPeakIntensity = 1.6;
    double highlightGlowDuration = 0.16;
    double highlightGlowPeakRadius = 0.6;

    FIELDS(introDuration, itemAppearDuration, itemAppearStagger, moveToCenterDuration, emphasizeDuration, flyDuration,
           hideDuration, outroDuration, fastForwardTimeScale, centeredScale, emphasizePunch, sectionRevealDuration,
           sectionRevealFromScale, sectionRevealEase, sectionHoldDuration, sectionCurrencyHoldDuration,
           sectionHideDuration, sectionHideToScale, circleRadius, minItemSpacing, startAngle, angleOffset, revealEase,
           centerGlowLeadTime, centerGlowPeakScale, centerGlowDuration, glowIntensity, sunburstScale,
           sunburstFadeInDuration, sunburstIntensity, sunburstLayerTwoRotationOffset, starOneRotationSpeed,
           starTwoRotationSpeed, idleScalePulseAmplitude, idleScalePulseDuration, sunburstPulseScale,
           centerHoldDuration, highlightBurstPeakScale, highlightBurstIntensity, highlightBurstDuration,
           highlightBurstRotationSpeed, sunburstPulseLeadDelay, centerPulseOvershootAmplitude, sunburstGlowRadius,
           sunburstGlowSoftness, sunburstGlowIdleIntensity, sunburstGlowRevealDuration, sunburstGlowIdlePulseAmplitude,
           sunburstGlowIdlePulseDuration, highlightGlowRadius, highlightGlowSoftness, highlightGlowLeadTime,
           highlightGlowPeakIntensity, highlightGlowDuration, highlightGlowPeakRadius)

    /// With each value brought into its range.
    RewardAnimationTimings Clamped() const;
};

}  // namespace rewards
