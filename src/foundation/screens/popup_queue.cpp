/*
 * Runs waiting calls in the order they were added, at most one a frame and only while no popup is
 * open. The calls lie in a shared service, so Add needs no component at hand.
 */
#include "foundation/screens/popup_queue.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/state_service.h"

namespace foundation {
namespace {
struct Waiting {
    double delay;
    engine::Callback<void()> call;
};
struct WaitingCalls final : StateService<WaitingCalls> {
    std::deque<Waiting> commands;
};
}  // namespace

const engine::TypeOf<PopupQueue> PopupQueue::type{"PopupQueue", {}};

void PopupQueue::Add(double delay, engine::Callback<void()> call) {
    WaitingCalls::Get().commands.push_back({delay, std::move(call)});
}

void PopupQueue::OnFrame(double seconds) {
    auto& commands = WaitingCalls::Get().commands;
    auto* manager = PrimitiveGameManager::PopupAndStateManagerInstance();
    if (commands.empty() || (manager && manager->CurrentPopup())) return;
    // Time counts only for the first call and only while no popup is open, so delays of 2 and 3
    // seconds add up to at least 5.
    if (double delay = commands.front().delay; delay > 0.001) {
        waited_ += seconds;
        if (waited_ < delay) return;
        waited_ = 0;
    }
    // Taken off before it runs, so the call may add others.
    auto call = std::move(commands.front().call);
    commands.pop_front();
    call();
}

}  // namespace foundation
