/*
 * Darkens the screen and lifts one button above the dark by its sorting order, with a pulsing glow
 * and a word beside it. Show builds the panel, remembers the button's scale and sorting, and
 * starts the tweens. AfterFrame keeps the glow on the button and ends the highlight once the
 * button is gone. Dispose only destroys the node; OnDestroy then calls Restore, so the button is
 * put back whichever way the highlight ends.
 */
#include "account/progress/forced_start_highlight.h"

#include "engine/view/graphics.h"

using namespace engine;

namespace account {

const TypeOf<ForcedStartHighlight> ForcedStartHighlight::type{"Features.LayerThree.SignupReward.ForcedStartHighlight",
                                                              {}};

namespace {

constexpr int kDimOrder = 5;       // above the home scene, below its popups
constexpr double kHaloSize = 1.6;  // times the button's width
constexpr double kBreathSeconds = 0.6;

// The tuple holds references, so one function serves both ways: assigning to it sets all three
// fields of the canvas, and copying it into a plain tuple saves them.
auto Sorting(Canvas& canvas) { return std::tie(canvas.own_order, canvas.layer, canvas.order); }
Tween Forever(Tween tween) { return tween.SetLoops(-1, Rounds::BackAndForth).SetRealTime(); }

/// Twice as large as the screen, so that no edge shows.
Node& AddDim(Node& overlayRoot) {
    Node& dim = overlayRoot.AddChild("ForcedStartHighlight");
    dim.rect.anchorMin = {-0.5, -0.5};
    dim.rect.anchorMax = {1.5, 1.5};
    dim.rect.Stretch();
    Panel& dark = dim.Add<Panel>();
    dark.style = "plain";
    dark.color = {0, 0, 0, 0.7};
    Sorting(dim.Add<Canvas>()) = std::tuple(true, "Default", kDimOrder);
    return dim;
}

}  // namespace

ForcedStartHighlight& ForcedStartHighlight::Show(Node& button, Node& overlayRoot) {
    auto& highlight = AddDim(overlayRoot).Add<ForcedStartHighlight>();
    // This has to come before AddGlow, which places the glow by the target and the scale that are
    // stored here.
    highlight.LiftAboveDim(button);
    highlight.AddGlow();
    return highlight;
}

void ForcedStartHighlight::LiftAboveDim(Node& button) {
    constexpr double kBreathScale = 1.07;
    target_ = &button;
    targetOriginalScale_ = button.rect.scale;
    // Must be asked before FindOrAdd, after which the button has a canvas in either case.
    addedTargetCanvas_ = !button.Find<Canvas>();
    targetCanvas_ = &button.FindOrAdd<Canvas>();
    savedSorting_ = Sorting(*targetCanvas_);
    Sorting(*targetCanvas_) = std::tuple(true, "Default", kDimOrder + 1);
    breatheTween_ =
        Forever(Tween::Scale(button, targetOriginalScale_ * kBreathScale, kBreathSeconds).SetEase(Ease::InOutSine));
}

void ForcedStartHighlight::AddGlow() {
    constexpr double kBrightestAlpha = 0.85;
    constexpr double kLargestScale = 1.12;
    halo_ = &GetNode().AddChild("Glow");
    Image& picture = halo_->Add<Image>();
    picture.sprite = Sprite::Named("glow");
    picture.color = {1, 0.84, 0.38, 0.35};
    picture.catches_touches = false;
    word_ = &GetNode().AddChild("Word");
    Label& word = word_->Add<Label>();
    word.SetLook("title");
    word.SetKey("home.start_here");
    word_->rect.SetSize({900, 100});
    PlaceGlow();

    Sequence pulse(*halo_);
    // Fade and growth run side by side and take as long as the button's breath: 0.6 seconds there
    // and 0.6 back, with the alpha between 0.35 and 0.85.
    pulse.Append(Tween::Fade(picture, kBrightestAlpha, kBreathSeconds).SetEase(Ease::InOutSine));
    pulse.Join(Tween::Scale(*halo_, {kLargestScale, kLargestScale}, kBreathSeconds).SetEase(Ease::InOutSine));
    haloTween_ = Forever(pulse);
}

void ForcedStartHighlight::AfterFrame(double) {
    if (target_)
        PlaceGlow();
    else
        Dispose();
}

/// The button may lie on another canvas, and breathes: the glow keeps to where it is, as large as it is at rest.
void ForcedStartHighlight::PlaceGlow() {
    const Area button = target_->rect.Local();
    auto here = [&](Vec2 corner) { return ScreenToLocal(GetNode(), LocalToScreen(*target_, corner)); };
    const Vec2 low = here({button.x, button.y});
    const Vec2 high = here({button.Right(), button.Top()});
    constexpr double kWordAbove = 270;
    word_->rect.SetLocalPosition({(low.x + high.x) / 2, high.y + kWordAbove});
    // The corners are measured with the breathing scale, and this factor takes it out again. A
    // button of width 100 at scale 1 measures 107 at the peak, and 107 * (1 / 1.07) is 100. The
    // glow is then 1.6 times as wide and 2.56 times as high as the button. A scale of zero would
    // divide by zero, so it counts as 1.
    const double breath = target_->rect.scale.x > 0 ? targetOriginalScale_.x / target_->rect.scale.x : 1;
    halo_->rect.SetLocalPosition((low + high) * 0.5);
    halo_->rect.SetSize((high - low) * Vec2{kHaloSize, kHaloSize * kHaloSize} * breath);
}

void ForcedStartHighlight::Dispose() { GetNode().Destroy(); }

void ForcedStartHighlight::Restore() {
    // The tweens go first, or the breathing could overwrite the scale that is restored below.
    haloTween_.Kill();
    breatheTween_.Kill();
    if (!target_) return;
    target_->rect.scale = targetOriginalScale_;
    if (addedTargetCanvas_)
        targetCanvas_->Destroy();
    else if (targetCanvas_)
        Sorting(*targetCanvas_) = savedSorting_;
    // Makes a second call do nothing.
    target_ = nullptr;
}

}  // namespace account
