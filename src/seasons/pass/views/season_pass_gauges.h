#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "foundation/util/date_time.h"

namespace seasons {

/// Days, hours and minutes until a moment of the server's clock.
class SeasonPassCountdown final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassCountdown> type;
    void Start(foundation::DateTime finish);

private:
    engine::Task<> Count(foundation::DateTime finish);

    engine::Ref<engine::Label> days, hours, minutes;
    engine::Lifetime counting_{this};
};

/// A bar that reads "30/100". One whose total is 0 is full.
class SeasonPassProgressionBar final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassProgressionBar> type;
    void SetProgressBar(int fillAmount, int maxFillAmount);
    engine::Tween Progress(int fillAmount, int maxFillAmount, double fixedDuration);

private:
    void Write(int fillAmount, int maxFillAmount);

    engine::Ref<engine::Image> progressBar;
    engine::Ref<engine::Label> progressAmountText;
    int shownAmount_ = 0;
};

/// A bar with the number of its level.
class SeasonPassProgressBarPresentation final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassProgressBarPresentation> type;
    static constexpr double kFillSeconds = 1;

    void UpdateTierText(int tierStep) { stepText->SetText(std::to_string(tierStep)); }
    void SetProgress(int fillAmount, int maxFillAmount) { bar->SetProgressBar(fillAmount, maxFillAmount); }
    engine::Tween AnimateProgress(int fillAmount, int maxFillAmount) {
        return bar->Progress(fillAmount, maxFillAmount, kFillSeconds);
    }
    /// A level that is still ahead has a grey number and no bar.
    void SetReached(bool isReached);
    void AnimateTierUp();
    void ResetFillAmount(int maxFillAmount) { SetProgress(0, maxFillAmount); }

private:
    engine::Ref<SeasonPassProgressionBar> bar;
    engine::Ref<engine::Label> stepText;
    engine::Ref<engine::Node> step;
};

/// Counts a change of the season's score up, with its sign.
class SeasonPassMatchResultCurrencyItem final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassMatchResultCurrencyItem> type;
    void Setup(int amount) { Count(amount).Forget(); }

private:
    engine::Task<> Count(int amount);

    engine::Ref<engine::Label> text;
};

}  // namespace seasons
