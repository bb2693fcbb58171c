// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <deque>

#include "engine/kernel/node.h"

namespace foundation {

/// Calls that wait until no popup is open, one after another, each after a delay of its own. Lies on one node of the
/// scene.
class PopupQueue : public engine::Component {
public:
    static const engine::TypeOf<PopupQueue> type;
    static void Add(double delay, engine::Callback<void()> call);
    void OnFrame(double seconds) override;

private:
    double waited_ = 0;
};

}  // namespace foundation
