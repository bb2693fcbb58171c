/*
 * Builds each animator's tweens from its fields and reports through a task how they ended. A play
 * hands one tween or sequence to Run, which keeps it in running_ and waits for it. StopAnimation
 * kills that tween, the waiting Run gives false, and the play that called it decides what its own
 * caller sees: a Cancelled exception, a plain false or no answer at all.
 */
#include "shop/package/views/view_animators.h"

#include "engine/view/canvas.h"

using namespace engine;

namespace shop {

constexpr int kEndless = -1;

const TypeOf<OpeningAnimator> OpeningAnimator::type{
    "Shop.OpeningAnimator",
    {Optional("target", &OpeningAnimator::target), Field("duration", &OpeningAnimator::duration),
     Field("ease", &OpeningAnimator::ease), Field("playOnEnable", &OpeningAnimator::playOnEnable)}};

const TypeOf<PunchingAnimator> PunchingAnimator::type{
    "Shop.PunchingAnimator",
    {Field("playOnAwake", &PunchingAnimator::playOnAwake), Field("target", &PunchingAnimator::target),
     Field("duration", &PunchingAnimator::duration), Field("strength", &PunchingAnimator::strength),
     Field("vibrato", &PunchingAnimator::vibrato), Field("elasticity", &PunchingAnimator::elasticity),
     Field("delayBetweenPunches", &PunchingAnimator::delayBetweenPunches)}};

const TypeOf<ReavilngItemAnimator> ReavilngItemAnimator::type{
    "Shop.ReavilngItemAnimator",
    {Field("target", &ReavilngItemAnimator::target), Field("scaleDuration", &ReavilngItemAnimator::scaleDuration),
     Field("jumpPower", &ReavilngItemAnimator::jumpPower), Field("jumpDuration", &ReavilngItemAnimator::jumpDuration),
     Field("delayBetweenItems", &ReavilngItemAnimator::delayBetweenItems),
     Field("finalScaleUpFactor", &ReavilngItemAnimator::finalScaleUpFactor)}};

const TypeOf<StumblingAnimator> StumblingAnimator::type{
    "Shop.StumblingAnimator",
    {Optional("target", &StumblingAnimator::target), Field("initialScale", &StumblingAnimator::initialScale),
     Field("finalScale", &StumblingAnimator::finalScale), Field("duration", &StumblingAnimator::duration),
     Field("ease", &StumblingAnimator::ease)}};

// running_ is emptied before the kill, so an animation that the kill leads somebody to start isn't
// overwritten here.
void ViewAnimator::StopAnimation() { std::exchange(running_, {}).Kill(); }

Task<bool> ViewAnimator::Run(Tween animation) {
    // The new tween takes its place before the old one is killed. An earlier Run then reads
    // Completed from its own tween and not from running_, which belongs to the later play.
    std::exchange(running_, animation.Bind(*this)).Kill();
    co_await animation.Finished();
    co_return animation.Completed();
}

void OpeningAnimator::OnCreate() {
    if (!target) target = &GetNode();
}

void OpeningAnimator::OnEnable() {
    if (playOnEnable) PlayAnimation().Forget();
}

Task<bool> OpeningAnimator::PlayAnimation() {
    constexpr Vec2 kBounce{0.1, 0.1};
    constexpr double kBounceSeconds = 0.25;
    constexpr int kVibrato = 8;
    constexpr double kElasticity = 0.8;
    // An earlier play ends even when there is no target. A missing target then counts as a
    // finished animation, so that the caller goes on.
    StopAnimation();
    if (!target) co_return true;
    ResetAnimation();
    // With the default duration this takes 0.5 + 0.25 = 0.75 seconds.
    if (!co_await Run(Sequence()
                          .Append(Tween::Scale(*target, {1, 1}, duration).SetEase(ease))
                          .Append(Tween::PunchScale(*target, kBounce, kBounceSeconds, kVibrato, kElasticity))))
        throw Cancelled();
    co_return true;
}

void OpeningAnimator::ResetAnimation() {
    if (target) target->rect.scale = {0, 0};
}

void PunchingAnimator::OnCreate() {
    if (playOnAwake) PlayAnimation().Forget();
}

Task<bool> PunchingAnimator::PlayAnimation() {
    // The wait is inside the loop, so the first punch comes at once and, by default, the next ones
    // every 0.25 + 1 = 1.25 seconds. An endless loop leaves Run only by a stop, hence the throw
    // without a test.
    co_await Run(Sequence()
                     .Append(Tween::PunchScale(*target, {strength, strength}, duration, vibrato, elasticity))
                     .AppendWait(delayBetweenPunches)
                     .SetLoops(kEndless));
    throw Cancelled();
}

Task<bool> ReavilngItemAnimator::PlayAnimation() {
    if (auto* group = GetNode().Find<CanvasGroup>()) Tween::Fade(*group, 1, scaleDuration / 2);
    target->rect.scale = {0, 0};
    // The sequence holds just the call and the wait. By default the task ends after 0.08 seconds,
    // while the hop lasts 0.35.
    return Run(Sequence().Call(this, &ReavilngItemAnimator::PopAndHop).AppendWait(delayBetweenItems));
}

void ReavilngItemAnimator::PopAndHop() {
    Tween::Scale(*target, {finalScaleUpFactor, finalScaleUpFactor}, scaleDuration).SetEase(Ease::OutBack);
    // The jump ends where it began, so the item's place in the layout is kept.
    Tween::Jump(*target, target->rect.position, jumpPower, 1, jumpDuration);
}

void ReavilngItemAnimator::StopAnimation() {
    // The base class knows only the sequence. The tweens of PopAndHop aren't in running_ and have
    // to be found by their target.
    ViewAnimator::StopAnimation();
    if (target) Tween::Kill(*target);
}

void ReavilngItemAnimator::ResetAnimation() {
    if (auto* group = GetNode().Find<CanvasGroup>()) group->alpha = 0;
}

Task<bool> StumblingAnimator::PlayAnimation() {
    ResetAnimation();
    // Nothing completes never_, so the code after a caller's await runs only when the scale
    // reached its end.
    if (!co_await Run(Tween::Scale(Target(), {finalScale, finalScale}, duration).SetEase(ease)))
        co_await never_.Result();
    co_return true;
}

void StumblingAnimator::ResetAnimation() { Target().rect.scale = {initialScale, initialScale}; }

}  // namespace shop
