/*
 * Lays a square sign over a picture that is loading or has failed. FindOrMake in the header reuses
 * the sign of that kind or makes and builds one; Show then brings it to the front, sizes it and
 * starts its animation. The kinds differ in what Build adds, and the tappable one also passes
 * clicks on.
 */
#include "assets/images/picture_sign.h"

#include "assets/images/avatar_loading_spinner_config.h"
#include "engine/motion/tween.h"
#include "engine/view/indicators.h"
#include "engine/view/layout.h"

using namespace engine;

namespace assets {

static constexpr AvatarLoadingSpinnerConfig kConfig;

double PictureSign::SizeFor(Vec2 picture) { return kConfig.SizeFor(picture); }

Node& PictureSign::MakeNode(Node& picture, const char* name) {
    Node& node = picture.AddChild(name);
    node.rect.Stretch();
    node.Add<LayoutElement>().ignore = true;
    return node;
}

void PictureSign::Show() {
    GetNode().MakeLast();
    GetNode().SetActive(true);
    Fit();
    AnimateIn();
}

void PictureSign::Fit() {
    const double size = SizeFor(GetNode().rect.Size());
    for (auto& sign : GetNode().Children())
        sign->rect.SetSize({size, size});
}

void LoadingSpinner::Build() { GetNode().AddChild("Spinner").Add<Spinner>().seconds = kConfig.secondsPerTurn; }

void LoadingSpinner::AnimateIn() {
    constexpr double kDelaySeconds = 0.1;
    constexpr double kFadeSeconds = 0.2;
    auto& spinner = *GetNode().FindBelow<Spinner>();
    // Show can come again during a fade, and the old tween would go on raising the alpha through
    // the new delay.
    Tween::Kill(spinner);
    spinner.render_alpha = 0;
    Tween::FadeRender(spinner, 1, kFadeSeconds).SetDelay(kDelaySeconds).SetRealTime();
}

void PictureSign::AddArrows() {
    Node& badge = GetNode().AddChild("Arrows");
    auto& panel = badge.Add<Panel>();
    panel.style = "button.close";
    panel.catches_touches = false;
    Node& arrows = badge.AddChild("Picture");
    // Anchors at 0.2 and 0.8 with no extra size give the arrows 60 percent of the badge: 30 in a
    // badge of 50.
    arrows.rect.anchorMin = {0.2, 0.2};
    arrows.rect.anchorMax = {0.8, 0.8};
    arrows.rect.sizeDelta = {};
    auto& picture = arrows.Add<Image>();
    picture.sprite = Sprite::Named(kConfig.icon);
    picture.catches_touches = false;
}

void RetryIcon::Build() {
    GetNode().Add<TouchArea>();
    AddArrows();
}

void RetryIcon::OnClick(Touch& touch) {
    // The parent is fetched before the event, whose handlers may change the tree. The search for
    // the button starts at the picture, beyond this sign.
    Ref<Node> picture = GetNode().Parent();
    tapped.Raise();
    if (auto* below = picture ? picture->FindAbove<PressHandler>() : nullptr) below->OnClick(touch);
}

}  // namespace assets
