#pragma once
#include "hosted/popups/match_popup.h"

// Asking to cancel the match.
namespace hosted {

/// Asks whether the player really wants to.
class Popup_CancelMatchSurvey final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_CancelMatchSurvey> type;

    void Setup(engine::Callback<void()> onYes);
    void OnYesPressed();
    void OnNoPressed() { CloseWithAnswer(); }

private:
    engine::Callback<void()> onYes_;
};

/// A player to tick under a reason.
class PlayerSelectionPresneter final : public engine::Component {
public:
    static const engine::TypeOf<PlayerSelectionPresneter> type;

    void Setup(const PlayerData& player, engine::Callback<void(bool isSelected)> onTicked);
    void OnSelectCheckBox();

private:
    engine::Ref<match::PlayerPortraitView> portrait;
    engine::Ref<engine::Node> checkIcon;
    engine::Callback<void(bool)> onTicked_;
};

/// One reason of the survey, and whom it is about.
struct ReportCaneclMatchDataModel {
    bool isTicked = false;
    std::vector<matchside::ReportedPlayer> reportedPlayers;  // they stay while the reason isn't ticked
};

/// Why, and because of whom. It reports each of them, and sends the vote to the host.
class Popup_CancelMatchSurveyReport final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_CancelMatchSurveyReport> type;

    /// What another player's vote names is ticked from the start.
    void Setup(const CancelMatchReportData& prefilled = {});
    void SendButton();

private:
    void AddReasonBlock(const matchside::ReportReasonDataModel& reason, const CancelMatchReportData& prefilled);
    void SetPlayerSelected(int reason, matchside::ReportedPlayer player, bool isSelected);
    static engine::Task<> SendReports(CancelMatchReportData vote);

    engine::Ref<engine::Node> reportsContent, noOptions;
    engine::Ref<engine::Label> cancelMatchVotes;
    std::map<int, ReportCaneclMatchDataModel> reasons_;  // by the reason's id
};

/// At a seat whose player has voted to cancel.
class CancelMatchVotePresenter final : public match::VornView {
public:
    static const engine::TypeOf<CancelMatchVotePresenter> type;
    void Setup();
    void Close();
};

}  // namespace hosted
