/*
 * Runs other objects' actions each frame, in fixed steps, or later through tasks that stop with
 * this component.
 */
#include "foundation/application/global_vorn_behaviour.h"

#include "engine/kernel/template.h"

namespace foundation {
namespace {

constexpr double kFixedStep = 0.02;

/// One that fails ends the round; the others have their turn in the next frame.
void RunAll(std::vector<engine::Callback<void()>>& actions) {
    std::erase_if(actions, [](auto& action) { return !action.Alive(); });
    // The loop runs over a copy, since an action may append another to the same list; that one has
    // its turn in the next round.
    for (auto& action : std::vector(actions))
        action();
}

engine::Task<> After(double delay, engine::Callback<void()> action) {
    co_await engine::NextFrame();
    if (delay > 0) co_await engine::Seconds(delay);
    action();
}

engine::Task<> When(engine::Callback<bool()> condition, engine::Callback<void()> action) {
    do
        co_await engine::NextFrame();
    while (!condition());
    action();
}

}  // namespace

void GlobalVornBehaviour::ExecuteCoroutine(double delay, Action action) {
    After(delay, std::move(action)).StopWith(*this);
}
void GlobalVornBehaviour::ExecuteCoroutine(engine::Callback<bool()> condition, Action action) {
    When(std::move(condition), std::move(action)).StopWith(*this);
}

engine::Node& GlobalVornBehaviour::InstantiatePrefab(const std::string& prefab, engine::Node& parent) {
    return engine::Templates::Build(prefab, parent);
}

void GlobalVornBehaviour::OnFrame(double seconds) {
    // A frame of 0.05 seconds runs two steps of 0.02 and carries 0.01 over to the next; a short
    // frame may run none.
    for (fixedRest_ += seconds; fixedRest_ >= kFixedStep; fixedRest_ -= kFixedStep)
        RunAll(fixedUpdate_);
    RunAll(update_);
}

}  // namespace foundation
