#pragma once
#include "engine/kernel/task.h"

namespace foundation {

/// Work that would hold up a frame, such as reading disks and decoding pictures. One piece after another, on a thread
/// of its own; what is begun is finished, even when nobody waits for it any more.
///
///     auto texture = co_await Background::Run([bytes] { return Texture::Decode(bytes); });
class Background {
public:
    /// `work` holds copies of all it needs, and touches nothing of the game.
    template <class F> static auto Run(F work) {
        engine::Completion<std::invoke_result_t<F>> done;
        Add([done, work = std::move(work)]() mutable {
            try {
                if constexpr (std::is_void_v<std::invoke_result_t<F>>) {
                    work();
                    done.Set();
                } else
                    done.Set(work());
            } catch (...) {
                done.Fail(std::current_exception());
            }
            engine::Loop::Post([done = std::move(done)] {});  // a result that nobody takes ends on the main thread
        });
        return done.Result();
    }
    /// Waits until all that was begun is done. False when that takes longer than so many seconds.
    static bool Finish(double seconds);
    /// A line for the log, from there.
    static void Warn(std::string line);

private:
    static void Add(std::function<void()> work);
};

}  // namespace foundation
