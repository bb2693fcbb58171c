#pragma once
#include "engine/view/graphics.h"

namespace lobby {

/// Counts on a label how long a discount still holds.
class MatchEntryDiscountCountdownTimer final : public engine::Component {
public:
    static const engine::TypeOf<MatchEntryDiscountCountdownTimer> type;
    /// Takes the place of a running one. The end is the server's, in Unix seconds.
    void StartCountdown(std::int64_t discountEndTimeUtc, engine::Callback<void()> onDiscountEnded = {});
    void StopCountdown() { countdown_.End(); }
    void OnDisable() override { StopCountdown(); }

    /// Seconds first, since the label is read from the right: "05 : 02 : 01" are one hour, two minutes and five
    /// seconds.
    static std::string FormatRemainingTime(std::int64_t totalSeconds);

private:
    engine::Task<> RunCountdown(std::int64_t end, engine::Callback<void()> ended);
    engine::Ref<engine::Label> remainingTimeLabel;
    engine::Lifetime countdown_{this};
};

}  // namespace lobby
