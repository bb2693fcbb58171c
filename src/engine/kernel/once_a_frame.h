#pragma once
#include "engine/kernel/task.h"

namespace engine {

/// Calls a function at the end of the frame, once however often it is asked for. So a thousand messages that arrive
/// together cost no more than one:
///
///     OnceAFrame refresh_{{this, &Chat::Refresh}};
///     session.changed.Add(this, [this] { refresh_.Ask(); });
class OnceAFrame final : public Object {
public:
    explicit OnceAFrame(Callback<void()> call) : call_(std::move(call)) {}
    ~OnceAFrame() override { Retire(); }
    void Ask() {
        if (!std::exchange(isAsked_, true)) CallAtEndOfFrame().Forget();
    }

private:
    Task<> CallAtEndOfFrame() {
        co_await EndOfFrame();
        isAsked_ = false;
        call_();
    }

    Callback<void()> call_;
    bool isAsked_ = false;
};

}  // namespace engine
