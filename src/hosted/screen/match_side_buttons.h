#pragma once
#include "engine/view/graphics.h"
#include "hosted/screen/presenter_base.h"

namespace hosted {

/// In the corners of the panel: asking to cancel the match, with the count of the votes; rating and reporting the
/// game master. What shows follows the model, so a rejoin needs no step of its own.
class MatchSideButtons final : public BasePresenter {
public:
    static const engine::TypeOf<MatchSideButtons> type;

    void OnFrame(double) override;
    void OpenCancelMatchSurveyPopup();
    void OpenGodScorePopup();
    void ShowGodReport();

private:
    engine::Ref<engine::Node> cancelMatchSurveyButton, updateGodScore, godReportOption;
    engine::Ref<engine::Label> cancelVotes;
    std::size_t shownVotes_ = 0;
};

}  // namespace hosted
