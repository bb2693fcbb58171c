// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/argument_operations.h"
#include "engine/motion/animation.h"
#include "foundation/scene/scene_event.h"

/// Small components that templates wire together by operation name.
namespace foundation {

/// Raises an event after a delay in game time. Starting it again restarts it from zero.
class DelayHandler final : public engine::Component, public engine::ArgumentOperations {
public:
    static const engine::TypeOf<DelayHandler> type;
    std::string id;
    float duration = 0;
    bool autoStart = false;
    SceneEvent timeoutEvent;

    void StartTimer() { StartTimer(duration); }
    void StartTimer(float seconds);
    void StopTimer() { timer_.End(); }
    bool RunWith(std::string_view operation, const std::string& seconds) override;  // StartTimer

    void OnStart() override;
    void OnDisable() override { StopTimer(); }

private:
    engine::Task<> RaiseAfter(float seconds);
    engine::Lifetime timer_{this};
};

/// Controls the Animation of its node.
class VornAnimationPlayer final : public engine::Component, public engine::ArgumentOperations {
public:
    static const engine::TypeOf<VornAnimationPlayer> type;

    void Play() { AnimationComp().Play(); }
    void Play(const std::string& animationName) { AnimationComp().Play(animationName); }
    /// Adds the clip first: under its own name, unless one is given.
    void Play(std::shared_ptr<const engine::Clip> clip, std::string animationName = "");
    void RemoveClip(const std::string& animationName);
    void Stop() { AnimationComp().Stop(); }
    bool RunWith(std::string_view operation, const std::string& animationName) override;  // Play, RemoveClip

private:
    engine::Animation& AnimationComp();
};

/// Runs operations for the named events of its node's Animation.
class VornAnimatorEventHandler final : public engine::Component, public engine::ArgumentOperations {
public:
    static const engine::TypeOf<VornAnimatorEventHandler> type;
    std::vector<NamedSceneEvent> animationEvents;

    void OnAnimationEvent(const std::string& eventName) { RaiseNamed(animationEvents, eventName, GetNode()); }
    bool RunWith(std::string_view operation, const std::string& eventName) override;  // OnAnimationEvent
    void OnCreate() override;
};

/// Fans one operation out to several.
class VornEventDelegator final : public engine::Component, public engine::ArgumentOperations {
public:
    static const engine::TypeOf<VornEventDelegator> type;
    std::vector<NamedSceneEvent> delegations;

    void DelegateAll() { RaiseNamed(delegations, std::nullopt, GetNode()); }
    void Delegate(const std::string& id) { RaiseNamed(delegations, id, GetNode()); }
    bool RunWith(std::string_view operation, const std::string& id) override;  // Delegate
};

}  // namespace foundation
