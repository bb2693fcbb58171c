#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/roles/popups/toast.h"
#include "match/seats/report/in_game_report_view.h"
#include "match/seats/report/in_game_reports.h"

namespace match {

/// Reports the player at a seat to the main server. A reason serves once against a player in a match, and a report
/// keeps the next one against the same player waiting for a while.
class InGameReportPresenter final : public engine::Object {
public:
    /// Opens the form at once. Its reasons follow.
    engine::Task<> Present(int playerLogicalId);

private:
    using Form = engine::Ref<InGameReportView>;

    InGameReportView& OpenForm(int playerLogicalId, int reportedId);
    void OnSubmit(InGameReportView& form, int reportedId);
    void AskForClaimedRole(Form form, const SubmitReportDto& report);
    bool CanReportOrToastCooldown(int reportedId);
    void Send(Form form, const SubmitReportDto& report);
    void Toast(const std::string& key, const std::vector<std::string>& arguments = {});

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    Form form_;  // the last one
};

}  // namespace match
