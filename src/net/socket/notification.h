#pragma once
#include "engine/kernel/callback.h"
#include "foundation/util/log.h"

namespace net {

/// An event that takes one listener of each class: a screen that is opened twice doesn't show everything twice.
template <class... A> class Notification {
public:
    template <class O, class F> void Add(O* owner, F function) {
        std::erase_if(owners_, [](auto& other) { return !other; });
        for (auto& known : owners_)
            if (const engine::Object& other = *known; typeid(other) == typeid(*owner))
                return foundation::LogInfo("RegisterAction : method already exist");
        owners_.push_back(owner);
        event_.Add(owner, std::move(function));
    }
    void Remove(const engine::Object* owner) {
        std::erase_if(owners_, [&](auto& other) { return other.Get() == owner; });
        event_.Remove(owner);
    }
    void Raise(A... args) const { event_.Raise(args...); }

private:
    std::vector<engine::Ref<const engine::Object>> owners_;
    engine::Event<A...> event_;
};

}  // namespace net
