/*
 * Turns the timings into the motion of the rewards: the intro, each item's move to the centre, its
 * hold and its flight or hiding, the lifted HUD section and the outro. Motion that the caller
 * waits for goes through Play, which ties it to the playback and lets a fast-forward speed it up.
 * Glows, turning and breathing are started on the side and run in real time at their own pace.
 * Since several tweens may write the same scale or intensity, the code keeps them apart by delays
 * or by killing one before the next begins.
 */
#include "rewards/receiver/view/reward_item_animator.h"

#include <numbers>

using namespace engine;

namespace rewards {
namespace {

constexpr int kForever = -1;
constexpr double kFullTurn = 360;

Vec2 Uniform(double scale) { return {scale, scale}; }

/// Moves one number of a glow.
Tween TweenGlow(RewardGlow& glow, double RewardGlow::* value, double from, double to, double seconds) {
    // The callback holds a reference to the glow, and the glow is also given as the tween's owner.
    return Tween::Number(glow, from, to, seconds, [&glow, value](double now) { glow.*value = now; });
}

Tween TurnForever(Node& node, double degreesPerSecond) {
    // A speed near zero would make the division below blow up, so such a node simply stands still.
    // Otherwise the sign gives the direction and the size gives the time of a turn: -4 degrees a
    // second is -360 degrees in 90 seconds.
    if (std::abs(degreesPerSecond) < 1e-6) return {};
    return Tween::TurnBy(node, std::copysign(kFullTurn, degreesPerSecond), kFullTurn / std::abs(degreesPerSecond))
        .SetLoops(kForever, Rounds::Onward)
        .SetRealTime();
}

/// The layer's breathing is bound to its image, so that it can be stopped apart from the turning of its node.
void StartIdleScale(Image& layer, const RewardAnimationTimings& timings) {
    // With the defaults the scale swings between 1.6 and 1.6 * 1.04 = 1.664, taking 2.5 seconds
    // each way.
    if (timings.idleScalePulseAmplitude <= 0) return;
    const double rest = timings.sunburstScale;
    Tween::Number(layer, rest, rest * (1 + timings.idleScalePulseAmplitude), timings.idleScalePulseDuration,
                  [&layer](double scale) { layer.GetNode().rect.scale = Uniform(scale); })
        .SetEase(Ease::InOutSine)
        .SetLoops(kForever, Rounds::BackAndForth)
        .SetRealTime();
}

}  // namespace

// Handles a fast-forward on both sides of the start: one requested earlier is applied at once, a
// later one through the event. At a factor of 4, a move of 0.65 seconds takes about 0.16.
Task<> RewardTweenPlayback::PlayAsync(Tween tween, AnimationPlayback& playback, double fastForwardTimeScale) {
    tween.Bind(playback).SetRealTime();
    auto hurry = [tween, fastForwardTimeScale]() mutable { tween.SetSpeed(fastForwardTimeScale); };
    if (playback.IsFastForwarded()) hurry();
    // The subscription is made under this local, which ends with the coroutine, and not under the
    // playback, which may go on to play further tweens.
    Lifetime playing{&playback};
    playback.FastForwardRequested.Add(&playing, hurry);
    co_await tween.Finished();
}

Task<> RewardItemAnimator::Play(Tween tween, AnimationPlayback& playback) const {
    return RewardTweenPlayback::PlayAsync(std::move(tween), playback, timings_.fastForwardTimeScale);
}

// ---- The intro

void RewardItemAnimator::ArrangeAroundCenter(const Views& views, const Node& centerAnchor) const {
    // A single item lies in the centre. The test also keeps a count of 1 away from
    // ComputeEffectiveRadius, where the sine of pi would bring the divisor to almost zero.
    const double radius =
        views.size() > 1 ? ComputeEffectiveRadius(views.size(), ComputeSafeCircleRadius(centerAnchor)) : 0;
    for (std::size_t i = 0; i < views.size(); ++i) {
        // Spreads the items evenly over the turn: four of them with a start angle of 90 stand at
        // 90, 180, 270 and 360 degrees.
        const double degrees =
            kFullTurn * double(i) / double(views.size()) + timings_.startAngle + timings_.angleOffset;
        const double angle = degrees * 2 * std::numbers::pi / kFullTurn;
        Rect& rect = views[i]->Content().rect;
        // The anchor's world position comes first, and the offset is then added to the rectangle's
        // own position.
        rect.SetWorldPosition(centerAnchor.rect.WorldPosition());
        rect.position += Vec2{std::cos(angle), std::sin(angle)} * radius;
    }
}

double RewardItemAnimator::ComputeSafeCircleRadius(const Node& centerAnchor) const {
    const Vec2 room = centerAnchor.Parent()->rect.Size();
    // Leaves half an item spacing free at the edge: in a room of 1920 by 1080 with a spacing of
    // 260 the radius is (1080 - 260) / 2 = 410. A room smaller than the spacing gives 0.
    return std::max(0.0, (std::min(room.x, room.y) - timings_.minItemSpacing) / 2);
}

double RewardItemAnimator::ComputeEffectiveRadius(std::size_t count, double safeRadius) const {
    // Neighbours on a circle of radius r are 2 * r * sin(pi / count) apart, solved here for r.
    // With a spacing of 260, six items need 260, which beats the default radius of 220; four need
    // only about 184, so 220 stands. The safe radius has the last word, even if the items then
    // come closer than the spacing. The count must be at least 2.
    const double forSpacing = timings_.minItemSpacing / (2 * std::sin(std::numbers::pi / double(count)));
    return std::min(std::max(timings_.circleRadius, forSpacing), safeRadius);
}

Task<> RewardItemAnimator::PlayIntroAsync(VornRewardPresentationRootView& root, const Views& views,
                                          AnimationPlayback& playback) const {
    root.canvasGroup->alpha = 0;
    Sequence intro(root);
    intro.Append(Tween::Fade(*root.canvasGroup, 1, timings_.introDuration).SetEase(Ease::OutQuad));
    // Each item starts one stagger after the one before. With the defaults the third has a delay
    // of 0.12 seconds: its flash begins then, and its content grows from 0.16 on.
    double delay = 0;
    for (auto& view : views) {
        view->Content().rect.scale = {};
        intro.Insert(
            delay + timings_.centerGlowLeadTime,
            Tween::Scale(view->Content(), Uniform(1), timings_.itemAppearDuration).SetEase(timings_.revealEase));
        // These four effects aren't part of the intro sequence, so the returned task doesn't wait
        // for them and a fast-forward doesn't shorten their delays.
        StartCenterGlow(*view, delay);
        StartSunburst(*view->sunburstLayerOne, 0, timings_.starOneRotationSpeed, delay);
        StartSunburst(*view->sunburstLayerTwo, timings_.sunburstLayerTwoRotationOffset, timings_.starTwoRotationSpeed,
                      delay);
        StartSunburstGlow(*view->sunburstGlow, delay);
        delay += timings_.itemAppearStagger;
    }
    return Play(intro, playback);
}

void RewardItemAnimator::StartCenterGlow(VornRewardItemView& view, double delay) const {
    constexpr double kRisingShare = 0.4;
    // Of the default 0.35 seconds, 0.14 go to growing and brightening and the other 0.21 to
    // shrinking and fading.
    const double rise = kRisingShare * timings_.centerGlowDuration;
    const double fall = timings_.centerGlowDuration - rise;
    Image& glow = *view.centerGlow;
    glow.GetNode().rect.scale = {};
    Sequence(view)
        .Append(Tween::Scale(glow.GetNode(), Uniform(timings_.centerGlowPeakScale), rise).SetEase(Ease::OutQuad))
        .Join(Tween::Fade(glow, timings_.glowIntensity, rise).SetEase(Ease::OutQuad))
        .Append(Tween::Scale(glow.GetNode(), {}, fall).SetEase(Ease::InQuad))
        .Join(Tween::Fade(glow, 0, fall).SetEase(Ease::InQuad))
        .SetDelay(delay)
        .SetRealTime();
}

void RewardItemAnimator::StartSunburst(Image& layer, double rotation, double degreesPerSecond, double delay) const {
    layer.GetNode().rect.scale = Uniform(timings_.sunburstScale);
    layer.GetNode().rect.rotation = rotation;
    // Only the fade waits for the delay; the turning and the breathing below start at once.
    Tween::Fade(layer, timings_.sunburstIntensity, timings_.sunburstFadeInDuration)
        .SetEase(Ease::OutQuad)
        .SetDelay(delay)
        .SetRealTime();
    TurnForever(layer.GetNode(), degreesPerSecond);
    StartIdleScale(layer, timings_);
}

void RewardItemAnimator::StartSunburstGlow(RewardGlow& glow, double delay) const {
    glow.radius = timings_.sunburstGlowRadius;
    glow.softness = timings_.sunburstGlowSoftness;
    const double idle = timings_.sunburstGlowIdleIntensity;
    TweenGlow(glow, &RewardGlow::intensity, 0, idle, timings_.sunburstGlowRevealDuration)
        .SetEase(Ease::OutQuad)
        .SetDelay(delay)
        .SetRealTime();
    // Writes the same intensity as the tween above, so it begins only when that one has ended.
    // With the defaults it then swings between 1 and 1.3 without end.
    TweenGlow(glow, &RewardGlow::intensity, idle, idle * (1 + timings_.sunburstGlowIdlePulseAmplitude),
              timings_.sunburstGlowIdlePulseDuration)
        .SetEase(Ease::InOutSine)
        .SetLoops(kForever, Rounds::BackAndForth)
        .SetDelay(delay + timings_.sunburstGlowRevealDuration)
        .SetRealTime();
}

// ---- An item's transfer

Task<> RewardItemAnimator::MoveToCenterAsync(VornRewardItemView& view, const Node& centerAnchor,
                                             AnimationPlayback& playback) const {
    Node& content = view.Content();
    content.MakeLast();
    const double seconds = timings_.moveToCenterDuration;
    Sequence move(view);
    move.Append(Tween::MoveWorld(content, centerAnchor.rect.WorldPosition(), seconds).SetEase(Ease::InOutSine))
        .Join(Tween::Scale(content, Uniform(timings_.centeredScale), seconds)
                  .SetEase(Ease::OutBack, timings_.centerPulseOvershootAmplitude));
    // The punch has opposite signs, so the two layers swell to different sizes instead of moving
    // as one.
    InsertSunburstPulse(move, *view.sunburstLayerOne, timings_.emphasizePunch);
    InsertSunburstPulse(move, *view.sunburstLayerTwo, -timings_.emphasizePunch);
    InsertHighlightBurst(move, *view.highlightBurst);
    InsertHighlightGlow(move, *view.highlightBurstGlow);
    return Play(move, playback);
}

void RewardItemAnimator::InsertSunburstPulse(Sequence& move, Image& layer, double variance) const {
    // The breathing writes the same scale as the pulse and has to stop first. The turning is bound
    // to the node and goes on.
    Tween::Kill(layer, true);
    const double start = timings_.sunburstPulseLeadDelay;
    const double half = timings_.emphasizeDuration;
    // With the defaults 1.6 * 1.4 = 2.24, so layer one peaks at 2.39 and layer two at 2.09. A
    // large negative variance can't push the scale below 0.
    const double peak = std::max(0.0, timings_.sunburstScale * timings_.sunburstPulseScale + variance);
    // By default the layer swells from 0.05 to 0.15 seconds and is back at rest at 0.25, where the
    // breathing starts again from that same scale. The callback takes a copy of the timings, so it
    // doesn't depend on this animator.
    move.Insert(start, Tween::Scale(layer.GetNode(), Uniform(peak), half).SetEase(Ease::OutSine))
        .Insert(start + half,
                Tween::Scale(layer.GetNode(), Uniform(timings_.sunburstScale), half).SetEase(Ease::InOutSine))
        .CallAt(start + 2 * half, &layer, [&layer, timings = timings_] { StartIdleScale(layer, timings); });
}

void RewardItemAnimator::InsertHighlightBurst(Sequence& move, Image& burst) const {
    // Uses the lead time of the glow, so that burst and glow begin together.
    const double start = timings_.highlightGlowLeadTime;
    const double half = timings_.highlightBurstDuration;
    Node& node = burst.GetNode();
    node.rect.scale = {};
    // By default it grows from 0.08 to 0.24 seconds and is gone at 0.40. The turn spans both
    // halves: 12 degrees a second for 0.32 seconds is 3.84 degrees.
    move.Insert(start, Tween::Scale(node, Uniform(timings_.highlightBurstPeakScale), half).SetEase(Ease::InOutSine))
        .Insert(start, Tween::Fade(burst, timings_.highlightBurstIntensity, half).SetEase(Ease::InOutSine))
        .Insert(start, Tween::TurnBy(node, timings_.highlightBurstRotationSpeed * 2 * half, 2 * half))
        .Insert(start + half, Tween::Scale(node, {}, half).SetEase(Ease::InOutSine))
        .Insert(start + half, Tween::Fade(burst, 0, half).SetEase(Ease::InOutSine));
}

void RewardItemAnimator::InsertHighlightGlow(Sequence& move, RewardGlow& glow) const {
    glow.softness = timings_.highlightGlowSoftness;
    // Sets the resting value at once, because the tween itself begins only after the lead time.
    // Two rounds back and forth are one rise and one return, so the duration counts twice and the
    // value ends where it began: the radius goes from 0.5 to 0.6 and back in 0.32 seconds.
    auto pulse = [&](double RewardGlow::* value, double rest, double peak) {
        glow.*value = rest;
        move.Insert(timings_.highlightGlowLeadTime, TweenGlow(glow, value, rest, peak, timings_.highlightGlowDuration)
                                                        .SetEase(Ease::InOutSine)
                                                        .SetLoops(2, Rounds::BackAndForth));
    };
    pulse(&RewardGlow::intensity, 0, timings_.highlightGlowPeakIntensity);
    pulse(&RewardGlow::radius, timings_.highlightGlowRadius, timings_.highlightGlowPeakRadius);
}

Task<> RewardItemAnimator::EmphasizeAsync(VornRewardItemView& view, AnimationPlayback& playback) const {
    // The hold is a tween that moves nothing, so that a fast-forward shortens it like any other
    // step: 1 second becomes 0.25 at a factor of 4.
    return Play(Tween::Wait(view, timings_.centerHoldDuration), playback);
}

Task<> RewardItemAnimator::FlyToAsync(VornRewardItemView& view, Vec2 worldPosition, AnimationPlayback& playback) const {
    // The target is fixed when the flight begins and isn't followed if it moves. The item reaches
    // scale 0 just as it arrives.
    return Play(Sequence(view)
                    .Append(Tween::MoveWorld(view.Content(), worldPosition, timings_.flyDuration).SetEase(Ease::InBack))
                    .Join(Tween::Scale(view.Content(), {}, timings_.flyDuration).SetEase(Ease::InQuad)),
                playback);
}

Task<> RewardItemAnimator::HideAsync(VornRewardItemView& view, AnimationPlayback& playback) const {
    return Play(Sequence(view)
                    .Append(Tween::Scale(view.Content(), {}, timings_.hideDuration).SetEase(Ease::InBack))
                    .Join(Tween::Fade(*view.canvasGroup, 0, timings_.hideDuration)),
                playback);
}

Task<> RewardItemAnimator::PlayOutroAsync(VornRewardPresentationRootView& root) const {
    // Stops the tweens bound to the root, so that none of them works against the fade. The outro
    // takes no playback, so a fast-forward doesn't reach it.
    Tween::Kill(root);
    return Tween::Fade(*root.canvasGroup, 0, timings_.outroDuration).SetEase(Ease::InQuad).SetRealTime().Finished();
}

// ---- The lifted section of the HUD

Task<> RewardItemAnimator::RevealSectionAsync(const Section& section, AnimationPlayback& playback) const {
    const double seconds = timings_.sectionRevealDuration;
    // The start values are set before the tween runs. A base scale of 1.5 begins at 1.2 and
    // returns to 1.5, not to 1, because the base carries the difference between the two canvases.
    // The handle must be valid.
    section.Rect->rect.scale = section.BaseScale * timings_.sectionRevealFromScale;
    section.CanvasGroup->alpha = 0;
    return Play(Sequence(*section.Rect)
                    .Append(Tween::Scale(*section.Rect, section.BaseScale, seconds).SetEase(timings_.sectionRevealEase))
                    .Join(Tween::Fade(*section.CanvasGroup, 1, seconds)),
                playback);
}

Task<> RewardItemAnimator::HoldSectionAsync(bool isCurrency, AnimationPlayback& playback) const {
    const double seconds = isCurrency ? timings_.sectionCurrencyHoldDuration : timings_.sectionHoldDuration;
    // Needs no section: the wait is tied to the playback itself.
    return Play(Tween::Wait(playback, seconds), playback);
}

Task<> RewardItemAnimator::HideSectionAsync(const Section& section, AnimationPlayback& playback) const {
    const double seconds = timings_.sectionHideDuration;
    // The section is left shrunken and at alpha 0; HudSectionOverlayLifter::Restore gives it back
    // its rectangle and its alpha.
    const Vec2 scale = section.BaseScale * timings_.sectionHideToScale;
    return Play(Sequence(*section.Rect)
                    .Append(Tween::Scale(*section.Rect, scale, seconds).SetEase(Ease::InQuad))
                    .Join(Tween::Fade(*section.CanvasGroup, 0, seconds)),
                playback);
}

void RewardItemAnimator::KillSection(const Section& section) {
    // Lift returns an empty handle when there is nothing to lift, so the section is checked before
    // it is dereferenced.
    if (section.IsValid()) Tween::Kill(*section.Rect);
}

}  // namespace rewards
