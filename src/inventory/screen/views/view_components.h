#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

// Small parts of the inventory's views.
namespace inventory {

/// Fades its node, whose controls work only while it can be seen. On an inactive node a fade does nothing.
class CanvasGroupFader final : public engine::Component {
public:
    static const engine::TypeOf<CanvasGroupFader> type;

    void ShowInstant() { HideInstant(1); }
    void HideInstant(double alpha = 0);
    void FadeIn(engine::Callback<void()> onComplete = {}) { FadeTo(1, std::move(onComplete)); }
    void FadeOut(engine::Callback<void()> onComplete = {}) { FadeTo(0, std::move(onComplete)); }

    double fadeDuration = 0.2;
    bool disableInteractionWhenHidden = true;

private:
    void FadeTo(double alpha, engine::Callback<void()> onComplete);
    void Apply(double alpha);
    engine::Tween fade_;
};

/// A dark layer that stays under a list's moving content.
class DimOverlayFollow final : public engine::Component {
public:
    static const engine::TypeOf<DimOverlayFollow> type;

    void FadeIn() { canvasGroup->FadeIn(); }
    void FadeOut() { canvasGroup->FadeOut(); }
    void HideInstant() { canvasGroup->HideInstant(); }
    void AfterFrame(double) override;

    engine::Ref<engine::Node> dimOverlay;
    engine::Ref<engine::Node> content;
    engine::Ref<CanvasGroupFader> canvasGroup;
    double yOffset = 0;
};

/// Wobbles or pulses its node without end, to invite a touch.
class IdleMotion final : public engine::Component {
public:
    static const engine::TypeOf<IdleMotion> type;

    void Restart(double delay = 0);
    void Rewind();

    double degrees = 0;
    double growth = 0;
    double period = 1;  // seconds

private:
    engine::Tween motion_;
};

struct ViewLifetime {
    /// Throws Cancelled when a load has outlived the view that it was to fill.
    static void EnsureAlive(const engine::Component& owner, const engine::Ref<engine::Node>& parent) {
        if (!owner.Alive() || !parent) throw Destroyed();
    }

    struct Destroyed : engine::Cancelled {
        const char* what() const noexcept override {
            return "Inventory view was destroyed before loading finished; view creation cancelled.";
        }
    };
};

}  // namespace inventory
