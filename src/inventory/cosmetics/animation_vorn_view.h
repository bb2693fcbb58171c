#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "inventory/cosmetics/shared_assets.h"

namespace inventory {

/// Plays a skeleton or a sticker in a frame. With `fitBounds` the artwork is scaled and moved into that rectangle.
class AnimationVornView final : public engine::Component {
public:
    static const engine::TypeOf<AnimationVornView> type;
    static constexpr double FitFill = 0.86;

    void Show();
    void Hide() { content->SetActive(false); }
    void SetScale(double scale) { content->rect.scale = {scale, scale}; }

    /// Shows the skeleton in its setup pose, until Play or ApplyAnimationFirstFrame.
    void Setup(SpineAsset asset);
    enum class Frames { All, FirstOnly };
    void ShowSticker(const std::string& stickerId, Frames frames = Frames::All);

    /// Loops the asset's animation, fitted with all its poses.
    void Play();
    void Pause() { spine->frozen = true; }
    void ApplyAnimationFirstFrame();

    /// Why the skeleton can't be shown; nothing when it can.
    static std::optional<std::string> WhyCannotBuildSkeleton(const engine::SkeletonData* skeleton);

    void OnEnable() override;
    void OnResize() override { Fit(); }

    engine::Ref<engine::Node> content;
    engine::Ref<engine::SkeletonGraphic> spine;
    engine::Ref<engine::Node> fitBounds;

private:
    void Reset();
    void OnStickerDrawn(const assets::CosmeticVisual& sticker, Frames frames);
    void CapturePose();
    void SetPose(std::optional<engine::Area> pose);
    void Fit();

    SpineAsset asset_;
    std::optional<engine::Area> previewPose_;
    bool fitPlayback_ = false;
    bool appliedMaterial_ = false;
};

}  // namespace inventory
