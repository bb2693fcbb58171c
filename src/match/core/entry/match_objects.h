#pragma once
#include "engine/kernel/world.h"
#include "foundation/services/service_locator.h"

namespace match {

/// Owns the running match's features, in the order of their list. They end with the match's scene.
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
    /// In reverse order, so that users end before their dependencies.
    void OnRetire() override {
        while (!made_.empty())
            made_.pop_back();
    }

    std::vector<engine::Own<engine::Object>> made_;
    static engine::Ref<MatchObjects> current_;
};

/// A dependency of a match object, resolved while its owner is constructed:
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
