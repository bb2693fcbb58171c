#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/views/match_screen.h"

namespace match {

/// One slot below the header. It shows the number of spectators, the offer to make the match VIP, or both in turn.
class ObserverCountView final : public VornView {
public:
    static const engine::TypeOf<ObserverCountView> type;
    static constexpr auto place = &MatchScreen::header;

    engine::Ref<engine::Button> ctaButton;

    void SetCount(int presentCount);
    void SetCtaLabel(std::string text) { ctaText_ = std::move(text); }
    // A change of either starts the animation again.
    void SetVisible(bool visible);
    void SetCtaAvailable(bool available);
    void ResetView() override;

private:
    enum class Pose { Count, CallToAction };
    void Restart();
    engine::Task<> PlayCallToAction(engine::Lifetime& animation);
    engine::Task<> FlipTo(Pose pose, engine::Lifetime& animation);
    void ShowFlip(Pose target, double progress);
    void ShowPose(Pose pose);

    engine::Ref<engine::Label> countText, ctaLabel;
    engine::Ref<engine::CanvasGroup> countRoot, ctaRoot;

    engine::Lifetime animation_{this};
    std::string ctaText_;
    bool countVisible_ = false, ctaAvailable_ = false;
};

}  // namespace match
