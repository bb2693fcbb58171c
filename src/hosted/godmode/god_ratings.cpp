#include "hosted/godmode/god_ratings.h"

#include "engine/device/texts.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "hosted/rules/game_model.h"
#include "hosted/scene/game_play_manager.h"
#include "matchside/reports/report_manager.h"
#include "ui/util/number_text.h"

namespace hosted {

using namespace engine;
using foundation::Popups;

namespace {

constexpr int kLikeScore = 2, kNeutralScore = 1, kDislikeScore = -2;

void ReportGodFor(int reason) {
    auto* strategy = GamePlayManager::Strategy();
    const PlayerModel* me = strategy ? strategy->gameModel.playerController.GetMe() : nullptr;
    if (me) strategy->SendReportGod(me->playerData.uuid, reason);
}

/// Once, to a player who is out of the game.
void OfferOverallScore() {
    auto* strategy = GamePlayManager::Strategy();
    if (!strategy) return;
    auto& players = strategy->gameModel.playerController;
    const bool hasRated = players.hasSentGodScore || players.godScores.contains(players.myId);  // before a restart
    if (players.AmIInGame() || hasRated || !players.Shape().Player(players.myId)) return;
    players.hasSentGodScore = true;
    RateComponent::Execute("GodOverallScore");
}

}  // namespace

const TypeOf<Popup_GodActScore> Popup_GodActScore::type{"Features.Hosted.Popup_GodActScore",
                                                        {Base<MatchPopup>(), Field("text", &Popup_GodActScore::text),
                                                         Operation("OnYesPressed", &Popup_GodActScore::OnYesPressed),
                                                         Operation("OnNoPressed", &Popup_GodActScore::OnNoPressed)}};
const TypeOf<Popup_GodOverallScore> Popup_GodOverallScore::type{
    "Features.Hosted.Popup_GodOverallScore",
    {Base<MatchPopup>(), Field("likeButton", &Popup_GodOverallScore::likeButton),
     Field("neutralButton", &Popup_GodOverallScore::neutralButton),
     Field("dislikeButton", &Popup_GodOverallScore::dislikeButton)}};
const TypeOf<Popup_GodReport> Popup_GodReport::type{
    "Features.Hosted.Popup_GodReport",
    {Base<MatchPopup>(), Field("options", &Popup_GodReport::options),
     Field("reasonCodes", &Popup_GodReport::reasonCodes), Operation("SendButton", &Popup_GodReport::SendButton)}};

void RateComponent::Execute(const std::string& identifier, const std::string& actName, int targetNumber) {
    if (identifier == "GodActScore") {
        if (auto* popup = Popups().OpenPopup<Popup_GodActScore>()) popup->Setup(actName, targetNumber);
    } else if (identifier == "GodOverallScore") {
        if (auto* popup = Popups().OpenPopup<Popup_GodOverallScore>()) popup->Setup();
    } else if (identifier == "GodReport") {
        if (auto* popup = Popups().OpenPopup<Popup_GodReport>()) popup->Setup();
    }
}

void Popup_GodActScore::Setup(const std::string& actName, int targetNumber) {
    text->SetKey("hosted_master.GameplayStaticTexts.godActScoreText", {actName, ui::NumberText(targetNumber)});
    HoldButtonsBack();
}

void Popup_GodActScore::OnYesPressed() {
    if (CloseWithAnswer()) OfferOverallScore();
}

void Popup_GodActScore::OnNoPressed() {
    if (!CloseWithAnswer()) return;
    OfferOverallScore();
    ReportGodFor(int(matchside::ReportCode::UnfairJudgement));
}

void Popup_GodOverallScore::OnCreate() {
    MatchPopup::OnCreate();
    foundation::Listen<foundation::MatchFinished>(this, [this] { Close(); });  // also one that the player has opened
    auto bind = [this](Button& button, int score) {
        button.SetClick(this, [this, score] {
            auto* strategy = GamePlayManager::Strategy();
            if (CloseWithAnswer() && strategy) strategy->SendGodScore(score);
        });
    };
    bind(*likeButton, kLikeScore);
    bind(*neutralButton, kNeutralScore);
    bind(*dislikeButton, kDislikeScore);
}

void Popup_GodReport::Setup() {
    for (auto reason : foundation::ServiceLocator::Find<matchside::ReportManager>().GetReasonsList()) {
        if (!Contains(reasonCodes, int(reason.code))) continue;
        reason.canSelect = true;
        GodReportReasonsPresneter::Create(reason, *options, TickInto(*this, aprrovedReasons_));
    }
}

void Popup_GodReport::SendButton() {
    if (aprrovedReasons_.empty()) return ShowReportMessage("YouMustChooseAnOption");
    if (!CloseWithAnswer()) return;
    std::ranges::for_each(aprrovedReasons_, ReportGodFor);
    Close([] { ShowReportMessage("ReportSubmitted"); });
}

}  // namespace hosted
