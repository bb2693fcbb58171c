/*
 * Shows the time left until a given end on a label and calls back once it is reached.
 * StartCountdown ties a RunCountdown task to countdown_, so a new start, StopCountdown or
 * disabling the component ends the running one.
 */
#include "lobby/join/match_entry_discount_countdown_timer.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"

namespace lobby {

using namespace foundation;

const engine::TypeOf<MatchEntryDiscountCountdownTimer> MatchEntryDiscountCountdownTimer::type{
    "Features.MatchEntryDiscount.MatchEntryDiscountCountdownTimer",
    {engine::Optional("remainingTimeLabel", &MatchEntryDiscountCountdownTimer::remainingTimeLabel)}};

std::string MatchEntryDiscountCountdownTimer::FormatRemainingTime(std::int64_t totalSeconds) {
    const int days = Utility::GetRemainedDay(totalSeconds), hours = Utility::GetRemainedHour(totalSeconds);
    const int minutes = Utility::GetRemainedMinute(totalSeconds), seconds = Utility::GetRemainedSecond(totalSeconds);
    // The group for days appears only from one full day on, at the end, where reading from the
    // right begins.
    if (days > 0) return fmt::format("{} : {:02} : {:02} : {:02}", seconds, minutes, hours, days);
    return fmt::format("{:02} : {:02} : {:02}", seconds, minutes, hours);
}

void MatchEntryDiscountCountdownTimer::StartCountdown(std::int64_t discountEndTimeUtc,
                                                      engine::Callback<void()> onDiscountEnded) {
    StopCountdown();
    auto count = RunCountdown(discountEndTimeUtc, std::move(onDiscountEnded));
    count.StopWith(countdown_);
}

engine::Task<> MatchEntryDiscountCountdownTimer::RunCountdown(std::int64_t end, engine::Callback<void()> ended) {
    for (bool over = false; !over;) {
        // Measured against the clock in each pass, so late wake-ups don't add up. An end already
        // past shows zeros and calls back without any wait.
        const std::int64_t remaining = end - Utility::GetUtcTime(Utility::GetDateTimeUtc());
        over = remaining <= 0;
        if (remainingTimeLabel)
            remainingTimeLabel->SetText(engine::utf8::PersianDigits(FormatRemainingTime(over ? 0 : remaining)));
        if (!over) co_await engine::Seconds(1);
    }
    ended();
}

}  // namespace lobby
