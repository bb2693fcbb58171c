#include "match/core/entry/ending.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/in_match_reconnect.h"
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
    if (!PostMatchWindow::Get().IsEnded) InMatchReconnect::ReturnToTalk();
    return true;
}

void EndPostMatchWindow() {
    if (PostMatchWindow::Get().IsEnded) return;
    PostMatchWindow::MarkEnded();
    if (auto* result = MatchObjects::TryFind<ResultScreen>()) result->OnPostMatchWindowEnded();
    foundation::Raise(PostMatchWindowEnded());
    foundation::LogInfo("[GameEnd] post-match window ended; staying on the finish screen");
}

GameEndPresenter::GameEndPresenter() { PostMatchWindow::Reset(); }

void GameEndPresenter::Present(const FinishGameResponse&) {
    PostMatchWindow::NoteMatchWasOver(foundation::Utility::GetDateTimeUtc());
}

void GameEndPresenter::Present(const GameEnded&) {
    if (!IsAtResult()) return ForgetAndLeave();
    EndPostMatchWindow();
}

void CancelGamePresenter::Present(const CancelGameNotification& cancelled) {
    using enum GeneralGamePlayTextKey;
    const bool playsElsewhere = cancelled.CancelReason == cancel_reasons::kPlaysElsewhere;
    if (!playsElsewhere && IsAtResult()) return EndPostMatchWindow();
    PostMatchWindow::MarkEnded();  // the server may close the connection now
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
