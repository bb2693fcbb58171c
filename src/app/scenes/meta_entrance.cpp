#include "app/scenes/meta_entrance.h"

#include "engine/kernel/world.h"
#include "lobby/home/state_main.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/navigation/navigation_controller.h"

using namespace engine;

namespace app {

SplashExitView& SplashExitView::Create(std::shared_ptr<const Texture> snapshot) {
    Node& root = World::Get().Lasting().AddChild("Splash exit crossfade");
    root.rect.Stretch();
    root.Add<Canvas>().order = 32000;
    auto& view = root.Add<SplashExitView>();
    view.group = &root.Add<CanvasGroup>();
    view.image_ = &root.AddChild("Splash snapshot");
    view.image_->rect.Stretch();
    view.image_->Add<RawImage>().texture = std::move(snapshot);
    return view;
}

Task<> SplashExitView::Reveal() {
    ui::FrameStep step;
    for (double elapsed = 0; elapsed < RevealSeconds; elapsed += step.Next()) {
        const double share = Eased(Ease::InOutSine, elapsed / RevealSeconds);
        group->alpha = 1 - share;
        image_->rect.scale = Vec2{1, 1} * (1 + RevealPushIn * share);
        co_await NextFrame();
    }
    group->alpha = 0;
}

void MetaEntranceAnimation::Play() {
    World& world = World::Get();
    auto& animation = world.Root().AddChild("MetaEntranceAnimation").Add<MetaEntranceAnimation>();
    animation.Slide(dynamic_cast<Component*>(world.Find<ui::MetaHUDController>()), 1);
    animation.Slide(world.Find<ui::NavigationController>(), -1);
    if (auto* page = world.Find<lobby::State_Main>()) {
        std::vector<Node*> icons;
        for (auto& column : {page->rightSideIconsParent, page->leftSideIconsParent})
            if (column && column->Active())
                for (auto& icon : column->Children())
                    if (icon->Active()) icons.push_back(icon.get());
        animation.Pop(std::move(icons));
    }
    animation.Apply();
}

void MetaEntranceAnimation::Slide(Component* bar, double direction) {
    Node* background = bar ? bar->GetNode().Named("Background") : nullptr;
    if (!background) return;
    const Vec2 rest = background->rect.position,
               start = rest + Vec2{0, (background->rect.Size().y + BarTravelMargin) * direction};
    parts.push_back({background, BarDelay, BarDuration, BarOvershoot,
                     [=](Node& node, double at) { node.rect.position = start + (rest - start) * at; }});
}

/// From the highest down.
void MetaEntranceAnimation::Pop(std::vector<Node*> icons) {
    std::sort(icons.begin(), icons.end(),
              [](Node* a, Node* b) { return a->rect.WorldPosition().y > b->rect.WorldPosition().y; });
    for (std::size_t i = 0; i < icons.size(); ++i)
        parts.push_back({icons[i], IconsDelay + IconStagger * double(i), IconDuration, IconOvershoot,
                         [rest = icons[i]->rect.scale](Node& node, double at) { node.rect.scale = rest * at; }});
}

bool MetaEntranceAnimation::Apply() {
    bool over = true;
    for (auto& part : parts) {
        if (!part.Target) continue;
        const double share = std::clamp((elapsed - part.Delay) / part.Duration, 0., 1.);
        part.Set(*part.Target, Eased(Ease::OutBack, share, part.Overshoot));
        over &= share >= 1;
    }
    return over;
}

void MetaEntranceAnimation::AfterFrame(double) {
    elapsed += step_.Next();
    if (Apply()) GetNode().Destroy();
}

void MetaEntranceAnimation::OnDestroy() {
    for (auto& part : parts)
        if (part.Target) part.Set(*part.Target, 1);
}

}  // namespace app
