/*
 * Shows a skeleton or a sticker on one SkeletonGraphic and fits it into fitBounds when that is
 * set. Setup and ShowSticker clear the former state and fill asset_, the latter once the sticker
 * has been drawn; Play and ApplyAnimationFirstFrame then need its animation name. Measured areas
 * go through SetPose into previewPose_, from which a resize can fit again without measuring.
 */
#include "inventory/cosmetics/animation_vorn_view.h"

#include "inventory/cosmetics/cosmetic_spine.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;

namespace inventory {

const TypeOf<AnimationVornView> AnimationVornView::type{
    "Infrastructure.Views.AnimationVornView",
    {Field("content", &AnimationVornView::content), Field("spine", &AnimationVornView::spine),
     Optional("fitBounds", &AnimationVornView::fitBounds)}};

void AnimationVornView::OnEnable() {
    // Bounds may still be missing when Setup asks for them, so each update tries again until
    // previewPose_ is set.
    spine->updated.Add(&WhileEnabled(), [this] { CapturePose(); });
    Fit();
}

void AnimationVornView::Show() {
    Fit();
    content->SetActive(true);
}

void AnimationVornView::Reset() {
    asset_ = {};
    previewPose_.reset();
    fitPlayback_ = false;
    spine->frozen = false;
    // Removes only a material that Play has put in.
    if (std::exchange(appliedMaterial_, false)) spine->material.reset();
}

void AnimationVornView::Setup(SpineAsset asset) {
    // A sticker still loading could otherwise be drawn over the new skeleton.
    StickerView::CancelSticker(*spine);
    Reset();
    asset_ = std::move(asset);
    spine->SetData(asset_.SkeletonDataAsset);
    CapturePose();
}

void AnimationVornView::ShowSticker(const std::string& stickerId, Frames frames) {
    Reset();
    auto onApplied = [this, frames](const assets::CosmeticVisual& sticker) { OnStickerDrawn(sticker, frames); };
    // With fitBounds this view moves the artwork itself, so the slot mustn't centre it as well.
    StickerView::SetSticker(*spine, stickerId, {.onApplied = {this, onApplied}, .centerInSlot = !fitBounds});
}

void AnimationVornView::OnStickerDrawn(const assets::CosmeticVisual& sticker, Frames frames) {
    // A plain picture leaves asset_ empty, and a later Play then stops for want of a name.
    if (!sticker.IsSpine()) return;
    asset_ = {sticker.Id, sticker.SkeletonDataAsset, spine->Playing(), sticker.Material};
    if (frames == Frames::FirstOnly)
        ApplyAnimationFirstFrame();
    else
        SetPose(fitPlayback_ ? CosmeticSpine::AnimationBounds(*spine) : CosmeticSpine::DrawnBounds(*spine));
}

void AnimationVornView::Play() {
    spine->SetEnabled(true);
    spine->frozen = false;
    // Set before the name is checked: if Play comes while a sticker is loading, OnStickerDrawn
    // still learns to fit it by all poses.
    fitPlayback_ = bool(fitBounds);
    if (asset_.AnimationName.empty() || !spine->Play(asset_.AnimationName)) return;
    if (asset_.SpineMaterial) {
        spine->material = asset_.SpineMaterial;
        appliedMaterial_ = true;
    }
    SetPose(CosmeticSpine::AnimationBounds(*spine));
}

void AnimationVornView::ApplyAnimationFirstFrame() {
    if (asset_.AnimationName.empty()) return;
    spine->Stop();  // so that nothing is mixed in
    if (!spine->Play(asset_.AnimationName, /*loop=*/false)) return;
    SetPose(CosmeticSpine::DrawnBounds(*spine));
    Pause();
}

std::optional<std::string> AnimationVornView::WhyCannotBuildSkeleton(const SkeletonData* skeleton) {
    if (!skeleton) return "the skeleton data asset is null";
    if (skeleton->CanBuild()) return std::nullopt;
    return "could not build skeleton data for '" + skeleton->name + "': " + skeleton->Problem();
}

void AnimationVornView::CapturePose() {
    // The first captured pose stays, so the fit doesn't shift while the animation moves.
    if (fitBounds && !previewPose_) SetPose(CosmeticSpine::DrawnBounds(*spine));
}

void AnimationVornView::SetPose(std::optional<Area> pose) {
    // An empty pose makes Fit do nothing and lets CapturePose measure at a later update.
    previewPose_ = pose;
    Fit();
}

void AnimationVornView::Fit() {
    if (fitBounds && previewPose_) CosmeticSpine::FitInRect(spine->GetNode(), *fitBounds, *previewPose_, FitFill);
}

}  // namespace inventory
