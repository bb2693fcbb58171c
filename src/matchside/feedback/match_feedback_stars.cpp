/*
 * Turns taps on a row of child nodes into ratings and draws a rating back onto them. A child's
 * index sets its rating, its fill and its delay in the animations, so the order of the children
 * matters. ShowRating only draws; whoever listens to `tapped` has to call it.
 */
#include "matchside/feedback/match_feedback_stars.h"

#include "engine/view/button.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace matchside {

const TypeOf<MatchFeedbackStars> MatchFeedbackStars::type{
    "Features.MatchFeedback.MatchFeedbackStars",
    {Field("pulseScale", &MatchFeedbackStars::pulseScale), Field("pulseStagger", &MatchFeedbackStars::pulseStagger)}};

static Image& GlowOf(Node& star) { return *star.At("Glow").Find<Image>(); }

void MatchFeedbackStars::OnCreate() {
    for (auto& star : GetNode().Children())
        star->Find<Button>()->clicked.Add(this, [this, rating = int(star->Index()) + 1] { tapped.Raise(rating); });
}

// A rating of 3 fills indexes 0, 1 and 2; 0 clears them all.
void MatchFeedbackStars::ShowRating(int rating) {
    for (auto& star : GetNode().Children())
        star->At("Fill").SetActive(int(star->Index()) < rating);
}

void MatchFeedbackStars::AddPulse(Sequence& sequence) {
    constexpr double kRise = 0.22;
    for (auto& star : GetNode().Children()) {
        // With the default stagger, the third star starts at 0.24 seconds, peaks at 0.46 and is
        // back in size at 0.74; its glow is gone at 0.86.
        const double start = double(star->Index()) * pulseStagger;
        sequence.Insert(start, Tween::Scale(*star, {pulseScale, pulseScale}, kRise).SetEase(Ease::OutQuad));
        sequence.Insert(start + kRise, Tween::Scale(*star, {1, 1}, 0.28).SetEase(Ease::InOutQuad));
        sequence.Insert(start, Tween::Fade(GlowOf(*star), 0.9, kRise));
        sequence.Insert(start + kRise, Tween::Fade(GlowOf(*star), 0, 0.4));
    }
}

// Stops no tween itself, so the pulse has to be killed before this call.
void MatchFeedbackStars::ResetPulse() {
    for (auto& star : GetNode().Children()) {
        star->rect.scale = {1, 1};
        GlowOf(*star).color.a = 0;
    }
}

void MatchFeedbackStars::Punch() {
    for (auto& star : GetNode().Children())
        Tween::PunchScale(*star, {0.15, 0.15}, 0.3, 6, 0.5).SetDelay(double(star->Index()) * 0.05).SetRealTime();
}

}  // namespace matchside
