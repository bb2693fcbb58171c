/*
 * Declares the view of a single reward and the light behind it. The base view holds the picture,
 * the loan sign and the lights; amount and tier are virtual methods that do nothing there, so a
 * caller can show any reward without asking for its class. Lights and canvas group are public for
 * the animation, while the picture's graphics stay private behind the Show overloads.
 */
#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"
#include "rewards/receiver/view/reward_visuals.h"

namespace rewards {

/// A round light that fades towards its edge.
class RewardGlow final : public engine::Graphic {
public:
    static const engine::TypeOf<RewardGlow> type;
    // The light takes no touches itself, so it can lie over a large area without swallowing a tap.
    RewardGlow() { catches_touches = false; }
    // At 0 or below nothing is drawn; 2 is full strength and higher values look the same.
    double intensity = 0;
    double radius = 0.5;  // as a share of the node's width
    double softness = 2;  // the higher, the sooner it fades
    void Draw(engine::Painter& painter) override;
};

/// One reward on the overlay: its picture in front of its lights, and what its attributes say.
class VornRewardItemView : public engine::Component {
public:
    static const engine::TypeOf<VornRewardItemView> type;

    void ApplyVisual(const RewardVisualData& visual);
    // The task is taken by value, so the coroutine keeps hold of it while it waits.
    engine::Task<> ReplaceWithLatePicture(engine::Task<engine::Sprite> picture);
    // Stays empty for rewards without an amount.
    virtual void ShowAmount(std::int64_t) {}
    void ShowLoanText(const std::string& text);
    // Empty here because any kind of reward may carry the attribute, but only the supporter view
    // has a sign for it.
    virtual void ShowSupporterTier(const std::string&) {}
    // An override has to call this version too.
    virtual void ResetView();

    /// What the animator moves.
    engine::Node& Content() const { return GetNode(); }
    engine::Ref<engine::CanvasGroup> canvasGroup;
    // ResetView makes these four transparent; the glows below are governed by their intensity
    // instead.
    engine::Ref<engine::Image> sunburstLayerOne, sunburstLayerTwo, centerGlow, highlightBurst;
    engine::Ref<RewardGlow> sunburstGlow, highlightBurstGlow;

private:
    // These two exclude each other: using one graphic switches the other off.
    engine::Image& UseIcon();
    engine::SkeletonGraphic& UseSkeleton();
    void Show(const SpriteRewardVisualAsset& asset);
    void Show(const SpineRewardVisualAsset& asset);
    void Show(const StickerRewardVisualAsset& asset);
    void Show(const HandRewardVisualAsset& asset);
    void Show(const EmoteCouponRewardVisualAsset& asset);

    engine::Ref<engine::Image> icon;
    engine::Ref<engine::SkeletonGraphic> skeleton;
    // Switched on and off as a whole by ShowLoanText.
    engine::Ref<engine::Node> loanRoot;
    engine::Ref<engine::Label> loanText;
};

class VornCurrencyRewardItemView final : public VornRewardItemView {
public:
    static const engine::TypeOf<VornCurrencyRewardItemView> type;
    void ShowAmount(std::int64_t amount) override;

private:
    engine::Ref<engine::Label> amountText;
};

// Adds nothing to the base view but a type of its own, under which a template can name it.
class VornAssetRewardItemView final : public VornRewardItemView {
public:
    static const engine::TypeOf<VornAssetRewardItemView> type;
};

class VornSupporterRewardItemView final : public VornRewardItemView {
public:
    static const engine::TypeOf<VornSupporterRewardItemView> type;
    void ShowSupporterTier(const std::string& tierLabel) override;
    void ResetView() override;

private:
    engine::Ref<engine::Node> tierRoot;
    engine::Ref<engine::Label> tierText;
};

}  // namespace rewards
