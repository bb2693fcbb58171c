#include "engine/kernel/template.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "matchside/feedback/match_feedback_star_row_view.h"

namespace matchside {
namespace {

void PreviewFeedback() {
    constexpr double kPreviewSeconds = 90;
    engine::Node& holder = foundation::Popups().canvas->AddChild("FeedbackPreview");
    holder.rect.Stretch();
    holder.Destroy(kPreviewSeconds);
    auto& row = engine::Templates::Build<MatchFeedbackStarRowView>(holder);
    row.popupHolder = &holder;
    row.Begin("preview", MatchFeedbackConfig::CreateMock(), MatchFeedbackStarRowView::Mode::Preview);
}

void ResetFeedbackCounters() {
    MatchFeedbackDailyLimits::Reset();
    MatchFeedbackHandHint::Reset();
}

const devtools::DevelopmentOptionsDefinition kMatchFeedbackOptions{
    "Features.MatchFeedback.MatchFeedbackDevOptions",
    {{"Match Feedback", "Preview", PreviewFeedback}, {"Match Feedback", "Reset Counters", ResetFeedbackCounters}}};

}  // namespace
}  // namespace matchside
