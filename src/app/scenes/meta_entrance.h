#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "ui/util/frame_step.h"

namespace app {

/// A still picture of the loading screen that lies over everything and gives way to the home scene.
class SplashExitView final : public engine::Component {
public:
    static constexpr double RevealSeconds = 0.6, RevealPushIn = 0.05;
    static SplashExitView& Create(std::shared_ptr<const engine::Texture> snapshot);
    engine::Task<> Reveal();

private:
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Node> image_;
};

/// Brings the home scene's bars in from their edges and lets its icons pop up. It ends by itself, with everything in
/// its place.
class MetaEntranceAnimation final : public engine::Component {
public:
    static constexpr double BarDelay = 0.2, BarDuration = 0.55, BarOvershoot = 1.1, BarTravelMargin = 40;
    static constexpr double IconsDelay = 0.35, IconStagger = 0.07, IconDuration = 0.4, IconOvershoot = 1.7;
    static void Play();

    void AfterFrame(double) override;
    void OnDestroy() override;

private:
    struct Part {
        engine::Ref<engine::Node> Target;
        double Delay, Duration, Overshoot;
        std::function<void(engine::Node&, double)> Set;
    };
    void Slide(engine::Component* bar, double direction);
    void Pop(std::vector<engine::Node*> icons);
    bool Apply();

    std::vector<Part> parts;
    double elapsed = 0;
    ui::FrameStep step_;
};

}  // namespace app
