// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/type.h"

namespace foundation {

/// An event whose listeners a template names: a list of operations, each as "Close" (on the nearest component that has
/// it, from this node upwards) or as "../Glow:Play" (from that node upwards). Some take an argument: "Play(Glow)".
struct SceneEvent {
    std::vector<std::string> operations;
    /// An operation that fails is logged, and the others still run.
    void Raise(engine::Node& from) const;
};
void Read(const engine::Json& from, SceneEvent& to, engine::Node&);

/// In a template: ["name", ["operation", ...]]. A name may come several times in a list of these.
struct NamedSceneEvent {
    std::string name;
    SceneEvent event;
};
void Read(const engine::Json& from, NamedSceneEvent& to, engine::Node& at);

/// Raises the events of that name in their order; without a name, all of them.
void RaiseNamed(std::vector<NamedSceneEvent> events, const std::optional<std::string>& name, engine::Node& from);

using BooleanVornEvent = engine::Event<bool>;
using FloatVornEvent = engine::Event<float>;
using IntVornEvent = engine::Event<int>;
using StringVornEvent = engine::Event<std::string>;

}  // namespace foundation
