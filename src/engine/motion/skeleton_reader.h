#pragma once
#include "engine/motion/atlas.h"
#include "engine/motion/skeleton_data.h"

namespace engine {

/// Fills a figure from its JSON form. Throws when that can't be, with the reason.
class SkeletonReader {
public:
    /// The attachments' pictures: atlas regions, or with `art` also the game's sprites, each as its own page.
    struct Pictures {
        Atlas atlas;
        std::vector<std::shared_ptr<const Texture>> textures;  // of the pages; may be missing
        bool art = false;
        std::optional<Atlas::Region> Find(const std::string& name);
        /// What is kept of the region, as it is stored.
        Sprite Cut(const Atlas::Region& region) const;
    };
    SkeletonReader(SkeletonData& to, Pictures& pictures) : to_(to), pictures_(pictures) {}
    void Read(const Json& json);
    /// The whole figure is one picture.
    static void MakeStill(SkeletonData& to, const Pictures& pictures, std::string problem);

private:
    using Data = SkeletonData;
    void ReadBones(const Json& from);
    void ReadSlots(const Json& from);
    void ReadSkin(const std::string& name, const Json& slots, const Json& skins);
    void ReadRegion(const Json& from, const Atlas::Region& region, Data::Attachment& to);
    void ReadMesh(const Json& from, const Atlas::Region& region, int bone, Data::Attachment& to);
    void CheckMeshes() const;
    void ReadAnimation(const std::string& name, const Json& from);
    void ReadBoneTimelines(const Json& timelines, int bone, Data::Animation& to);
    void ReadSlotTimelines(const Json& timelines, int slot, Data::Animation& to);
    void AddChanges(const Json& keys, int slot, Data::Animation& to);
    void ReadBending(const Json& skins, Data::Animation& to);
    std::vector<int> ReadOrder(const Json& offsets);
    /// One track for each of the values; `members` are what they are called in a key.
    struct Value {
        Data::Channel channel;
        const char* member;
        double fallback;
    };
    void AddTracks(const Json& keys, int target, const std::vector<Value>& values, Data::Animation& to);
    enum class Channels { Rgb, Rgba };
    void AddColors(const Json& keys, int slot, const char* member, Channels channels, Data::Animation& to);
    void ReadCurve(const Json& curve, const Json& key, std::size_t value, const Data::Key& next, Data::Key& to) const;
    int Bone(const std::string& name) const;
    int Slot(const std::string& name) const;

    SkeletonData& to_;
    Pictures& pictures_;
    int version_ = 0;  // of the editor that wrote the file; 0 when it was written by hand
};

}  // namespace engine
