/*
 * Loads the lucky wheel, opens its popup and sends the player's spin. OpenWheel fetches the wheel
 * and the next spin time, and opens the popup only if the wheel has rewards. A spin uses the id of
 * the wheel loaded last, and its answer is turned into a WheelSpin that says what the popup should
 * tell. The next spin time is shared state, renewed by the time request and by the spin's own
 * answer.
 */
#include "rewards/wheel/lucky_wheel_manager.h"

#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/util/utility.h"
#include "net/http/send_once.h"
#include "rewards/ads/earned_claims.h"
#include "rewards/result/late_claim.h"
#include "rewards/wheel/popup_lucky_wheel_presenter.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using namespace foundation;

namespace rewards {
namespace {

// Read from the spin's answer and from the player's list of wheels alike, so either value may be
// absent.
struct SpinState {
    std::optional<int> claimedReward;
    std::optional<int> deadline;
    bool isPrizeLost = false;  // with the answer that named it
    FIELDS((claimedReward, "reward.id"), (deadline, "next_spin_time"))
};

struct GetRewardsPopupLuckyWheelRequest : net::Request<GetRewardsPopupLuckyWheelResponseDto> {
    GetRewardsPopupLuckyWheelRequest() : Request(GET, "/api/lucky_wheel/") {}
};
struct GetSingleClaimedRewardPopupLuckyWheelRequest : net::Request<SpinState> {
    explicit GetSingleClaimedRewardPopupLuckyWheelRequest(int wheel)
        : Request(GET, Path("/api/lucky_wheel/{}/spin/", wheel)) {}
};
struct GetNextAvailableSpinTimePopupLuckyWheelRequest : net::Request<std::vector<SpinState>> {
    GetNextAvailableSpinTimePopupLuckyWheelRequest() : Request(GET, "/api/player/lucky_wheel/") {}
};

}  // namespace

void RewardsListDto::AfterRead(const Json& from) {
    // Only the first item counts. Without one, the fields keep their values.
    if (!from["items"].IsList() || from["items"].Size() == 0) return;
    Amount = int(from["items"][0].Get("amount", 0.0));
    Name = from["items"][0].Get("name", "");
    ImageUrl = from["items"][0]["currency"].Get("image_url", "");
}

void LuckyWheelManager::OpenWheel() {
    // A second tap while the wheel is still loading starts nothing new.
    if (!opening_ || opening_->Done()) opening_ = LoadAndOpen();
}

Task<> LuckyWheelManager::LoadAndOpen() {
    if (!co_await GetRewardsFromServer()) {
        constexpr int kUnavailable = 503;
        ui::Popup_Message::Show({.Title = ui::MessagePopupTitleAndContentContainer::title_DataError,
                                 .Content = ui::TroubleOf({.status = kUnavailable}).text,
                                 .Kind = ui::DialogKind::Error});
        co_return;
    }
    Popups().CloseAllClosablePopup();
    Popups().OpenPopup<Popup_LuckyWheelPresenter>()->Setup();
    Raise(analytics::VisitLuckyWheel(), this);
}

Task<bool> LuckyWheelManager::GetRewardsFromServer() {
    ui::Loading loading(Texts::Get("busy.wheel"));
    auto request = GetRewardsPopupLuckyWheelRequest().Send();
    // Started before the first answer is awaited, so the two requests run side by side.
    auto time = GetNextAvailableSpinTimeFromServer();
    auto response = co_await request;
    co_await time;  // without an answer the time that was known last holds
    if (!response || response->RewardPackages.empty()) co_return false;
    wheel_ = *response;
    co_return true;
}

Task<bool> LuckyWheelManager::GetNextAvailableSpinTimeFromServer() {
    auto response = co_await GetNextAvailableSpinTimePopupLuckyWheelRequest().Send();
    // An empty list means no deadline and stores 0, while a failed request leaves the old time in
    // place.
    if (response) *nextSpinTime_ = response->empty() ? 0 : response->front().deadline.value_or(0);
    co_return bool(response);
}

bool LuckyWheelManager::IsSpinOpen() const { return net::IsStillOpen(spin_); }

Task<bool> LuckyWheelManager::IsSpinDue() {
    ui::Loading loading(Texts::Get("busy.wheel"));
    co_await GetNextAvailableSpinTimeFromServer();
    co_return GetNextSpinTimeSpan() <= TimeSpan::zero();
}

Task<WheelSpin> LuckyWheelManager::GetSingleClaimedRewardFromServer() {
    // The task is kept so that IsSpinOpen can tell whether this spin is still under way.
    spin_ = SendSpin();
    return *spin_;
}

Task<WheelSpin> LuckyWheelManager::SendSpin() {
    using enum WheelSpin::Outcome;
    ui::Loading loading(Texts::Get("busy.prize"));
    // Judges from the player's wheels whether a spin went through: a next spin time in the future
    // says it did. Such a list cannot name the prize, so the result is marked isPrizeLost and ends
    // as Granted.
    const auto findSpun = [](const std::vector<SpinState>& wheels, int) {
        const std::int64_t next = wheels.empty() ? 0 : wheels.front().deadline.value_or(0);
        const bool hasSpun = Utility::GetDateTime(next) > Utility::GetDateTimeUtc();
        return hasSpun ? std::optional(SpinState{.deadline = next, .isPrizeLost = true}) : std::nullopt;
    };
    auto response = co_await net::SendOnce(GetSingleClaimedRewardPopupLuckyWheelRequest(wheel_.Id),
                                           GetNextAvailableSpinTimePopupLuckyWheelRequest(), 0, findSpun);
    // This and the new deadline come before the returns below, so they also apply to a late
    // answer.
    EarnedClaims::Get().Settle(EarnedClaims::kWheelVideo, response);
    if (response && response->deadline) *nextSpinTime_ = *response->deadline;
    if (ToldLateClaim(response)) co_return WheelSpin{Told};
    if (!response) co_return WheelSpin{.outcome = None, .failure = ui::FailureText(response)};
    if (response->isPrizeLost) co_return WheelSpin{Granted};
    // Turns the reward's id into its place on the wheel: with ids 7, 9 and 12, a claimed 9 gives
    // index 1. An id that is not on the wheel gives None without a failure text.
    const auto won = std::ranges::find(GetRewards(), response->claimedReward.value_or(-1), &RewardsListDto::ID);
    if (won == GetRewards().end()) co_return WheelSpin{None};
    co_return WheelSpin{Won, std::size_t(won - GetRewards().begin())};
}

TimeSpan LuckyWheelManager::GetNextSpinTimeSpan() const {
    return Utility::GetDateTime(*nextSpinTime_) - Utility::GetDateTimeUtc();
}

}  // namespace rewards
