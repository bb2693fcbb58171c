#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"

namespace matchside {

/// Five stars to tap, in the row and in the popup. Each child is a button with the images Glow and Fill.
class MatchFeedbackStars final : public engine::Component {
public:
    static const engine::TypeOf<MatchFeedbackStars> type;
    engine::Event<int> tapped;  // 1 to 5
    void ShowRating(int rating);
    /// One wave over the stars.
    void AddPulse(engine::Sequence& sequence);
    void ResetPulse();
    void Punch();
    void OnCreate() override;

private:
    double pulseScale = 1.18, pulseStagger = 0.12;
};

}  // namespace matchside
