#pragma once
#include "engine/kernel/world.h"
#include "foundation/services/service_locator.h"

namespace match {

/// All that the features of the running match have made, in the order of their list. It belongs to the match's scene,
/// and all in it ends with that.
class MatchObjects final : public engine::Object {
public:
    MatchObjects() { current_ = this; }

    template <class T> T& Add(engine::Own<T> object) {
        T& added = *object;
        made_.push_back(std::move(object));
        return added;
    }

    /// The first object of the match that is a T, or else a service of the game, or else something in the scene; or
    /// null.
    template <class T> static T* TryFind() {
        MatchObjects* match = current_.Get();
        if (!match) return nullptr;
        for (auto& object : match->made_)
            if (auto* found = dynamic_cast<T*>(object.get())) return found;
        if (auto* found = foundation::ServiceLocator::TryFind<T>()) return found;
        return engine::World::Get().Find<T>(true);
    }

private:
    template <class T> friend class Needs;
    static void Missing(const std::type_info& type);
    void OnRetire() override {
        while (!made_.empty())
            made_.pop_back();
    }  // users before what they use

    std::vector<engine::Own<engine::Object>> made_;
    static engine::Ref<MatchObjects> current_;
};

/// A member through which an object of the match reaches another. It is found while its owner is made:
///
///     Needs<GameServer> server;
///     Needs<MatchScreen> screen;
template <class T> class Needs : public engine::Ref<T> {
public:
    Needs() : engine::Ref<T>(MatchObjects::TryFind<T>()) {
        if (!*this) MatchObjects::Missing(typeid(T));
    }
};

}  // namespace match
