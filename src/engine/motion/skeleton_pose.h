#pragma once
#include "engine/motion/skeleton_data.h"

namespace engine {

/// A skeleton at one moment.
class SkeletonPose {
public:
    explicit SkeletonPose(std::shared_ptr<const SkeletonData> data);

    /// Returns to the setup pose.
    void Reset();
    /// Resets and takes on a moment of an animation.
    void ApplyAnimation(const SkeletonData::Animation& animation, double time);
    /// Interpolates from another pose of the same skeleton to this one.
    void MixFrom(const SkeletonPose& other, double share);
    /// Its pictures from another skin, where that has them. False when there is no such skin.
    bool SetSkin(const std::string& name);

    struct Bone {
        Vec2 at, scale, shear;
        double turn;
        Affine world;  // from the bone to layout units around the figure's origin
    };
    struct Slot {
        Color color;
        const SkeletonData::Attachment* attachment;  // null: shows nothing
    };
    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<int> order;  // slots from the back to the front

    /// After a change to the bones.
    void UpdateWorld();
    /// Where the corners of the slot's mesh are now.
    std::vector<Vec2> Corners(std::size_t slot) const;
    /// The upright box around all that it shows, or an empty one.
    Area Bounds() const;
    const SkeletonData& Data() const { return *data_; }

private:
    void Bend(const SkeletonData::Bending& bending, double time);
    std::shared_ptr<const SkeletonData> data_;
    const SkeletonData::Skin* skin_ = nullptr;
    std::map<int, std::vector<Vec2>> moves_;  // how far the slots' meshes are bent
};

}  // namespace engine
