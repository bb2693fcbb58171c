/*
 * Declares a number that counts on its label, and the pill that pairs such a number with a
 * currency's icon. The pill adds the name, the colour and the icon's place in the world, from
 * which effects can start.
 */
#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"

namespace match {

/// A label's number that can count to a new value.
class CountingAmount final : public engine::Component {
public:
    static const engine::TypeOf<CountingAmount> type;
    // During a count this is the number on screen at the moment, not the target.
    int Displayed() const { return displayed_; }
    void Set(int amount);
    void CountTo(int amount, double seconds);
    engine::Label& Text() const { return *GetNode().Find<engine::Label>(); }

private:
    void Display(int amount);
    int displayed_ = 0;
    // Kept so that Set and CountTo can stop a running count before it overwrites their number.
    engine::Tween count_;
};

/// How much the player has of one of the auction's currencies.
class SpecialChallengeCurrencyPill final : public engine::Component {
public:
    static const engine::TypeOf<SpecialChallengeCurrencyPill> type;
    void Setup(const std::string& currencyName, int amount, const engine::Sprite& icon);
    void AnimateAmountTo(int target);
    void PlayDrainFlash();
    void ApplyTheme(engine::Color amountColor) { amountText->Text().color = amountColor; }

    const std::string& CurrencyName() const { return currencyName_; }
    engine::Vec2 CurrencyIconWorldPosition() const { return currencyImage->GetNode().rect.WorldPosition(); }

private:
    engine::Ref<engine::Image> currencyImage;
    engine::Ref<CountingAmount> amountText;
    std::string currencyName_;
};

}  // namespace match
