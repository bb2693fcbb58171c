#pragma once
#include "engine/kernel/object.h"

namespace engine {

/// The sum of all swings on one value, and its resting value. A change from outside becomes the new resting value.
/// All that moves a value for a moment (a punch, a shake, a button's press) shares one of these, so that none of them
/// mistakes another's offset for the resting value.
template <class T> struct SwingState {
    static std::shared_ptr<SwingState> Of(LifeMark target, T& value) {
        static std::vector<std::weak_ptr<SwingState>> all;
        for (auto& entry : all)
            if (auto sway = entry.lock(); sway && sway->target == target && &sway->value == &value) return sway;
        auto sway = std::make_shared<SwingState>(SwingState{target, value, value, value, {}});
        AddPruned(all, std::weak_ptr(sway), [](auto& entry) { return !entry.expired(); });
        return sway;
    }
    T Resting() const { return value != left ? value : rest; }
    void Add(T more, bool noneLeft) {
        rest = Resting();
        sum = noneLeft ? T{} : sum + more;
        left = value = rest + sum;
    }
    LifeMark target;
    T& value;
    T rest, left, sum;
    int count = 0;
};

/// One motion's share of the swings on a value.
template <class T> class SwingOffset {
public:
    /// The value without any swing.
    static T Resting(LifeMark target, T& value) { return SwingState<T>::Of(target, value)->Resting(); }

    void Set(LifeMark target, T& value, T offset) {
        const bool rests = offset == T{};
        if (!state_ && rests) return;
        if (!state_) {
            state_ = SwingState<T>::Of(target, value);
            ++state_->count;
        }
        if (rests) --state_->count;
        state_->Add(offset + std::exchange(added_, offset) * -1, state_->count == 0);
        if (rests) state_ = nullptr;
    }

private:
    T added_{};
    std::shared_ptr<SwingState<T>> state_;  // while it swings
};

}  // namespace engine
