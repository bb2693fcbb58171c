#include "rewards/daily/daily_reward_feature_controller.h"

#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "foundation/application/look_again.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "rewards/daily/popup_daily_reward.h"
#include "rewards/result/popup_reward_result.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/navigation/back_on_home_page.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using namespace foundation;

namespace rewards::daily {
namespace {

void ShowDailyMessage(const char* key, ui::DialogKind kind) {
    ui::Popup_Message::Show({.Title = Texts::Get("prizes.daily.title"), .Content = Texts::Get(key), .Kind = kind});
}

}  // namespace

void DailyRewardFeatureController::Install() {
    AddServices<DailyRewardContainer, DailyRewardDataGetterRequestService, DailyRewardClaimer,
                DailyRewardFeatureController>();
    // After a failure the home page asks again.
    AddStartupTask({.name = "GetDailyRewardData",
                    .run = Run<&DailyRewardDataGetterRequestService::SendDailyRewardDataGetterRequest>,
                    .attempts = 1});
}

DailyRewardFeatureController::DailyRewardFeatureController() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] { CheckOffer().Forget(); });
    Listen<LookAgain>(this, [this] {
        if (FlagsHolder::Get().IsMainMenuLoaded && !IsToday(*offeredAt_)) CheckOffer().Forget();
    });
    Listen<ui::BackOnHomePage>(this, [this] {
        const bool hasFailed = offeredAt_->empty();  // then the next look offers it, and not each return to the page
        if (!hasFailed) CheckOffer().Forget();
    });
}

bool DailyRewardFeatureController::IsDailyRewardEnabled() const {
    return std::ranges::any_of(std::array{DailyRewardType::Milestone, DailyRewardType::Streak}, [](auto type) {
        const DailyReward* track = ServiceLocator::Find<DailyRewardContainer>().GetDailyReward(type);
        return track && !track->rewardPackages.empty();
    });
}

bool DailyRewardFeatureController::CanOffer() const {
    const bool isBeingClaimed = claim_ && !claim_->Done();
    return !isBeingClaimed && !IsToday(Data<DailyRewardLastClaimTime>()) && IsDailyRewardEnabled() &&
           PlayerSessionSegment::Get().CanShowPostFirstMatchPopups() &&
           ServiceLocator::Find<ui::FeatureActivationService>().IsPopupActive(ui::MetaPopups::DAILY_REWARD);
}

Task<> DailyRewardFeatureController::CheckOffer() {
    const auto turn = Popups().HoldTurn(PopupQueuePriority::DailyReward);
    co_await ServiceLocator::Find<DailyRewardDataGetterRequestService>().LoadForToday();
    const DateTime now = Utility::GetDateTimeUtc();
    LookAgainSignal::Get().RequestAt(std::chrono::floor<std::chrono::days>(now) + std::chrono::days(1));
    if (!CanOffer() || Popups().GetPopup<Popup_DailyReward>()) co_return;
    *offeredAt_ = std::to_string(Utility::GetUtcTime(now));
    Popups().EnqueuePopup<Popup_DailyReward>(PopupQueuePriority::DailyReward, {&AccountLifetime(), [](auto&) {}}, true);
}

Task<bool> DailyRewardFeatureController::Claim(Callback<void()> closePopup) {
    using Outcome = DailyRewardClaim::Outcome;
    const std::string shown = Data<DailyRewardDataCache>();
    co_await ServiceLocator::Find<DailyRewardDataGetterRequestService>().LoadForToday();
    if (Data<DailyRewardDataCache>() != shown) co_return false;  // a day was missed while the popup was open
    Raise(analytics::DailyRewardClaimFunnel(), this);
    claim_ = ServiceLocator::Find<DailyRewardClaimer>().ClaimRewardPackages();
    const DailyRewardClaim claim = co_await *claim_;
    if (claim.outcome == Outcome::Failed) {
        offeredAt_->clear();  // offered again when the network is back
        if (!claim.isTold) ShowDailyMessage("prizes.daily.failed", ui::DialogKind::Error);
        co_return false;
    }
    closePopup();
    if (claim.isTold) co_return true;
    co_await Seconds(Popup_DailyReward::kClaimedSeconds);
    if (claim.outcome == Outcome::AlreadyClaimed) {
        ShowDailyMessage("prizes.daily.already", ui::DialogKind::Notice);
        RefreshWalletAndHud().Forget();
    } else if (!claim.items.empty()) {
        Popups().OpenPopup<Popup_RewardResult>()->Setup(claim.items);
    }
    co_return true;
}

}  // namespace rewards::daily
