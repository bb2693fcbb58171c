/*
 * Runs the decorations as tweens that each component keeps in a member. Starting one kills the
 * tween held there first, so a repeated start replaces the motion and doesn't add a second. The
 * rotation starts on enabling, the swing on start, and the badge's wiggle after a wait that
 * depends on its card's place in the list.
 */
#include "shop/package/views/decoration_animators.h"

using namespace engine;

namespace shop {

const TypeOf<RotateAnimator> RotateAnimator::type{
    "Shop.RotateAnimator",
    {Field("rotation", &RotateAnimator::rotation), Field("duration", &RotateAnimator::duration),
     Field("delayBetweenRotations", &RotateAnimator::delayBetweenRotations), Field("ease", &RotateAnimator::ease),
     Field("playOnEnable", &RotateAnimator::playOnEnable)}};

const TypeOf<SwingAnimator> SwingAnimator::type{
    "Shop.SwingAnimator",
    {Field("swingAngle", &SwingAnimator::swingAngle), Field("swingDuration", &SwingAnimator::swingDuration),
     Field("swingLoops", &SwingAnimator::swingLoops), Field("loopType", &SwingAnimator::loopType),
     Field("swingEase", &SwingAnimator::swingEase)}};

const TypeOf<CurrencyBadgeAnimation> CurrencyBadgeAnimation::type{
    "Shop.CurrencyBadgeAnimation",
    {Field("animationTarget", &CurrencyBadgeAnimation::animationTarget),
     Field("infiniteLoops", &CurrencyBadgeAnimation::infiniteLoops),
     Field("loopDelay", &CurrencyBadgeAnimation::loopDelay), Field("loop", &CurrencyBadgeAnimation::loop),
     Field("loopTypeRestart", &CurrencyBadgeAnimation::loopTypeRestart),
     Field("animationEase", &CurrencyBadgeAnimation::animationEase),
     Field("wiggleMagnitude", &CurrencyBadgeAnimation::wiggleMagnitude),
     Field("wiggleDuration", &CurrencyBadgeAnimation::wiggleDuration)}};

void RotateAnimator::OnEnable() {
    if (playOnEnable) Play();
}

void RotateAnimator::Play() {
    Stop();
    // With the defaults a round lasts 3 seconds: 2 of turning and 1 of rest.
    sequence_ = Sequence(*this)
                    .Append(Tween::TurnBy(GetNode(), rotation, duration).SetEase(ease))
                    .AppendWait(delayBetweenRotations)
                    .SetLoops(-1);
}

void SwingAnimator::StartSwing() {
    constexpr double kFullTurn = 360;
    swing_.Kill();
    // The remainder lies between -180 and 180, so the node takes the shorter way round. From 350
    // to 45 degrees the plain difference is -305, which becomes 55: the node turns on through 360
    // and doesn't go almost all the way back.
    const double shortestWay = std::remainder(swingAngle - GetNode().rect.rotation, kFullTurn);
    swing_ = Tween::TurnBy(GetNode(), shortestWay, swingDuration);
    swing_.SetEase(swingEase).SetLoops(swingLoops, loopType).Bind(*this);
}

Task<> CurrencyBadgeAnimation::PlayInTurn() {
    const Node* parent = GetNode().Parent();
    const Node* card = parent ? parent->Parent() : nullptr;
    // The index among the siblings gives the delay: the card at index 3 waits 3 seconds. A badge
    // without a card, or a card without a parent, starts with no delay.
    const std::size_t position = card && card->Parent() ? card->Index() : 0;
    co_await RealSeconds(double(position));
    Play();
}

void CurrencyBadgeAnimation::Play() {
    sequence_.Kill();
    // The call only starts the wiggle, so the wait runs beside it and not after it. By default a
    // round takes 0.5 seconds, of which the wiggle fills the first 0.25. A loopDelay below
    // wiggleDuration would make wiggles overlap.
    sequence_ = Sequence(*this).Call(this, &CurrencyBadgeAnimation::PlayWiggle).AppendWait(loopDelay);
    if (loop) sequence_.SetLoops(infiniteLoops, loopTypeRestart);
}

void CurrencyBadgeAnimation::PlayWiggle() {
    Tween::ShakePosition(*animationTarget, wiggleMagnitude, wiggleDuration).SetEase(animationEase);
}

void CurrencyBadgeAnimation::Stop() {
    sequence_.Kill();
    animationTarget->rect.scale = {1, 1};
}

}  // namespace shop
