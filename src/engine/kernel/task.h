#pragma once
#include <algorithm>
#include <array>
#include <atomic>
#include <coroutine>
#include <optional>
#include <string_view>
#include <tuple>

#include "engine/kernel/loop.h"

namespace engine {

/// A running coroutine. It is owned by every engine object that it took by reference (`this` first) and is cancelled
/// when one of them ends. Its locals are destroyed at the end of that frame.
class Routine : public Object {
public:
    Waiter Wait() { return {this, Life(), turn_}; }
    bool Waits(std::uint32_t turn) const { return turn == turn_; }
    void Resume(std::uint32_t turn) {
        if (turn == turn_) {
            ++turn_;
            frame_.resume();
        }
    }

protected:
    template <class A> void Bind(A& argument) {
        if constexpr (std::is_base_of_v<Object, A>) {
            const_cast<std::remove_const_t<A>&>(argument).AddDependent(*this);
            bound_ = true;
        }
    }
    void Free() override { frame_.destroy(); }
    std::coroutine_handle<> frame_;
    std::uint32_t turn_ = 0;
    bool bound_ = false, finished_ = false;
};

/// A task's result, shared between its producer and all copies of the task.
struct OutcomeBase {
    bool done = false, seen = false;
    std::exception_ptr error;
    std::vector<Waiter> waiting;
    Ref<Routine> routine;

    void Finish(std::exception_ptr failure = nullptr) {
        if (std::exchange(done, true)) return;
        error = failure;
        for (auto& waiter : std::exchange(waiting, {}))
            waiter.Wake();
    }
    void RethrowError() {
        seen = true;
        if (error) std::rethrow_exception(error);
    }
    ~OutcomeBase() {
        if (error && !seen) LogException("task that nobody awaited", error);
    }
};
template <class T> struct Outcome : OutcomeBase {
    std::optional<T> value;
};
template <> struct Outcome<void> : OutcomeBase {};

/// Work that has started. `co_await` returns its result or throws its error; the caller always resumes from the frame
/// loop, on the main thread. A task may be copied, kept and awaited more than once. A result that can't be copied goes
/// to the first await, and later ones throw.
template <class T = void> class [[nodiscard("co_await the task, keep it, or call Forget()")]] Task {
public:
    explicit Task(std::shared_ptr<Outcome<T>> outcome) : outcome_(std::move(outcome)) {}

    /// Lets the work continue unawaited; an error is logged.
    void Forget() const {}
    void Stop() const {
        if (outcome_->routine) outcome_->routine->Retire();
    }
    void StopWith(Object& other) const {
        if (outcome_->routine) other.AddDependent(*outcome_->routine);
    }
    bool Done() const { return outcome_->done; }
    /// Awaits success or failure without throwing.
    Task<> Finished() const;

    /// Who awaits it holds a copy, so a member that keeps the task may be replaced or cleared meanwhile.
    Task operator co_await() const { return *this; }
    bool await_ready() const { return Done(); }
    template <class P> void await_suspend(std::coroutine_handle<P> caller) const {
        AddPruned(outcome_->waiting, caller.promise().Wait(),
                  [](auto& w) { return w.life.Alive() && w.routine->Waits(w.turn); });
    }
    T await_resume() const {
        outcome_->RethrowError();
        if constexpr (std::is_copy_constructible_v<T>) {
            return *outcome_->value;
        } else if constexpr (!std::is_void_v<T>) {
            if (!outcome_->value) throw std::logic_error("the task's result can't be copied and was already taken");
            return *std::exchange(outcome_->value, std::nullopt);
        }
    }

private:
    std::shared_ptr<Outcome<T>> outcome_;
};

/// The producer's side of a task: completes it once, from any thread. Dropping the last copy cancels the task.
template <class T = void> class Completion {
public:
    Task<T> Result() const { return Task<T>(source_->outcome); }
    /// True for the first call only.
    template <class... V> bool Set(V... value) const {
        return source_->Finish([value...](Outcome<T>& o) {
            if constexpr (sizeof...(V) > 0) o.value.emplace(value...);
            o.Finish();
        });
    }
    bool Fail(std::exception_ptr error) const {
        return source_->Finish([error](Outcome<T>& o) { o.Finish(error); });
    }

private:
    struct Source {
        std::shared_ptr<Outcome<T>> outcome = std::make_shared<Outcome<T>>();
        std::atomic<bool> used = false;
        template <class F> bool Finish(F finish) {
            if (used.exchange(true)) return false;
            if (Loop::OnMainThread())
                finish(*outcome);
            else
                Loop::Post([outcome = outcome, finish] { finish(*outcome); });
            return true;
        }
        ~Source() {
            Finish([](Outcome<T>& o) { o.Finish(std::make_exception_ptr(Cancelled())); });
        }
    };
    std::shared_ptr<Source> source_ = std::make_shared<Source>();
};

template <class T> class PromiseBase : public Routine {
public:
    Task<T> get_return_object() {
        outcome_->routine = this;
        return Task<T>(outcome_);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    void unhandled_exception() { outcome_->Finish(std::current_exception()); }

    /// A routine that finished frees itself; one that was stopped while running is freed at the end of the frame.
    struct FinalAwaiter {
        bool ended;
        bool await_ready() noexcept { return ended; }
        void await_suspend(std::coroutine_handle<>) noexcept {}
        void await_resume() noexcept {}
    };
    FinalAwaiter final_suspend() noexcept {
        if (!outcome_->done)
            outcome_->Finish(std::make_exception_ptr(std::logic_error("a coroutine ended without co_return")));
        finished_ = Alive();
        if (finished_) Retire();
        return {finished_};
    }

protected:
    void OnRetire() override {
        if (finished_) return;
        outcome_->Finish(std::make_exception_ptr(Cancelled()));
        Bury::Push(*this);
    }
    std::shared_ptr<Outcome<T>> outcome_ = std::make_shared<Outcome<T>>();
};
template <class T> struct Promise : PromiseBase<T> {
    template <class U> void return_value(U&& value) {
        this->outcome_->value.emplace(std::forward<U>(value));
        this->outcome_->Finish();
    }
};
template <> struct Promise<void> : PromiseBase<void> {
    void return_void() { outcome_->Finish(); }
};

/// Parameters that cannot dangle while the coroutine sleeps: engine objects by reference (they end it), all else by
/// value and none of it a pointer, a view or an unbound function.
template <class X> constexpr bool kBound = false;
template <class S> constexpr bool kBound<Callback<S>> = true;
template <class X>
concept UnboundFunction = !std::is_empty_v<X> && !kBound<X> && requires { &X::operator(); };
template <class A, class X = std::remove_cvref_t<A>>
concept SafeParameter =
    (std::is_reference_v<A> ? std::is_base_of_v<Object, X> || std::is_empty_v<X>
                            : !std::is_pointer_v<X> && !std::is_same_v<X, std::string_view> && !UnboundFunction<X>);

}  // namespace engine

template <class T, class... A> struct std::coroutine_traits<engine::Task<T>, A...> {
    struct promise_type : engine::Promise<T> {
        template <class... B> explicit promise_type(B&... arguments) {
            static_assert((engine::SafeParameter<A> && ...),
                          "A coroutine takes engine objects by reference and all else by value: no pointers, "
                          "no string_view, engine::Callback instead of std::function or a lambda. It is a method of "
                          "an engine object, a free function, or a lambda without captures.");
            this->frame_ = std::coroutine_handle<promise_type>::from_promise(*this);
            (this->Bind(arguments), ...);
            if (!this->bound_) engine::Loop::Get().AddDependent(*this);
        }
    };
};

namespace engine {

/// A moment on one of the clocks.
class [[nodiscard("co_await it")]] Moment {
public:
    Moment(Timers& clock, double seconds) : clock_(&clock), due_(clock.now + seconds) {}
    bool Done() const { return clock_->Passed(due_); }
    bool await_ready() const { return false; }
    template <class P> void await_suspend(std::coroutine_handle<P> caller) const {
        clock_->Add(due_, caller.promise().Wait());
    }
    void await_resume() const {}

private:
    Timers* clock_;
    double due_;
};
inline Moment Seconds(double seconds) { return {Loop::Get().game, seconds}; }
inline Moment RealSeconds(double seconds) { return {Loop::Get().real, seconds}; }

/// A fixed point of the frame.
class [[nodiscard("co_await it")]] FramePoint {
public:
    explicit FramePoint(std::vector<Waiter>& waiters) : waiters_(&waiters) {}
    bool await_ready() const { return false; }
    template <class P> void await_suspend(std::coroutine_handle<P> caller) const {
        waiters_->push_back(caller.promise().Wait());
    }
    void await_resume() const {}

private:
    std::vector<Waiter>* waiters_;
};
inline FramePoint NextFrame() { return FramePoint(Loop::Get().nextFrame); }
inline FramePoint EndOfFrame() { return FramePoint(Loop::Get().endOfFrame); }

/// `co_await WhenAny(response, Seconds(15))` returns the index of the first that is done.
template <class... W> class [[nodiscard("co_await it")]] WhenAny {
public:
    explicit WhenAny(W... what) : what_(std::move(what)...) {}
    bool await_ready() const { return await_resume() < sizeof...(W); }
    template <class P> void await_suspend(std::coroutine_handle<P> caller) const {
        std::apply([&](auto&... w) { (w.await_suspend(caller), ...); }, what_);
    }
    std::size_t await_resume() const {
        const auto done = std::apply([](auto&... w) { return std::array{bool(w.Done())...}; }, what_);
        return std::size_t(std::ranges::find(done, true) - done.begin());
    }

private:
    std::tuple<W...> what_;
};

template <class T> Task<> Task<T>::Finished() const {
    return [](Task<T> task) -> Task<> {
        try {
            co_await task;
        } catch (...) {}
    }(*this);
}

/// Polls once a frame.
inline Task<> Until(Callback<bool()> ready) {
    while (!ready())
        co_await NextFrame();
}

/// Awaits all, then returns the results in order or throws the first error.
template <class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    for (auto& task : tasks)
        co_await task.Finished();
    std::vector<T> results;
    for (auto& task : tasks)
        results.push_back(co_await task);
    co_return results;
}
inline Task<> WhenAll(std::vector<Task<>> tasks) {
    for (auto& task : tasks)
        co_await task.Finished();
    for (auto& task : tasks)
        co_await task;
}

}  // namespace engine
