#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "matchside/feedback/match_feedback_config.h"

namespace matchside {

/// One option in the popup's grid. Both tabs use the same cells.
class MatchFeedbackOptionItemView final : public engine::Component {
public:
    static const engine::TypeOf<MatchFeedbackOptionItemView> type;
    /// The fallback shows until the option's own icon has loaded, and when it has none.
    void Bind(const MatchFeedbackOption& option, const engine::Sprite& fallbackIcon, bool selected,
              engine::Color pickTint, engine::Callback<void()> clicked);
    void SetSelected(bool selected);
    void Punch();
    void PlayEnter(double delay, double fromX);
    void OnDisable() override { StopEnter(); }

private:
    void StopEnter();

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Graphic> background;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> label;
    engine::Ref<engine::Node> tick, body;
    engine::Ref<engine::CanvasGroup> group;
    engine::Tween enter_, punch_;
};

}  // namespace matchside
