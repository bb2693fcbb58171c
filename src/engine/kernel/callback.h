#pragma once
#include <functional>

#include "engine/kernel/log.h"
#include "engine/kernel/object.h"

namespace engine {

/// Thrown into a coroutine that awaits a result that will never come. Never logged.
struct Cancelled : std::exception {
    const char* what() const noexcept override { return "cancelled"; }
};

/// A function bound to the object it works on. Once that object is gone a call does nothing, or throws Cancelled where
/// a result is expected.
template <class Signature> class Callback;
template <class R, class... A> class Callback<R(A...)> {
public:
    Callback() = default;
    /// `function` is a lambda or a method of the owner.
    template <class O, class F> Callback(O* owner, F function) : owner_(Ref<O>(owner).Life()) {
        if constexpr (std::is_member_function_pointer_v<F>)
            run_ = [owner, function](A... args) { return (owner->*function)(std::forward<A>(args)...); };
        else
            run_ = std::move(function);
    }
    /// Without an owner, only a function without captures is accepted.
    template <class F> requires std::is_empty_v<F> && std::is_invocable_r_v<R, F, A...>
    Callback(F function) : ownerless_(true), run_(function) {}

    bool Alive() const { return ownerless_ || owner_.Alive(); }
    bool BoundTo(const Object* owner) const { return owner_ == owner->Life(); }
    R operator()(A... args) const {
        if (Alive()) return run_(std::forward<A>(args)...);
        if constexpr (!std::is_void_v<R>) throw Cancelled();
    }

private:
    LifeMark owner_;
    bool ownerless_ = false;
    std::function<R(A...)> run_;
};

/// A list of callbacks, called in order of registration. Raise works on a snapshot: a listener added meanwhile waits
/// for the next event, one removed meanwhile is still called, one whose owner died is not.
template <class... A> class Event {
public:
    void Add(Callback<void(A...)> listener) {
        AddPruned(Writable(), std::move(listener), [](auto& l) { return l.Alive(); });
    }
    template <class O, class F> void Add(O* owner, F function) {
        Add(Callback<void(A...)>(owner, std::move(function)));
    }
    void Remove(const Object* owner) {
        std::erase_if(Writable(), [&](auto& l) { return l.BoundTo(owner); });
    }
    void Clear() { listeners_ = nullptr; }
    void Raise(A... args) const {
        if (auto copy = listeners_)
            for (auto& listener : *copy)
                Guarded("event listener", [&] { listener(args...); });
    }
    std::size_t Size() const { return listeners_ ? listeners_->size() : 0; }

private:
    using List = std::vector<Callback<void(A...)>>;
    List& Writable() {
        if (!listeners_)
            listeners_ = std::make_shared<List>();
        else if (listeners_.use_count() > 1)
            listeners_ = std::make_shared<List>(*listeners_);  // copy on write: Raise is using it
        return *listeners_;
    }
    std::shared_ptr<List> listeners_;
};

}  // namespace engine
