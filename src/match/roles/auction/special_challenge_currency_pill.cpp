/*
 * Shows an amount of currency beside its icon and lets the number run to a new value. The pill
 * hands the number to its CountingAmount, which passes every change through Display, so that the
 * label and the remembered number agree.
 */
#include "match/roles/auction/special_challenge_currency_pill.h"

#include "foundation/util/log.h"
#include "match/roles/auction/auction_effects.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<CountingAmount> CountingAmount::type{"Vorn.CountingAmount", {}};
const TypeOf<SpecialChallengeCurrencyPill> SpecialChallengeCurrencyPill::type{
    "Vorn.SpecialChallengeCurrencyPill",
    {Field("currencyImage", &SpecialChallengeCurrencyPill::currencyImage),
     Field("amountText", &SpecialChallengeCurrencyPill::amountText)}};

void CountingAmount::Set(int amount) {
    count_.Kill();
    Display(amount);
}

// Starts from the number now on screen. If a count from 100 to 40 is interrupted at 70 by a new
// target of 20, it goes on from 70 without a jump.
void CountingAmount::CountTo(int amount, double seconds) {
    count_.Kill();
    // The tween yields fractions, which are rounded so that the label shows whole amounts.
    count_ = Tween::Number(*this, displayed_, amount, seconds, [this](double now) { Display(int(std::lround(now))); });
    count_.SetEase(Ease::OutCubic);
}

void CountingAmount::Display(int amount) {
    displayed_ = amount;
    Text().SetText(ui::NumberText(amount));
}

void SpecialChallengeCurrencyPill::Setup(const std::string& currencyName, int amount, const Sprite& icon) {
    currencyName_ = currencyName;
    currencyImage->sprite = icon;
    // Without a picture the image is switched off altogether.
    currencyImage->GetNode().SetActive(bool(icon));
    amountText->Set(amount);
}

void SpecialChallengeCurrencyPill::AnimateAmountTo(int target) {
    constexpr double kSeconds = 0.45;
    foundation::LogInfo("[Drain] Pill '{}' AnimateAmountTo: from={} -> target={}", currencyName_,
                        amountText->Displayed(), target);
    amountText->CountTo(target, kSeconds);
}

void SpecialChallengeCurrencyPill::PlayDrainFlash() {
    constexpr double kStrength = 0.18, kSeconds = 0.35;
    auction_effects::Punch(currencyImage->GetNode(), kStrength, kSeconds);
}

}  // namespace match
