#include "match/core/entry/ending.h"

#include "foundation/util/log.h"
#include "match/core/entry/leaving.h"
#include "match/core/texts/general_game_play_text_key.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/views/message_dialog_view.h"
#include "match/transport/flowlog/flow_logger.h"

namespace match {
namespace {

void ForgetAndLeave() {
    MatchDataCleaner::CleanMatch();
    MetaNavigator::NavigateToMeta();
}

}  // namespace

GameEndPresenter::GameEndPresenter() { PostMatchWindow::Reset(); }

void GameEndPresenter::Present(const GameEnded&) {
    auto* result = MatchObjects::TryFind<ResultScreen>();
    if (!result || !result->HasStartedFinishFlow()) return ForgetAndLeave();
    PostMatchWindow::MarkEnded();
    foundation::Raise(PostMatchWindowEnded(), this);
    result->OnPostMatchWindowEnded();
    foundation::LogInfo("[GameEnd] post-match window ended; staying on the finish screen");
}

void CancelGamePresenter::Present(const CancelGameNotification&) {
    using enum GeneralGamePlayTextKey;
    MessageDialogBuilder{.Title = GetText(CancelGameTitle),
                         .Message = GetText(CancelGameDescription),
                         .Kind = ui::DialogKind::Error,
                         .Buttons = {{GetText(Confirm), ButtonAssetIdentifier::Green,
                                      [] {
                                          FlowLogger::AddLogToState(FlowLogger::StepsName::GamePlay,
                                                                    "[Failed] canceled game");
                                          ForgetAndLeave();
                                      }}}}
        .Show();
}

}  // namespace match
