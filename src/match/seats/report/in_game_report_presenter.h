#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/phases/current_phase.h"
#include "match/roles/popups/toast.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "match/seats/report/in_game_report_view.h"

namespace match {

/// Reports the player at a seat to the main server. A reason serves once against a player in a match, and a report
/// keeps the next one against the same player waiting for a while.
class InGameReportPresenter final : public engine::Object {
public:
    engine::Task<> Present(int playerLogicalId);

private:
    /// What has been reported against one player.
    struct History {
        std::set<int> disabledOptions;
        std::optional<DateTime> lastReportAt;
        bool isSending = false;
    };
    using Form = engine::Ref<InGameReportView>;

    void OnSubmit(InGameReportView& form, int reportedId);
    void AskForClaimedRole(Form form, const SubmitReportDto& report);
    bool CanReportOrToastCooldown(int reportedId);
    /// The form may close meanwhile, with its phase.
    engine::Task<> SendRequest(Form form, SubmitReportDto report);
    void Toast(const std::string& key, const std::vector<std::string>& arguments = {});

    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    std::map<int, History> histories_;  // by id on the main server
    int newestRequest_ = 0;             // only its response opens a form
};

}  // namespace match
