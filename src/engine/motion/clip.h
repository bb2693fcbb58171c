#pragma once
#include "engine/motion/tween.h"

namespace engine {

/// A prepared motion of a tree of nodes: how their fields change, and what is announced on the way. Data, from a file
/// of resources/clips or written out in a template:
///
///     {"seconds": 0.4, "wrap": "Once", "ease": "OutCubic",
///      "events": [[0.3, "CardShown"]],
///      "nodes": {
///        "": {"alpha": [[0, 0], [0.2, 1]]},
///        "Panel/Icon": {"scale": [[0, 0.5], [0.3, 1.1], [0.4, 1, "InOutSine"]],
///                       "sprite": [[0, "card-back"], [0.2, "card-face"]]}}}
///
/// A key is [time, value] or [time, value, ease]; the ease leads up to that key, and "Hold" keeps the previous value
/// until then. Fields: at, x, y, size, scale, turn, active, alpha (of a group or a graphic), color, sprite, amount.
/// Without "seconds" a clip ends with its last key.
class Clip {
public:
    enum class Wrap { Once, Loop, BackAndForth };
    struct Key {
        double at = 0;
        std::array<double, 4> value{};
        std::string word;
        Ease ease = Ease::Linear;
        bool hold = false;
    };
    struct Field;
    struct Curve {
        std::string path;
        const Field* field;
        std::vector<Key> keys;
    };
    struct Notice {
        double at;
        std::string name;
    };

    /// By file name without folder and extension. Cached; throws when it is missing or invalid.
    static std::shared_ptr<const Clip> Named(const std::string& name);
    static std::shared_ptr<const Clip> Parse(const Json& json, std::string name = {});

    std::string name;
    double seconds = 0;
    Wrap wrap = Wrap::Once;
    std::vector<Notice> notices;  // by time
    std::vector<Curve> curves;
};

/// A clip with the nodes that it moves, looked up once.
class BoundClip {
public:
    BoundClip() = default;
    /// A path or component that is missing is logged, and the rest still moves.
    BoundClip(std::shared_ptr<const Clip> clip, Node& root);
    const Clip* Get() const { return clip_.get(); }
    void Sample(double time) const;

private:
    struct Target {
        const Clip::Curve* curve;
        Ref<Node> node;
        Ref<Component> component;
    };
    std::shared_ptr<const Clip> clip_;
    std::vector<Target> targets_;
};

}  // namespace engine
