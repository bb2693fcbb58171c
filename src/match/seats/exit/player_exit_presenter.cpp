#include "match/seats/exit/player_exit_presenter.h"

#include "foundation/data/data_manager.h"
#include "growth/ftue_funnel.h"
#include "match/core/entry/leaving.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/views/message_dialog.h"

using engine::Texts;

namespace match {

const engine::TypeOf<PlayerExitButtonView> PlayerExitButtonView::type{"Vorn.PlayerExitButtonView",
    {engine::Base<VornView>(), engine::Field("button", &PlayerExitButtonView::button)}};

void PlayerExitButtonView::SetOnButtonClickedAction(engine::Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

engine::Task<> PlayerExitPresenter::Present(GeneralResponseModel<PlayerDeathResponse>) {
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(2, PhaseAnnouncerCustomTextKey::YouHaveBeenEliminatedFromGame);
    ShowButton();
}

void PlayerExitPresenter::Present(const RejoinResponseModel<PlayerDeathResponse>&) {
    cleaner_->CleanState<MyVoteOptionState>();
    cleaner_->CleanState<DaySpeakingState>();
    ShowButton();
}

void PlayerExitPresenter::ShowButton() {
    auto& button = screen_->GetOrCreate<PlayerExitButtonView>();
    cleaner_->RegisterViewToGetClean<PlayerExitState>(button);
    button.SetOnButtonClickedAction({this, &PlayerExitPresenter::Ask});
    button.Show();
}

void PlayerExitPresenter::Ask() {
    cleaner_->RegisterViewToGetClean<PlayerExitState>(MessageDialogBuilder{
        .Title = Texts::Get("match_seats.exit.title"), .Message = Texts::Get("match_seats.exit.message"),
        .Buttons = {{Texts::Get("match_seats.exit.leave"), ButtonAssetIdentifier::Red, {this, &PlayerExitPresenter::Leave}},
                    {Texts::Get("match_seats.exit.stay"), ButtonAssetIdentifier::Green, {}}},
        .CanForceClose = true}.Show());
}

void PlayerExitPresenter::Leave() {
    growth::FtueFunnel::OnLeftAfterElimination(foundation::Data<foundation::RiziMatchId>());
    server_->SendRequest(model_->FromMe(ExitGameRequestModel()));
    MatchDataCleaner::CleanMatch();
    MetaNavigator::NavigateToMeta();
}

}  // namespace match
