/*
 * Provides a coroutine type whose owner holds the frame and whose caller is resumed when it ends.
 * Awaiting it stores the caller in the promise and jumps into the frame; at the end the frame
 * jumps back, and the result or the exception is read from the promise. The frame stays suspended
 * at its end until its owner destroys it, so the outcome can still be read.
 */
#pragma once
#include <coroutine>
#include <exception>
#include <optional>
#include <utility>

namespace practice {

template <class T> struct StoryResult {
    std::optional<T> value;
    void return_value(T result) { value.emplace(std::move(result)); }
    // Moves the value out, so it can be fetched once.
    T Get() { return std::move(*value); }
};
template <> struct StoryResult<void> {
    void return_void() {}
    void Get() {}
};

/// A lazy coroutine: it starts when awaited, or with Begin, and is cancelled when its owner drops it. It needs no event
/// loop: whatever it awaits resumes it.
template <class T = void> class [[nodiscard("co_await it")]] Story {
public:
    struct promise_type : StoryResult<T> {
        // After Begin there is no caller, and the jump at the end then goes nowhere.
        std::coroutine_handle<> then = std::noop_coroutine();
        std::exception_ptr error;
        Story get_return_object() { return Story(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        void unhandled_exception() { error = std::current_exception(); }
        struct FinalAwaiter {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) noexcept {
                return ended.promise().then;
            }
            void await_resume() noexcept {}
        };
        FinalAwaiter final_suspend() noexcept { return {}; }
    };

    Story(Story&& other) noexcept : frame_(std::exchange(other.frame_, {})) {}
    // The old frame goes to the other Story, whose destructor ends it.
    Story& operator=(Story&& other) noexcept {
        std::swap(frame_, other.frame_);
        return *this;
    }
    ~Story() {
        if (frame_) frame_.destroy();
    }

    void Begin() { frame_.resume(); }
    bool Done() const { return frame_.done(); }
    /// Throws what the story ended with.
    void Check() const {
        if (frame_.promise().error) std::rethrow_exception(frame_.promise().error);
    }

    bool await_ready() const { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller) {
        // Must be set before the frame runs, since it may finish without suspending.
        frame_.promise().then = caller;
        return frame_;
    }
    T await_resume() {
        Check();
        return frame_.promise().Get();
    }

private:
    explicit Story(std::coroutine_handle<promise_type> frame) : frame_(frame) {}
    std::coroutine_handle<promise_type> frame_;
};

}  // namespace practice
