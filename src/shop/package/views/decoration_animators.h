#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"

/// Looping decorations. A template carries them, and they start by themselves. A loop count of -1 is without end.
namespace shop {

/// Turns its node round, rests, and turns it again.
class RotateAnimator final : public engine::Component {
public:
    static const engine::TypeOf<RotateAnimator> type;
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void Play();
    void Stop() { sequence_.Kill(); }

    double rotation = 360;  // degrees
    double duration = 2;
    double delayBetweenRotations = 1;
    engine::Ease ease = engine::Ease::Linear;
    bool playOnEnable = true;

private:
    engine::Tween sequence_;
};

/// Swings its node between the angle that it has and `swingAngle`.
class SwingAnimator final : public engine::Component {
public:
    static const engine::TypeOf<SwingAnimator> type;
    void OnStart() override { StartSwing(); }
    void StartSwing();

    double swingAngle = 45;
    double swingDuration = 1;
    int swingLoops = -1;
    engine::Rounds loopType = engine::Rounds::BackAndForth;
    engine::Ease swingEase = engine::Ease::InOutSine;

private:
    engine::Tween swing_;
};

/// Wiggles a card's badge again and again. The card lies two levels above it, and each card of a list starts one second
/// after the one before.
class CurrencyBadgeAnimation final : public engine::Component {
public:
    static const engine::TypeOf<CurrencyBadgeAnimation> type;
    void OnCreate() override { PlayInTurn().Forget(); }
    void Play();
    void Stop();

    engine::Ref<engine::Node> animationTarget;
    int infiniteLoops = -1;
    double loopDelay = 0.5;
    bool loop = true;
    engine::Rounds loopTypeRestart = engine::Rounds::Restart;
    engine::Ease animationEase = engine::Ease::Linear;
    double wiggleMagnitude = 0.15;
    double wiggleDuration = 0.25;

private:
    engine::Task<> PlayInTurn();
    void PlayWiggle();

    engine::Tween sequence_;
};

}  // namespace shop
