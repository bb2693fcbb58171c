/*
 * Gives presenters their shared tools: amount texts, the gift mode check, delivery of pictures
 * that come in two stages, and a countdown. The countdown is a coroutine that rereads the card's
 * clock every second. Its task is kept in `running_`, through which a stop or a new start reaches
 * the one in progress.
 */
#include "shop/package/presenters/card_presenter.h"

#include "engine/kernel/strings.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/clock_text.h"
#include "shop/package/presentation/shop_adapters.h"
#include "ui/util/number_text.h"

using engine::Callback;
using engine::Task;
using foundation::TimeSpan;

namespace shop {

std::string CardContext::Text(const std::string& identifier) const {
    return textProvider ? textProvider->GetText(identifier) : MockedTextProvider::BuiltInText(identifier);
}

std::string CardContext::AmountText(const Currency& currency) const {
    const std::string amount = ui::NumberText(currency.Amount);
    const std::string identifier = engine::Lower(currency.Identifier);
    // The first word found decides: "Coin_Pack" is lowered to "coin_pack" and takes the text
    // "coin_item_amount_text".
    for (const std::string word : {"gem", "coin", "coupon"})
        if (identifier.find(word) != identifier.npos) return amount + " " + Text(word + "_item_amount_text");
    return amount;
}

bool CardContext::IsInGiftMode() const {
    auto* checker = shopModeChecker ? shopModeChecker.Get() : foundation::ServiceLocator::TryFind<ShopModeChecker>();
    return checker && checker->IsInGiftMode();
}

const std::vector<ShopPackageItem>& ItemsOf(const ShopPackageModel& package) {
    static const std::vector<ShopPackageItem> none;
    auto* items = package.GetAttribute<ShopPackageItemsAttribute>();
    return items ? items->Items : none;
}

Task<> CardPresenter::Deliver(Task<ImageAsset> load, Callback<void(const ImageAsset&)> set) {
    const ImageAsset picture = co_await load;
    set(picture);
    if (picture.Awaited) set(co_await *picture.Awaited);
}

void Countdown::Start(foundation::DateTime end, Tick onTick, Callback<void()> onEnd) {
    Stop();
    const Task<> run = Run(end, std::move(onTick), std::move(onEnd));
    // With an `end` already past, `Run` finishes inside the call, and its `onEnd` may have started
    // another countdown. Storing the finished task would overwrite that one.
    if (!run.Done()) running_ = run;
}

void Countdown::Stop() {
    if (running_) std::exchange(running_, std::nullopt)->Stop();
}

Task<> Countdown::Run(foundation::DateTime end, Tick onTick, Callback<void()> onEnd) {
    // Measured from the clock on each pass, so late wake-ups do not add up.
    for (TimeSpan remaining = end - card_->Now(); remaining > TimeSpan::zero(); remaining = end - card_->Now()) {
        onTick(remaining);
        co_await engine::RealSeconds(1);
    }
    onTick(TimeSpan::zero());
    // Cleared before `onEnd`, or a `Start` made there would stop the very coroutine that is
    // calling it.
    running_.reset();
    onEnd();
}

std::string Countdown::Format(TimeSpan remaining, Days days) {
    const auto format = days == Days::Shown ? foundation::ClockTextWithDays : foundation::ClockText;
    return engine::utf8::PersianDigits(format(remaining));
}

}  // namespace shop
