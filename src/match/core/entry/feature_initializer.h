#pragma once
#include "match/core/entry/match_objects.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

/// How one feature of the match is built.
struct FeatureInitializer {
    std::string name;
    engine::Object& (*make)(MatchObjects& match);
    engine::Task<> (*begin)(engine::Object& feature);  // null when there is nothing to wait for
    bool optional = false;
};

/// A feature is a default-constructed object that finds its dependencies through `Needs` and receives the listed
/// messages. For asynchronous set-up it has a `Task<> Initialize()`.
template <class T, class... Messages> FeatureInitializer Feature() {
    FeatureInitializer feature;
    feature.name = engine::TypeName(typeid(T));
    feature.name.erase(0, feature.name.rfind(':') + 1);
    feature.make = [](MatchObjects& match) -> engine::Object& {
        T& made = match.Add(engine::Make<T>());
        PresenterRegistry::Register<Messages...>(&made);
        return made;
    };
    feature.begin = nullptr;
    if constexpr (requires(T& made) { made.Initialize(); })
        feature.begin = [](engine::Object& made) { return static_cast<T&>(made).Initialize(); };
    return feature;
}

/// The match goes on when this one fails. Any other ends it before it has begun.
inline FeatureInitializer Optional(FeatureInitializer feature) {
    feature.optional = true;
    return feature;
}

/// The features of a match in the order in which they are built: dependencies first.
struct FeatureInitializerRepository {
    std::vector<FeatureInitializer> FeatureInitializers;
};

}  // namespace match
