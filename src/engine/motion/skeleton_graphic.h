#pragma once
#include "engine/motion/material.h"
#include "engine/motion/skeleton_pose.h"
#include "engine/view/canvas.h"

namespace engine {

inline void Read(const Json& from, std::shared_ptr<const SkeletonData>& to, Node&) {
    to = SkeletonData::Named(from.String());
}

/// Shows an animated skeleton with its origin on the node's pivot. One animation plays at a time.
class SkeletonGraphic : public Graphic {
public:
    static const TypeOf<SkeletonGraphic> type;
    double time_scale = 1;
    bool frozen = false;  // stands still, whatever is played
    bool real_time = false;
    double mix = 0;                    // cross-fade between animations, in seconds
    Vec2 offset;                       // moves what is drawn
    std::optional<Material> material;  // none: the pictures as they are

    /// A new figure in its setup pose, playing its first animation if one is named; without data it shows nothing.
    void SetData(std::shared_ptr<const SkeletonData> data, const std::string& animation = {}, bool loop = true);
    void Clear() { SetData(nullptr); }
    const std::shared_ptr<const SkeletonData>& Data() const { return data_; }
    bool Valid() { return Pose() != nullptr; }  // there is a figure to play with

    /// Plays from the beginning, in place of what plays and waits. False when the figure has no such animation.
    bool Play(const std::string& animation, bool loop = true);
    /// Plays after what plays now: at its end, or so many seconds after its beginning.
    bool Queue(const std::string& animation, bool loop = false, double delay = 0);
    void Stop();  // the figure stays as it is
    void SetToSetupPose();
    std::string Playing() const { return track_ ? track_->animation->name : ""; }  // also after its end, until Stop
    double Time() const { return track_ ? track_->time : 0; }                      // since it began
    void SetTime(double seconds);
    void SetMix(const std::string& from, const std::string& to, double seconds) { mixes_[{from, to}] = seconds; }

    /// Draws from another texture in place of the page's own; null gives that back.
    void SetTexture(std::size_t page, std::shared_ptr<const Texture> texture);
    bool SetSkin(const std::string& name);
    /// Where a bone is in the world. None when there is no such bone.
    std::optional<Vec2> BoneAt(const std::string& name);
    /// Holds a bone at a point of the world from now on. False when there is no such bone.
    bool MoveBone(const std::string& name, Vec2 world);

    /// The bounding box of the current pose, or of all poses of an animation, in the node's space. May be empty.
    Area DrawnBounds();
    Area AnimationBounds(const std::string& animation);

    Event<> updated;           // the pose was worked out anew
    Event<std::string> event;  // one that the animation names
    Event<std::string> ended;  // an animation came to its end, each time if it loops

    void OnCreate() override { Pose(); }
    void AfterFrame(double) override;
    void Draw(Painter& painter) override;
    Area Reach() override { return DrawnBounds().Grown(2); }

private:
    struct Track {
        const SkeletonData::Animation* animation;
        bool loop;
        double time = 0, at = 0;  // at: when the next one begins, as queued
    };
    SkeletonPose* Pose();  // null without a figure
    void StartTrack(Track track);
    void Advance(double seconds);
    void RaiseEvents(const Track& track, double from, double to);
    void UpdatePose();
    /// Takes what it draws from `left`, and draws nothing when that is too little.
    void DrawMesh(Painter& painter, std::size_t slot, Color tint, double magnification, double& left);
    double Clock() const { return (real_time ? Loop::Get().real : Loop::Get().game).now; }

    std::shared_ptr<const SkeletonData> data_;
    std::string first_;  // played as soon as there is a figure
    bool loop_ = true;
    std::optional<SkeletonPose> pose_, before_;  // before_: what it passes from
    double mixed_ = 0, mixing_ = 0;              // of how many seconds
    std::optional<Track> track_;
    std::vector<Track> queue_;
    std::map<std::pair<std::string, std::string>, double> mixes_;
    std::map<std::size_t, std::shared_ptr<const Texture>> textures_;
    std::map<std::size_t, Vec2> held_;  // bones, around the figure's origin
    double clock_ = 0;
    int playCount_ = 0;  // detects a Play or Stop from inside a listener
    bool stale_ = true;
};

}  // namespace engine
