#include "hosted/popups/popup_cancel_match_survey.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "hosted/popups/report_reasons_presneter.h"
#include "hosted/rules/game_model.h"
#include "hosted/scene/game_play_manager.h"
#include "matchside/reports/report_manager.h"
#include "ui/util/number_text.h"

namespace hosted {

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;
using matchside::ReportedPlayer;
using matchside::ReportManager;
using Survey = Popup_CancelMatchSurveyReport;

namespace {

constexpr double kCancelBadgeSeconds = 0.5;

const PlayerController& SurveyedPlayers() { return GamePlayManager::Strategy()->gameModel.playerController; }

}  // namespace

const TypeOf<Popup_CancelMatchSurvey> Popup_CancelMatchSurvey::type{
    "Features.Hosted.Popup_CancelMatchSurvey",
    {Base<MatchPopup>(), Operation("OnYesPressed", &Popup_CancelMatchSurvey::OnYesPressed),
     Operation("OnNoPressed", &Popup_CancelMatchSurvey::OnNoPressed)}};
const TypeOf<PlayerSelectionPresneter> PlayerSelectionPresneter::type{
    "Features.Hosted.PlayerSelectionPresneter",
    {Field("portrait", &PlayerSelectionPresneter::portrait), Field("checkIcon", &PlayerSelectionPresneter::checkIcon),
     Operation("OnSelectCheckBox", &PlayerSelectionPresneter::OnSelectCheckBox)}};
const TypeOf<Popup_CancelMatchSurveyReport> Popup_CancelMatchSurveyReport::type{
    "Features.Hosted.Popup_CancelMatchSurveyReport",
    {Base<MatchPopup>(), Field("reportsContent", &Survey::reportsContent), Field("noOptions", &Survey::noOptions),
     Field("cancelMatchVotes", &Survey::cancelMatchVotes), Operation("SendButton", &Survey::SendButton)}};
const TypeOf<CancelMatchVotePresenter> CancelMatchVotePresenter::type{"Features.Hosted.CancelMatchVotePresenter",
                                                                      {Base<match::VornView>()}};

void Popup_CancelMatchSurvey::Setup(Callback<void()> onYes) {
    onYes_ = std::move(onYes);
    HoldButtonsBack();
}

void Popup_CancelMatchSurvey::OnYesPressed() {
    if (CloseWithAnswer()) onYes_();
}

void PlayerSelectionPresneter::Setup(const PlayerData& player, Callback<void(bool)> onTicked) {
    GetNode().name = "Accuse_" + std::to_string(player.userId + 1);
    ShowPlayer(*portrait, &player);
    onTicked_ = std::move(onTicked);
}

void PlayerSelectionPresneter::OnSelectCheckBox() {
    checkIcon->SetActive(!checkIcon->ActiveSelf());
    onTicked_(checkIcon->ActiveSelf());
}

void Popup_CancelMatchSurveyReport::Setup(const CancelMatchReportData& prefilled) {
    foundation::Listen<foundation::MatchFinished>(this, [this] { Close(); });
    for (auto& reason : ServiceLocator::Find<ReportManager>().CreateNewCancelledMatchReport())
        if (Contains(Data<foundation::CancelMatchReasonIndex>(), int(reason.code))) AddReasonBlock(reason, prefilled);
    noOptions->SetActive(reportsContent->Children().empty());
    cancelMatchVotes->SetKey("hosted_popups.cancel.votes",
                             {ui::NumberText(std::ssize(SurveyedPlayers().cancelMatchReportsData)),
                              ui::NumberText(Data<foundation::CancelMatchVoteThreshold>())});
}

void Popup_CancelMatchSurveyReport::AddReasonBlock(const matchside::ReportReasonDataModel& reason,
                                                   const CancelMatchReportData& prefilled) {
    Node& block = Templates::Build("Report_Bundle", *reportsContent);
    Node& tiles = block.At("Players");
    auto& row = ReportReasonsPresneter::Create(reason, block, {this, [this, &tiles](int id, bool isSelected) {
                                                                   tiles.SetActive(isSelected);
                                                                   reasons_[id].isTicked = isSelected;
                                                               }});
    row.GetNode().MakeFirst();
    const auto given = prefilled.reports.find(reason.id);
    const bool isGiven = given != prefilled.reports.end();
    if (isGiven) row.OnSelectCheckBox();

    for (auto& seat : SurveyedPlayers().players) {
        const ReportedPlayer player{seat.playerData.userId, seat.playerData.serverId};
        if (player.localId == SurveyedPlayers().myId) continue;
        auto& tile = Templates::Build<PlayerSelectionPresneter>(tiles);
        tile.Setup(seat.playerData, {this, [this, id = reason.id, player](bool isSelected) {
                                         SetPlayerSelected(id, player, isSelected);
                                     }});
        if (isGiven && std::ranges::count(given->second, player.localId, &ReportedPlayer::localId))
            tile.OnSelectCheckBox();
    }
}

void Popup_CancelMatchSurveyReport::SetPlayerSelected(int reason, ReportedPlayer player, bool isSelected) {
    auto& players = reasons_[reason].reportedPlayers;
    std::erase_if(players, [&](auto& other) { return other.localId == player.localId; });
    if (isSelected) players.push_back(player);
}

void Popup_CancelMatchSurveyReport::SendButton() {
    if (SurveyedPlayers().GetMyRole() == RoleList::Default) return ShowReportMessage("GameHasntStartedYet");
    CancelMatchReportData vote{.reporter = SurveyedPlayers().myId};
    for (auto& [id, reason] : reasons_)
        if (reason.isTicked) vote.reports[id] = reason.reportedPlayers;
    if (vote.reports.empty()) return ShowReportMessage("YouMustChooseAnOption");
    if (!CloseWithAnswer()) return;
    ServiceLocator::Find<ReportManager>().SendCancelReportDataToHost(vote);
    foundation::Raise(analytics::ReportButtonPressed(), this);
    SendReports(vote).Forget();
}

/// It goes on behind the table, since the match does too.
Task<> Popup_CancelMatchSurveyReport::SendReports(CancelMatchReportData vote) {
    auto& reports = ServiceLocator::Find<ReportManager>();
    struct Sending {
        matchside::ReportDataModel report;
        ReportedPlayer player;
        Task<bool> isAccepted;
    };
    std::vector<Sending> sendings;
    for (auto& [reason, players] : vote.reports) {
        const matchside::ReportDataModel report{.approvedReasons = {reason}};
        if (players.empty()) reports.SaveReasonList(report, {});
        for (auto& player : players)
            sendings.push_back({report, player, reports.SendData(report, player.serverId)});
    }
    bool anyAccepted = false;
    for (auto& [report, player, isAccepted] : sendings) {
        if (!co_await isAccepted) continue;  // it can be sent again from the seat's flag
        reports.SaveReasonList(report, {player});
        anyAccepted = true;
    }
    if (!sendings.empty()) ShowReportMessage(anyAccepted ? "ReportSubmitted" : "ReportFailed");
}

void CancelMatchVotePresenter::Setup() { Tween::Scale(GetNode(), {1, 1}, kCancelBadgeSeconds).SetEase(Ease::OutBack); }

void CancelMatchVotePresenter::Close() { Tween::Scale(GetNode(), {0, 0}, kCancelBadgeSeconds).SetEase(Ease::InBack); }

}  // namespace hosted
