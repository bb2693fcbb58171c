#pragma once
#include "engine/draw/sprite.h"

namespace engine {

/// A skeleton: its bones, attachments and animations. Built at run time from untrusted files, and immutable afterwards.
///
/// Unsupported or broken files give a still picture: the largest one they contain.
class SkeletonData {
public:
    struct Files {
        std::string name;
        std::string skeleton;  // JSON; the binary form is not read
        std::string atlas;
        struct Picture {
            std::string name;
            std::shared_ptr<const Texture> texture;
        };
        /// Matched to the atlas pages by name without extension, or else by order.
        std::vector<Picture> pictures;
        double scale = 0.01;  // 0.01 shows a picture of the atlas in its own size
    };
    static std::shared_ptr<const SkeletonData> Build(const Files& files);  // never throws
    /// From resources/skeletons/NAME.json, whose pictures are the game's art by name. Cached.
    static std::shared_ptr<const SkeletonData> Named(const std::string& name);

    bool CanBuild() const { return !slots.empty(); }  // there is something to show
    bool IsStill() const { return still_; }
    const std::string& Problem() const { return problem_; }  // why it is still, or can't be built
    std::vector<std::string> Animations() const;             // in the order of the file
    bool Has(const std::string& animation) const { return Find(animation) != nullptr; }
    double Length(const std::string& animation) const {
        auto* found = Find(animation);
        return found ? found->seconds : 0;
    }

    std::string name;
    std::size_t pages = 0;  // textures it is drawn from
    double units = 1;       // layout units to one of its own

    // What a pose is worked out from.
    enum class Inherit { All, Position, NoTurn, NoScale };  // what a bone takes from its parent
    struct Bone {
        std::string name;
        int parent = -1;  // earlier in the list
        Vec2 at, scale{1, 1}, shear;
        double turn = 0;
        Inherit inherit = Inherit::All;
    };
    /// One picture, lying on a bone or held by the corners of many triangles.
    struct Attachment {
        std::size_t page = 0;
        Color color;
        Sprite sprite;
        Area area;     // where the sprite lies ...
        Affine place;  // ... seen from its bone
        struct Hold {
            int bone;
            Vec2 at;
            double weight;
        };
        std::vector<Hold> holds;
        std::vector<std::size_t> ends;  // of each corner's holds
        std::vector<Vec2> texels;       // of each corner, as shares of the page, y down
        std::vector<std::size_t> triangles;
        bool IsMesh() const { return !triangles.empty(); }
    };
    struct Slot {
        std::string name;
        int bone = 0;
        Color color;
        std::string attachment;  // at first
    };
    struct Skin {
        std::string name;
        std::map<std::pair<int, std::string>, Attachment> attachments;  // by slot and name
    };

    /// A keyframe. Interpolation to the next is linear, stepped or a cubic Bezier curve.
    struct Key {
        double at = 0, value = 0;
        enum { Line, Step, Curve } way = Line;  // to the next key
        Vec2 first, second;
        double To(const Key& next, double time) const;
    };
    enum class Channel { Turn, X, Y, ScaleX, ScaleY, ShearX, ShearY, Red, Green, Blue, Alpha };
    /// `target` is a bone, or a slot for the colour channels.
    struct Track {
        int target;
        Channel channel;
        std::vector<Key> keys;
    };
    struct Change {
        double at;
        std::string attachment;
    };
    struct Order {
        double at;
        std::vector<int> slots;
    };
    /// A mesh deformation: the offset of each hold. The keys' values run from 0 to 1.
    struct Bend : Key {
        std::vector<Vec2> moves;
    };
    struct Bending {
        int slot;
        const Attachment* mesh;
        std::vector<Bend> keys;
    };
    struct Notice {
        double at;
        std::string name;
    };
    struct Animation {
        std::string name;
        double seconds = 0;
        bool shortestTurns = false;
        std::vector<Track> tracks;
        std::vector<std::pair<int, std::vector<Change>>> changes;  // by slot
        std::vector<Order> orders;
        std::vector<Bending> bendings;
        std::vector<Notice> notices;
    };

    const Animation* Find(const std::string& animation) const;  // a still figure has every animation
    const Attachment* Find(const Skin* skin, int slot, const std::string& attachment) const;

    std::vector<Bone> bones;
    std::vector<Slot> slots;  // from the back to the front
    std::vector<Skin> skins;  // the first holds what every skin has
    std::vector<Animation> animations;

private:
    friend class SkeletonReader;
    bool still_ = false;
    std::string problem_;
};

}  // namespace engine
