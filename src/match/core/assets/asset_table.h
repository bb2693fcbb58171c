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

/// A picture that is loaded when it is shown, and not with the entry that names it.
class ArtPicture {
public:
    ArtPicture() = default;
    ArtPicture(const engine::Json& entry, const char* part) : name_(entry.Get(part, "")) {}
    operator engine::Sprite() const { return name_.empty() ? engine::Sprite() : engine::Sprite::Named(name_); }
    explicit operator bool() const { return !name_.empty(); }
    std::shared_ptr<const engine::Texture> Texture() const { return engine::Sprite(*this).texture; }
    /// Has another thread decode it, for a moment that comes soon.
    void Prepare() const;

private:
    std::string name_;
};

/// The entry's picture or figure, or an empty one.
engine::Sprite SpriteIn(const engine::Json& entry, const char* part);
std::shared_ptr<const engine::SkeletonData> SkeletonIn(const engine::Json& entry);

}  // namespace match
