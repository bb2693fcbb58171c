#pragma once
#include "engine/kernel/callback.h"
#include "foundation/util/log.h"

namespace net {

/// Keeps an event to one listener of each class.
class RegisterRemoveAction {
public:
    enum class Change { Add, Remove };

    /// False when a listener of the same class is there already.
    bool Execute(const engine::Object* owner, Change change) {
        std::erase_if(owners_,
                      [&](auto& known) { return !known || (change == Change::Remove && known.Get() == owner); });
        if (change == Change::Remove) return true;
        for (auto& known : owners_) {
            const engine::Object& other = *known;
            if (typeid(other) != typeid(*owner)) continue;
            foundation::LogInfo("RegisterAction : method already exist");
            return false;
        }
        owners_.push_back(owner);
        return true;
    }

private:
    std::vector<engine::Ref<const engine::Object>> owners_;
};

/// An event that takes one listener of each class: a screen that is opened twice doesn't show everything twice.
template <class... A> class Notification {
public:
    template <class O, class F> void Add(O* owner, F function) {
        if (action_.Execute(owner, RegisterRemoveAction::Change::Add)) event_.Add(owner, std::move(function));
    }
    /// For objects of one class of which each waits for something else, such as a group's own messages.
    template <class O, class F> void AddEach(O* owner, F function) { event_.Add(owner, std::move(function)); }
    void Remove(const engine::Object* owner) {
        action_.Execute(owner, RegisterRemoveAction::Change::Remove);
        event_.Remove(owner);
    }
    void Raise(A... args) const { event_.Raise(args...); }

private:
    RegisterRemoveAction action_;
    engine::Event<A...> event_;
};

}  // namespace net
