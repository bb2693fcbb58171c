#pragma once
#include "engine/kernel/loop.h"
#include "foundation/util/log.h"

namespace ui {

/// Keeps impatient taps from opening the same screen several times.
class TapPause {
public:
    /// False for a tap that comes too soon after the last accepted one.
    bool IsAllowedToClickAgain() {
        constexpr double kSecondsBetweenTaps = 3;
        const double now = engine::Loop::Get().real.now;
        if (lastClickedRowTick_ && now - *lastClickedRowTick_ < kSecondsBetweenTaps) {
            foundation::LogInfo("not allowed to click again => {:.2f} - {:.2f} = {:.2f}", now, *lastClickedRowTick_,
                                now - *lastClickedRowTick_);
            return false;
        }
        lastClickedRowTick_ = now;
        return true;
    }
    /// The next tap is about something else, and is accepted.
    void Reset() { lastClickedRowTick_.reset(); }

private:
    std::optional<double> lastClickedRowTick_;
};

}  // namespace ui
