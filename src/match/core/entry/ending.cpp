#include "match/core/entry/ending.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "match/core/entry/leaving.h"
#include "match/core/texts/general_game_play_text_key.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/views/message_dialog_view.h"
#include "match/transport/contract/cancel_reasons.h"
#include "match/transport/flowlog/flow_logger.h"

namespace match {
namespace {

void ForgetAndLeave() {
    MatchDataCleaner::CleanMatch();
    MetaNavigator::NavigateToMeta();
}

}  // namespace

bool IsAtResult() {
    auto* result = MatchObjects::TryFind<ResultScreen>();
    return PostMatchWindow::Get().IsEnded || (result && result->HasStartedFinishFlow());
}

bool StayAtResult() {
    if (!IsAtResult()) return false;
    PostMatchWindow::MarkEnded();
    if (auto* result = MatchObjects::TryFind<ResultScreen>()) result->OnPostMatchWindowEnded();
    return true;
}

GameEndPresenter::GameEndPresenter() { PostMatchWindow::Reset(); }

void GameEndPresenter::Present(const GameEnded&) {
    if (!StayAtResult()) return ForgetAndLeave();
    foundation::Raise(PostMatchWindowEnded(), this);
    foundation::LogInfo("[GameEnd] post-match window ended; staying on the finish screen");
}

void CancelGamePresenter::Present(const CancelGameNotification& cancelled) {
    using enum GeneralGamePlayTextKey;
    PostMatchWindow::MarkEnded();  // the server may close the connection now
    const bool playsElsewhere = cancelled.CancelReason == cancel_reasons::kPlaysElsewhere;
    if (playsElsewhere)
        foundation::SetData<foundation::ClientGuid>("");  // a lost connection must not win the seat back
    MessageDialogBuilder{.Title = GetText(playsElsewhere ? PlaysElsewhereTitle : CancelGameTitle),
                         .Message = GetText(playsElsewhere ? PlaysElsewhereDescription : CancelGameDescription),
                         .Kind = playsElsewhere ? ui::DialogKind::Notice : ui::DialogKind::Error,
                         .Buttons = {{GetText(Confirm), ButtonAssetIdentifier::Green,
                                      [] {
                                          FlowLogger::AddLogToState(FlowLogger::StepsName::GamePlay,
                                                                    "[Failed] canceled game");
                                          ForgetAndLeave();
                                      }}}}
        .Show();
}

}  // namespace match
