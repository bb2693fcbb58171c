#pragma once
#include "engine/kernel/type.h"
#include "engine/view/graphics.h"
#include "foundation/services/event_manager.h"

namespace seasons {

/// Lets a gain of the season's score fly into the indicator.
struct IncreaseSeasonPassCurrencyAmount : foundation::GameEvent {
    explicit IncreaseSeasonPassCurrencyAmount(int amount) : progressAmount(amount) {}
    int progressAmount;
};
struct UpdateUnclaimedSeasonPassRewards : foundation::GameEvent {
    explicit UpdateUnclaimedSeasonPassRewards(int amount) : newUnlockedRewardsAmount(amount) {}
    int newUnlockedRewardsAmount;
};
/// From the second visit on, the indicator plays a flight of random size.
struct SeasonPassVisitingMetaFlag : foundation::GameEvent {
    explicit SeasonPassVisitingMetaFlag(int visits) : visitCounter(visits) {}
    int visitCounter;
};

struct SeasonPassIndicatorUIDto {
    int unclaimedTiers = 0;
    engine::Sprite iconSprite, currencySprite;
};

/// The season's icon on the home page, with the number of rewards that wait.
class SeasonPassIndicator final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassIndicator> type;
    static constexpr double kFlightDelaySeconds = 2;

    void Setup(const SeasonPassIndicatorUIDto& data);
    engine::Task<> AnimateProgressCurrencies(int progressDelta);

private:
    void ShowUnclaimed(int count);
    void LaunchCurrency();
    void DoPunch();

    engine::Ref<engine::Label> unclaimedTiersText;
    engine::Ref<engine::Node> unclaimedTiers, spawnPoint;
    engine::Ref<engine::Image> iconSprite;
    double spawnNoiseRadius = 100;
    double moveToButtonDuration = 1;

    engine::Sprite currencySprite_;
};

}  // namespace seasons
