/*
 * Shows how many rewards wait on the season's icon and lets score icons fly into it. Setup fills
 * in the pictures and the number, then listens for three events: one rewrites the number, the
 * other two start a flight. A flight waits, then launches a limited number of icons that each
 * travel on their own and make the picture bounce on arrival.
 */
#include "seasons/pass/views/season_pass_indicator.h"

#include <numbers>

#include "engine/kernel/chance.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Listen;

namespace seasons {
namespace {

double RandomUpTo(double most) { return std::uniform_real_distribution(0.0, most)(Chance()); }

// Picks an evenly spread point in a disc. The square root offsets the crowding at the center that
// a plain random distance would give: with a radius of 100, a draw of 0.25 lands at 50, and the
// inner half of the radius holds a quarter of the area.
Vec2 GetNoisyPosition(Vec2 center, double noiseRadius) {
    const double angle = RandomUpTo(2 * std::numbers::pi);
    const double distance = noiseRadius * std::sqrt(RandomUpTo(1));
    return center + Vec2{distance * std::cos(angle), distance * std::sin(angle)};
}

}  // namespace

const TypeOf<SeasonPassIndicator> SeasonPassIndicator::type{
    "Zolvane.SeasonPass.SeasonPassIndicator",
    {Field("unclaimedTiersText", &SeasonPassIndicator::unclaimedTiersText),
     Field("unclaimedTiers", &SeasonPassIndicator::unclaimedTiers),
     Field("spawnPoint", &SeasonPassIndicator::spawnPoint), Field("iconSprite", &SeasonPassIndicator::iconSprite),
     Field("spawnNoiseRadius", &SeasonPassIndicator::spawnNoiseRadius),
     Field("moveToButtonDuration", &SeasonPassIndicator::moveToButtonDuration)}};

void SeasonPassIndicator::Setup(const SeasonPassIndicatorUIDto& data) {
    // Without a sprite in the data, the picture keeps the one it already has.
    if (data.iconSprite) iconSprite->sprite = data.iconSprite;
    currencySprite_ = data.currencySprite;
    ShowUnclaimed(data.unclaimedTiers);
    Listen<UpdateUnclaimedSeasonPassRewards>(this, [this](const UpdateUnclaimedSeasonPassRewards& update) {
        ShowUnclaimed(update.newUnlockedRewardsAmount);
    });
    Listen<IncreaseSeasonPassCurrencyAmount>(this, [this](const IncreaseSeasonPassCurrencyAmount& gain) {
        AnimateProgressCurrencies(gain.progressAmount).Forget();
    });
    Listen<SeasonPassVisitingMetaFlag>(this, [this](const SeasonPassVisitingMetaFlag& visit) {
        // 30 to 49 points make 6 to 9 icons at 5 points each.
        if (visit.visitCounter >= 2)
            AnimateProgressCurrencies(std::uniform_int_distribution(30, 49)(Chance())).Forget();
    });
}

void SeasonPassIndicator::ShowUnclaimed(int count) {
    unclaimedTiersText->SetText(ui::NumberText(count));
    unclaimedTiers->SetActive(count > 0);
}

// The division drops the remainder: 23 points launch 4 icons, while fewer than 5 or a negative
// change launch none. From 500 points on, the count stays at 100.
Task<> SeasonPassIndicator::AnimateProgressCurrencies(int progressDelta) {
    constexpr int kScorePerIcon = 5;
    constexpr int kMostIcons = 100;
    co_await Seconds(kFlightDelaySeconds);
    for (int icon = 0; icon < std::min(progressDelta / kScorePerIcon, kMostIcons); ++icon)
        LaunchCurrency();
}

void SeasonPassIndicator::LaunchCurrency() {
    constexpr double kAppearSeconds = 0.15;
    constexpr double kLongestDelay = 0.5;
    Node& icon = Templates::Build("SeasonPassProgressCurrency", GetNode());
    if (currencySprite_) icon.Find<Image>()->sprite = currencySprite_;
    icon.rect.position = GetNoisyPosition(spawnPoint->rect.position, spawnNoiseRadius);
    // The random wait of up to half a second staggers icons that were all launched in the same
    // loop. Each then appears, flies and removes itself.
    Sequence(icon)
        .AppendWait(RandomUpTo(kLongestDelay))
        .Append(Tween::Scale(icon, {1, 1}, kAppearSeconds).SetEase(Ease::InBack))
        .Append(Tween::Move(icon, {0, 0}, moveToButtonDuration).SetEase(Ease::InOutQuad))
        .Call(&icon, [this, &icon] {
            DoPunch();
            icon.Destroy();
        });
}

/// Only the picture bounces: the icons that still fly are children of the indicator.
void SeasonPassIndicator::DoPunch() {
    Node& picture = iconSprite->GetNode();
    // Icons can land while the last bounce still runs. Stopping it midway may leave the picture at
    // an odd size, so the scale is reset before the next bounce starts from it.
    Tween::Kill(picture);
    picture.rect.scale = {1, 1};
    Tween::PunchScale(picture, {0.2, 0.2}, 0.3);
}

}  // namespace seasons
