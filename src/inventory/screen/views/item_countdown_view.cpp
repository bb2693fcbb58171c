/*
 * Counts down the time left of a loan and hides the item at its end. Begin sets up the view and
 * starts a CountdownTimer, whose coroutine reports the remaining time once a second and then the
 * expiry. Both callbacks can come before Begin returns, so the view's state has to be ready before
 * the timer starts.
 */
#include "inventory/screen/views/item_countdown_view.h"

#include "engine/kernel/type.h"
#include "foundation/util/utility.h"

using namespace engine;
using foundation::DateTime;
using foundation::TimeSpan;

namespace inventory {
namespace {

Task<> RunCountdown(Lifetime&, DateTime endTime, CountdownTimer::Tick onTick, Callback<void()> onExpired) {
    for (;;) {
        // Computed anew from the clock in each round, so late wake-ups don't add up. The clamp
        // makes the end exactly zero, which the test below relies on; a past end time gives one
        // tick of zero and then the expiry.
        const TimeSpan remaining = std::max(TimeSpan(), endTime - foundation::Utility::GetDateTimeUtc());
        onTick(remaining);
        if (remaining == TimeSpan()) break;
        co_await RealSeconds(1);
    }
    onExpired();
}

}  // namespace

void CountdownTimer::Start(DateTime endTime, Tick onTick, Callback<void()> onExpired) {
    // Ends the lifetime of the previous countdown, so one timer doesn't run two.
    Stop();
    RunCountdown(running_, endTime, std::move(onTick), std::move(onExpired)).Forget();
}

const TypeOf<ItemCountdownView> ItemCountdownView::type{
    "Features.Inventory.Framework.Views.Item.ItemCountdownView",
    {Optional("visibilityRoot", &ItemCountdownView::visibilityRoot), Optional("label", &ItemCountdownView::label),
     Optional("bannerImage", &ItemCountdownView::bannerImage), Optional("iconImage", &ItemCountdownView::iconImage),
     Optional("itemRoot", &ItemCountdownView::itemRoot)}};

void ItemCountdownView::Begin(const ItemExpiry& expiry, const TimerVisual& timer) {
    // Comes before the loan test, or a view reused for an ordinary item would go on ticking for
    // the old one.
    StopCountdown();
    isActive_ = expiry.IsLoanItem();
    SetVisible(isActive_);
    if (!isActive_) return;
    // A missing picture leaves the one already in the view.
    if (bannerImage && timer.Banner) bannerImage->sprite = timer.Banner;
    if (iconImage && timer.Icon) iconImage->sprite = timer.Icon;
    // Has to come last: for a loan that is already over, OnCountdownExpired runs within this call,
    // and a later SetVisible would show the countdown again. `EndTime` is read on the strength of
    // IsLoanItem.
    timer_->Start(*expiry.EndTime, {this, &ItemCountdownView::SetText}, {this, &ItemCountdownView::OnCountdownExpired});
}

std::string ItemCountdownView::Format(TimeSpan remaining) {
    using namespace foundation::Utility;
    // Fractions are cut off, so 59.9 seconds read as 59. For 183845 seconds the result is
    // "2:03:04:05".
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(remaining).count();
    const std::string clock = fmt::format("{:02}:{:02}:{:02}", GetRemainedHour(seconds), GetRemainedMinute(seconds),
                                          GetRemainedSecond(seconds));
    const int days = GetRemainedDay(seconds);
    return days > 0 ? fmt::format("{}:{}", days, clock) : clock;
}

void ItemCountdownView::SetText(TimeSpan remaining) {
    if (label) label->SetText(Format(remaining));
}

void ItemCountdownView::SetVisible(bool isVisible) {
    // The label is switched by itself when there is no root; with neither, nothing happens.
    if (visibilityRoot)
        visibilityRoot->SetActive(isVisible);
    else if (label)
        label->GetNode().SetActive(isVisible);
}

void ItemCountdownView::OnCountdownExpired() {
    // Keeps a later SetSelected(false) from bringing the finished countdown back.
    isActive_ = false;
    SetVisible(false);
    if (itemRoot) itemRoot->SetActive(false);
}

}  // namespace inventory
