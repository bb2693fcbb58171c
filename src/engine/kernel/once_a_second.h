#pragma once
#include "engine/kernel/task.h"

namespace engine {

/// Calls a function at once, and then at most once a second however often it is asked for. So nobody makes this game
/// send requests without end by sending it news without end:
///
///     OnceASecond refresh_{{this, &Badge::Refresh}};
///     socket.OnInvited.Add(this, [this](auto&) { refresh_.Ask(); });
class OnceASecond final : public Object {
public:
    explicit OnceASecond(Callback<void()> call) : call_(std::move(call)) {}
    ~OnceASecond() override { Retire(); }
    void Ask() {
        isAsked_ = true;
        if (!std::exchange(isCalling_, true)) CallWhileAsked().Forget();
    }

private:
    Task<> CallWhileAsked() {
        while (std::exchange(isAsked_, false)) {
            call_();
            co_await RealSeconds(1);
        }
        isCalling_ = false;
    }

    Callback<void()> call_;
    bool isAsked_ = false, isCalling_ = false;
};

}  // namespace engine
