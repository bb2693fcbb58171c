// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/node.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// Always in the scene, for those who are not: runs what they want done each frame or later, and makes objects for
/// them. Whoever can await needs none of it: `co_await engine::Seconds(0.5)`.
class GlobalVornBehaviour final : public engine::Component, public Service {
public:
    using Action = engine::Callback<void()>;
    void AppendUpdateAction(Action action) { update_.push_back(std::move(action)); }
    void AppendFixedUpdateAction(Action action) { fixedUpdate_.push_back(std::move(action)); }  // fifty times a second
    /// After so many seconds of game time, but never at once.
    void ExecuteCoroutine(double delay, Action action);
    /// As soon as the condition holds; it is looked at once a frame.
    void ExecuteCoroutine(engine::Callback<bool()> condition, Action action);
    /// Builds the named template.
    engine::Node& InstantiatePrefab(const std::string& prefab, engine::Node& parent);

    void OnCreate() override { ServiceLocator::Register(this); }
    void OnFrame(double seconds) override;

private:
    std::vector<Action> update_, fixedUpdate_;
    double fixedRest_ = 0;
};

}  // namespace foundation
