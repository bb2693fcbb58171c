#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"

/// The animations that a card's views start and await. Each may be played again at any time.
namespace shop {

class ViewAnimator : public engine::Component {
public:
    /// True when the animation came to its end. What a stop does to the task differs from class to class.
    virtual engine::Task<bool> PlayAnimation() = 0;
    /// Stops the animation where it stands.
    virtual void StopAnimation();
    virtual void ResetAnimation() = 0;

protected:
    /// Makes `animation` the running one, in place of an earlier one. False when it is stopped before its end.
    engine::Task<bool> Run(engine::Tween animation);

private:
    engine::Tween running_;
};

/// Grows from nothing and bounces once. A stop cancels the task.
class OpeningAnimator final : public ViewAnimator {
public:
    static const engine::TypeOf<OpeningAnimator> type;
    void OnCreate() override;
    void OnEnable() override;
    engine::Task<bool> PlayAnimation() override;
    void ResetAnimation() override;

    engine::Ref<engine::Node> target;  // its own node unless set
    double duration = 0.5;
    engine::Ease ease = engine::Ease::OutBack;
    bool playOnEnable = false;
};

/// Pulses without end to draw the eye. A stop cancels the task.
class PunchingAnimator final : public ViewAnimator {
public:
    static const engine::TypeOf<PunchingAnimator> type;
    void OnCreate() override;
    engine::Task<bool> PlayAnimation() override;
    void ResetAnimation() override { StopAnimation(); }

    bool playOnAwake = false;
    engine::Ref<engine::Node> target;
    double duration = 0.25;
    double strength = 0.1;
    int vibrato = 8;
    double elasticity = 0.8;
    double delayBetweenPunches = 1;
};

/// An item pops in with a hop. The task ends when the next item may start, while this one still moves; a stop before
/// that gives false.
class ReavilngItemAnimator final : public ViewAnimator {
public:
    static const engine::TypeOf<ReavilngItemAnimator> type;
    void OnCreate() override { ResetAnimation(); }
    engine::Task<bool> PlayAnimation() override;
    void StopAnimation() override;
    void ResetAnimation() override;

    engine::Ref<engine::Node> target;
    double scaleDuration = 0.25;
    double jumpPower = 20;
    double jumpDuration = 0.35;
    double delayBetweenItems = 0.08;
    double finalScaleUpFactor = 1;

private:
    void PopAndHop();
};

/// Slams down like a stamp. After a stop the task stays pending until the animator ends.
class StumblingAnimator final : public ViewAnimator {
public:
    static const engine::TypeOf<StumblingAnimator> type;
    engine::Task<bool> PlayAnimation() override;
    void ResetAnimation() override;

    engine::Ref<engine::Node> target;  // its own node unless set
    double initialScale = 2;
    double finalScale = 1;
    double duration = 0.35;
    engine::Ease ease = engine::Ease::OutBack;

private:
    engine::Node& Target() const { return target ? *target : GetNode(); }

    engine::Completion<> never_;
};

}  // namespace shop
