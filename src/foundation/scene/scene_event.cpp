/*
 * Runs the operations that templates list as text, splitting each into a node path and an
 * operation.
 */
#include "foundation/scene/scene_event.h"

#include "engine/kernel/record.h"

namespace foundation {

void SceneEvent::Raise(engine::Node& from) const {
    const engine::Ref<engine::Node> node = &from;
    // Loops over a copy, as an operation may change or destroy the event itself; the Ref shows
    // whether the node still exists.
    for (const std::string& operation : std::vector(operations)) {
        if (!node) return;
        engine::Guarded("scene event", [&] {
            // Looks for the colon before the bracket only: "../Glow:Play(a:b)" splits at index 7,
            // and the argument keeps its own colon.
            const auto colon = operation.substr(0, operation.find('(')).rfind(':');
            if (colon == operation.npos)
                engine::RunOperation(*node, operation);
            else
                engine::RunOperation(node->At(operation.substr(0, colon)), operation.substr(colon + 1));
        });
    }
}

void Read(const engine::Json& from, SceneEvent& to, engine::Node&) { engine::ReadValue(from, to.operations); }

void Read(const engine::Json& from, NamedSceneEvent& to, engine::Node& at) {
    to.name = from[0].String();
    Read(from[1], to.event, at);
}

void RaiseNamed(std::vector<NamedSceneEvent> events, const std::optional<std::string>& name, engine::Node& from) {
    for (auto& entry : events)
        if (!name || entry.name == *name) entry.event.Raise(from);
}

}  // namespace foundation
