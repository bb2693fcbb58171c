/*
 * Turns a late outcome into a toast, whose text key is "clans.action." plus the action, and after
 * a success reloads wallet and clan without an overlay.
 */
#include "social/clans/screens/common/late_clan_outcome_presenter.h"

#include "engine/device/texts.h"
#include "rewards/result/wallet_refresh.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/toasts/late_outcome.h"

namespace social::clans {
namespace {

/// The clan page follows the load.
engine::Task<> RefreshQuietly() {
    co_await rewards::RefreshWalletAndHud();
    // The load's result decides whether the page needs a push: only a failed load has to ask for a
    // refresh.
    if (co_await ClanDataGetterRequesterService::Get().LoadClan() == ClanLoadResult::Failed) RequestPageRefresh();
}

}  // namespace

LateClanOutcomePresenter::LateClanOutcomePresenter() {
    Notifier<LateClanOutcomeNotifier>().RegisterListener(this, &LateClanOutcomePresenter::Present);
}

void LateClanOutcomePresenter::Present(const LateClanOutcome& outcome) {
    ui::ToastLateOutcome(engine::Texts::Get("clans.action." + outcome.action), outcome.isDone);
    if (outcome.isDone) RefreshQuietly().Forget();
}

}  // namespace social::clans
