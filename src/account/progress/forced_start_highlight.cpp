#include "account/progress/forced_start_highlight.h"

#include "engine/view/graphics.h"

using namespace engine;

namespace account {

const TypeOf<ForcedStartHighlight> ForcedStartHighlight::type{"Features.LayerThree.SignupReward.ForcedStartHighlight",
                                                              {}};

namespace {

constexpr int kDimOrder = 5;  // above the home scene, below its popups
constexpr double kHaloSize = 1.6, kBreath = 0.6;

auto Sorting(Canvas& canvas) { return std::tie(canvas.own_order, canvas.layer, canvas.order); }
Tween Forever(Tween tween) { return tween.SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth).SetRealTime(); }

}  // namespace

ForcedStartHighlight& ForcedStartHighlight::Show(Node& button, Node& overlay_root) {
    Node& dim = overlay_root.AddChild("ForcedStartHighlight");
    dim.rect.anchor_min = {-0.5, -0.5};
    dim.rect.anchor_max = {1.5, 1.5};
    dim.rect.Stretch();
    Panel& dark = dim.Add<Panel>();
    dark.style = "plain";
    dark.color = {0, 0, 0, 0.7};
    Sorting(dim.Add<Canvas>()) = std::tuple(true, "Default", kDimOrder);

    auto& highlight = dim.Add<ForcedStartHighlight>();
    highlight.target = &button;
    highlight.targetOriginalScale = button.rect.scale;
    highlight.addedTargetCanvas = !button.Find<Canvas>();
    highlight.targetCanvas = &button.FindOrAdd<Canvas>();
    highlight.savedSorting = Sorting(*highlight.targetCanvas);
    Sorting(*highlight.targetCanvas) = std::tuple(true, "Default", kDimOrder + 1);

    Node& glow = dim.AddChild("Glow");
    highlight.halo = &glow;
    Image& picture = glow.Add<Image>();
    picture.sprite = Sprite::Named("glow");
    picture.color = {1, 0.84, 0.38, 0.35};
    picture.catches_touches = false;
    highlight.PlaceGlow();
    highlight.breatheTween = Forever(Tween::Scale(button, highlight.targetOriginalScale * 1.07, kBreath));
    Sequence pulse(glow);
    pulse.Append(Tween::Fade(picture, 0.85, kBreath).SetEase(Ease::InOutSine))
        .Join(Tween::Scale(glow, {1.12, 1.12}, kBreath).SetEase(Ease::InOutSine));
    highlight.haloTween = pulse.SetLoops(-1, Rounds::BackAndForth).SetRealTime();
    return highlight;
}

void ForcedStartHighlight::AfterFrame(double) {
    if (target)
        PlaceGlow();
    else
        Dispose();
}

/// The button may lie on another canvas, and breathes: the glow keeps to where it is, as large as it is at rest.
void ForcedStartHighlight::PlaceGlow() {
    const Area button = target->rect.Local();
    auto here = [&](Vec2 corner) { return ScreenToLocal(GetNode(), LocalToScreen(*target, corner)); };
    const Vec2 low = here({button.x, button.y}), high = here({button.Right(), button.Top()});
    const double breath = target->rect.scale.x > 0 ? targetOriginalScale.x / target->rect.scale.x : 1;
    halo->rect.SetLocalPosition((low + high) * 0.5);
    halo->rect.SetSize((high - low) * Vec2{kHaloSize, kHaloSize * kHaloSize} * breath);
}

void ForcedStartHighlight::Dispose() { GetNode().Destroy(); }

void ForcedStartHighlight::Restore() {
    haloTween.Kill();
    breatheTween.Kill();
    if (!target) return;
    target->rect.scale = targetOriginalScale;
    if (addedTargetCanvas)
        targetCanvas->Destroy();
    else if (targetCanvas)
        Sorting(*targetCanvas) = savedSorting;
    target = nullptr;
}

}  // namespace account
