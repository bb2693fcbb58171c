/*
 * Registers two developer commands that open hosted popups without a match being played. The first
 * fills the result popup from three typed numbers, the second just opens the chat.
 */
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/utility.h"
#include "hosted/chat/message_presenter.h"
#include "hosted/popups/popup_match_result.h"

namespace hosted {
namespace {

// A trophy count above zero makes it a win: 30 is a win, 0 and -30 are losses. The stars are left
// at their default of zero, which hides their row.
void ShowSampleMatchResult(int trophies, int coins, int seasonTokens) {
    if (auto* popup = foundation::Popups().OpenPopup<Popup_MatchResult>())
        popup->Setup({.isWin = trophies > 0,
                      .avatarId = foundation::Data<foundation::AvatarID>(),
                      .trophyCount = trophies,
                      .coinCount = coins,
                      .seasonPassRewardCount = seasonTokens,
                      .gameFinishTime = foundation::Utility::GetDateTimeUtc()});
}

const devtools::DevelopmentOptionsDefinition kHostedPopupsDevTool{
    "Hosted.PopupsDevTool",
    {{"Hosted Match", "Show Result", ShowSampleMatchResult, {"trophies", "coins", "seasonTokens"}},
     {"Hosted Match", "Local Chat", [] { foundation::Popups().OpenPopup<ChatPresenter>(); }}}};

}  // namespace
}  // namespace hosted
