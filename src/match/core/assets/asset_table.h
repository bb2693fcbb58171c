#pragma once
#include "engine/kernel/enums.h"
#include "engine/motion/skeleton_data.h"

namespace match {

/// The art and sounds of enum values, from configuration/match_assets.json, by enum and value name.
struct AssetTable {
    static const engine::Json& All();
    static const engine::Json& Group(const std::string& name) { return All()[name]; }
    /// Throws std::out_of_range when the member has none.
    static const engine::Json& Entry(const std::string& group, const std::string& member);
    template <class Key> static const engine::Json& Entry(Key key) {
        const std::string name = engine::TypeName(typeid(Key));
        return Entry(name.substr(name.rfind(':') + 1), engine::EnumName(key));
    }
};

/// The entry's picture or figure, or an empty one.
engine::Sprite SpriteIn(const engine::Json& entry, const char* part);
std::shared_ptr<const engine::SkeletonData> SkeletonIn(const engine::Json& entry);

}  // namespace match
