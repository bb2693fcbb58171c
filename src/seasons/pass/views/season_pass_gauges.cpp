/*
 * Drives the season's gauges: a countdown, a progress bar, a level's bar with its number, and a
 * score that counts up. The countdown and the score run as tasks that write their labels and then
 * sleep. The progress bar can jump or glide to a value, and both paths write the text through one
 * method that remembers the number on display, so the next glide starts from what the player sees.
 * The level's bar hands its filling to that progress bar and adds its own bounce and greying.
 */
#include "seasons/pass/views/season_pass_gauges.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "engine/view/layout.h"
#include "foundation/util/clock_text.h"
#include "foundation/util/utility.h"

using namespace engine;

namespace seasons {
namespace {

// 30 of 100 gives 0.3 and 130 of 100 is held at 1. A total of 0 or less returns full before the
// division is reached.
double FillFraction(int amount, int total) { return total > 0 ? std::clamp(double(amount) / total, 0.0, 1.0) : 1; }

}  // namespace

const TypeOf<SeasonPassCountdown> SeasonPassCountdown::type{
    "Zolvane.SeasonPass.SeasonPassCountdown",
    {Field("days", &SeasonPassCountdown::days), Field("hours", &SeasonPassCountdown::hours),
     Field("minutes", &SeasonPassCountdown::minutes)}};

void SeasonPassCountdown::Start(foundation::DateTime finish) {
    // Ends the earlier count first, or two tasks would write different times to the same labels.
    counting_.End();
    GetNode().Find<HorizontalGroup>()->reverse = Texts::Locale() != "fa";  // rows run from right to left
    Count(finish).StopWith(counting_);
}

Task<> SeasonPassCountdown::Count(foundation::DateTime finish) {
    using namespace foundation::Utility;
    using foundation::TwoDigits;
    while (true) {
        // The rest is taken from the clock on every pass, so late wake-ups don't add up. A finish
        // in the past counts as 0.
        const auto left = std::max<std::int64_t>(0, GetUtcTime(finish) - GetUtcTime(GetDateTimeUtc()));
        days->SetText(utf8::PersianDigits(TwoDigits(GetRemainedDay(left))));
        hours->SetText(utf8::PersianDigits(TwoDigits(GetRemainedHour(left))));
        minutes->SetText(utf8::PersianDigits(TwoDigits(GetRemainedMinute(left))));
        // Leaves only after the labels are written, so the last thing shown is zeros.
        if (left == 0) co_return;
        co_await RealSeconds(1);
    }
}

const TypeOf<SeasonPassProgressionBar> SeasonPassProgressionBar::type{
    "Zolvane.SeasonPass.SeasonPassProgressionBar",
    {Field("progressBar", &SeasonPassProgressionBar::progressBar),
     Field("progressAmountText", &SeasonPassProgressionBar::progressAmountText)}};

void SeasonPassProgressionBar::SetProgressBar(int fillAmount, int maxFillAmount) {
    // A glide still under way would overwrite the new value on its next step.
    Tween::Kill(*this);
    progressBar->amount = FillFraction(fillAmount, maxFillAmount);
    Write(fillAmount, maxFillAmount);
}

Tween SeasonPassProgressionBar::Progress(int fillAmount, int maxFillAmount, double fixedDuration) {
    Tween::Kill(*this);
    // The starting fill and number are copied here, since each step changes both. From 30 to 80 of
    // 100, time 0.5 gives a fill of 0.55 and the text "55/100".
    const auto show = [=, this, fromFill = progressBar->amount, fromAmount = shownAmount_](double time) {
        progressBar->amount = std::lerp(fromFill, FillFraction(fillAmount, maxFillAmount), time);
        Write(int(std::lround(std::lerp(double(fromAmount), double(fillAmount), time))), maxFillAmount);
    };
    return Tween::Steps(*this, fixedDuration, show).SetEase(Ease::OutQuad);
}

void SeasonPassProgressionBar::Write(int fillAmount, int maxFillAmount) {
    shownAmount_ = fillAmount;
    progressAmountText->SetText(fmt::format("{}/{}", fillAmount, maxFillAmount));
}

const TypeOf<SeasonPassProgressBarPresentation> SeasonPassProgressBarPresentation::type{
    "Zolvane.SeasonPass.SeasonPassProgressBarPresentation",
    {Field("bar", &SeasonPassProgressBarPresentation::bar),
     Field("stepText", &SeasonPassProgressBarPresentation::stepText),
     Field("step", &SeasonPassProgressBarPresentation::step)}};

void SeasonPassProgressBarPresentation::SetReached(bool isReached) {
    constexpr double kGreyAhead = 0.75;
    bar->GetNode().SetActive(isReached);
    step->Find<Panel>()->grey = isReached ? 0 : kGreyAhead;
}

void SeasonPassProgressBarPresentation::AnimateTierUp() {
    constexpr double kSeconds = 0.3;
    constexpr int kVibrato = 5;
    constexpr double kElasticity = 0.5;
    Tween::PunchScale(stepText->GetNode(), {0.6, 0.6}, kSeconds, kVibrato, kElasticity);
    Tween::PunchScale(*step, {1, 1}, kSeconds, kVibrato, kElasticity);
}

const TypeOf<SeasonPassMatchResultCurrencyItem> SeasonPassMatchResultCurrencyItem::type{
    "Zolvane.SeasonPass.SeasonPassMatchResultCurrencyItem", {Field("text", &SeasonPassMatchResultCurrencyItem::text)}};

// Takes 20 steps of 0.1 seconds, so about two seconds whatever the amount. Zero is written once,
// without a sign.
Task<> SeasonPassMatchResultCurrencyItem::Count(int amount) {
    constexpr int kSteps = 20;
    constexpr double kStepSeconds = 0.1;
    if (amount == 0) {
        text->SetText(utf8::PersianDigits("0"));
        co_return;
    }
    const std::string sign = amount > 0 ? "+" : "-";
    for (int step = 1; step <= kSteps; ++step) {
        // Multiplying before dividing keeps small amounts moving: 7 shows 0 at step 1, 3 at step
        // 10 and exactly 7 at step 20. The 64-bit value keeps the lowest int and the product from
        // overflowing.
        text->SetText(sign + utf8::PersianDigits(std::to_string(std::abs(std::int64_t(amount)) * step / kSteps)));
        co_await RealSeconds(kStepSeconds);
    }
}

}  // namespace seasons
