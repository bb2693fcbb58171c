/*
 * Shows a live instant elimination and then asks the remaining players for their opinion of it.
 * Present greys the seat, waits for the announcement and opens the survey for those who may
 * answer. Both answers lead to the rating popup, and the unfair one also sends a report about the
 * game master in the background.
 */
#include "match/live/master/game_master_eliminations.h"

#include "foundation/data/data_manager.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/message_dialog_view.h"
#include "match/live/master/game_master_dialog_text_key.h"
#include "match/live/master/rate_god_button_presenter.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"
#include "match/seats/report/report_for.h"

using namespace foundation;
using engine::Task;

namespace match {

// Takes the message by value, so that it lives in the coroutine across the wait.
Task<> GameMasterInstantEliminationPresenter::Present(GeneralResponseModel<GameMasterInstantEliminationResponse> live) {
    const int target = live.response.Target;
    seats_->TurnGrey(target);
    co_await eliminations_->Announce({target}, PhaseAnnouncerAssetUniqueIdentifiers::GameMasterInstantElimination);
    // Read after the announcement, because the match may have moved on or ended meanwhile.
    const bool maySay = !model_->IsGameMaster() && !model_->IsSpectator && model_->Phase != Phase::End;
    // The survey names the eliminated player's seat, so an unknown target gets none.
    if (maySay && model_->Players.contains(target)) OpenSurvey(target);
}

void GameMasterInstantEliminationPresenter::OpenSurvey(int eliminated) {
    using Key = GameMasterDialogTextKey;
    auto fair = [] { RateGodPopupView::Open(); };
    auto unfair = [this] {
        RateGodPopupView::Open();
        // Not waited for, so the popup opens without depending on the request.
        ReportAsUnfair().Forget();
    };
    auto& survey =
        MessageDialogBuilder{.Title = GetText(Key::SurveyTitle),
                             .Message = GetText(Key::InstantEliminationSurveyMessage, {SeatNumber(eliminated)}),
                             .Buttons = {{GetText(Key::Confirm), ButtonAssetIdentifier::Green, {this, fair}},
                                         {GetText(Key::Cancel), ButtonAssetIdentifier::Red, {this, unfair}}},
                             .ButtonsLayout = ButtonsLayoutStyle::Vertical,
                             .CanForceClose = true}
            .Show();
    // Ties the dialog to OverSeatsState, so the cleaner can remove it if the player never answers.
    Needs<UIStateCleaner>()->RegisterViewToGetClean<OverSeatsState>(survey);
}

Task<> GameMasterInstantEliminationPresenter::ReportAsUnfair() {
    const auto master = model_->Players.find(model_->GameMasterId);
    // Without a game master among the players there is nobody to report, and it ends without a
    // toast.
    if (master == model_->Players.end()) co_return;
    constexpr double kToastSeconds = 2;
    // The report needs the ServerId, not the id used within the match, hence the lookup above.
    const SubmitReportDto report{.Reported = master->second.ServerId, .Reporter = Data<ID>()};
    // Only a failure is told; a report that went through stays silent.
    if (!co_await SendReportFor(kUnfairReason, report))
        toasts_->Show(engine::Texts::Get("seat_menu.report.failed"), kToastSeconds);
}

}  // namespace match
