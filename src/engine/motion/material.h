#pragma once
#include "engine/draw/color.h"

namespace engine {

/// How a skeleton's pictures are drawn, apart from the colour of its graphic.
struct Material {
    Color tint;  // multiplies; its alpha counts
    bool operator==(const Material&) const = default;
};

inline void Read(const Json& from, std::optional<Material>& to, Node&) { to = Material{Color::Parse(from.String())}; }

}  // namespace engine
