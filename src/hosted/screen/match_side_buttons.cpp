#include "hosted/screen/match_side_buttons.h"

#include "foundation/data/data_manager.h"
#include "hosted/godmode/god_ratings.h"
#include "hosted/rules/game_model.h"
#include "hosted/rules/match_settings.h"
#include "hosted/screen/main_game_presenter_manager.h"
#include "ui/util/number_text.h"

namespace hosted {

using namespace engine;

const TypeOf<MatchSideButtons> MatchSideButtons::type{
    "Features.Hosted.MatchSideButtons",
    {Base<BasePresenter>(), Field("cancelMatchSurveyButton", &MatchSideButtons::cancelMatchSurveyButton),
     Field("updateGodScore", &MatchSideButtons::updateGodScore),
     Field("godReportOption", &MatchSideButtons::godReportOption), Field("cancelVotes", &MatchSideButtons::cancelVotes),
     Operation("OpenCancelMatchSurveyPopup", &MatchSideButtons::OpenCancelMatchSurveyPopup),
     Operation("OpenGodScorePopup", &MatchSideButtons::OpenGodScorePopup),
     Operation("ShowGodReport", &MatchSideButtons::ShowGodReport)}};

void MatchSideButtons::OnFrame(double) {
    auto* manager = GetNode().FindAbove<MainGamePresenterManager>();
    if (!manager) return;
    const GameModel& model = manager->Model();
    const auto& players = model.playerController;
    const bool amIPlaying = !model.isFinished && players.Shape().Player(players.myId);
    const std::size_t votes = players.cancelMatchReportsData.size();
    const bool isOffered = foundation::Data<foundation::CancelMatchActive>() && CancelVotesNeeded() > 0;
    // Who only watches sees the count.
    cancelMatchSurveyButton->SetActive(isOffered && !model.isFinished && (amIPlaying || votes > 0));
    cancelMatchSurveyButton->Find<Button>()->interactable = amIPlaying;
    updateGodScore->SetActive(amIPlaying && players.godId != kNobody);
    godReportOption->SetActive(amIPlaying && players.godId != kNobody);

    if (std::exchange(shownVotes_, votes) != votes)
        cancelVotes->SetKey("hosted_popups.cancel.count",
                            {ui::NumberText(std::int64_t(votes)), ui::NumberText(CancelVotesNeeded())});
}

void MatchSideButtons::OpenCancelMatchSurveyPopup() { MainGamePresenterManager::Find()->OpenCancelMatchSurveyPopup(); }

void MatchSideButtons::OpenGodScorePopup() { MainGamePresenterManager::Find()->OpenGodScorePopup(); }

void MatchSideButtons::ShowGodReport() { RateComponent::Execute("GodReport"); }

}  // namespace hosted
