/*
 * Connects the table to the shop once the players are seated. Each seating checks whether the icon
 * can be shown; a replayed start also looks for a purchase result to show. Both run as detached
 * tasks, so neither holds up the seating.
 */
#include "match/seats/shop/in_game_shop_entry.h"

#include "match/core/model/gameplay_states.h"
#include "match/core/texts/locale_provider.h"
#include "shop/in_game/in_game_shop_ports.h"
#include "ui/loading/curtain.h"

using namespace engine;
using foundation::ServiceLocator;

namespace match {

constexpr double kPurchaseResultDelay = 1.5;

const TypeOf<InGameShopIconVornView> InGameShopIconVornView::type{
    "Vorn.InGameShopIconVornView", {Base<VornView>(), Field("button", &InGameShopIconVornView::button)}};

InGameShopEntry::InGameShopEntry() {
    players_->PlayersSeated.Add(this, [this](MatchStart start) {
        HandleInGameShopIcon().Forget();
        if (start == MatchStart::Replayed) HandleInGameShopPurchaseResult().Forget();
    });
}

// Without a shop, or in a foreign language, the answer is false without asking the shop.
Task<bool> InGameShopEntry::CheckInGameShopFeatureAvailability() {
    auto* shop = ServiceLocator::TryFind<shop::InGameShopController>();
    if (!shop || LocaleProvider::IsForeignLanguage()) co_return false;
    co_return co_await shop->GetFeatureAvailability();
}

void InGameShopEntry::OpenInGameShopPopup() { ServiceLocator::Find<shop::InGameShopController>().OpenPopup(); }

Task<> InGameShopEntry::HandleInGameShopIcon() {
    const bool isAvailable = co_await CheckInGameShopFeatureAvailability();
    if (!isAvailable || model_->IsSpectator) co_return;
    // Created only after the check, so an unavailable shop leaves no icon to hide. A later seating
    // reuses the existing one.
    auto& icon = screen_->GetOrCreate<InGameShopIconVornView>();
    icon.button->SetClick(this, [this] { OpenInGameShopPopup(); });
    icon.GetNode().SetActive(true);
    cleaner_->RegisterViewToGetClean<InGameShopState>(icon);
}

Task<> InGameShopEntry::HandleInGameShopPurchaseResult() {
    co_await Seconds(kPurchaseResultDelay);
    co_await ui::Curtain::Opened();
    // Looked up after both waits, so no pointer is held across them. The reset comes last, as the
    // result has to be shown before it is cleared.
    auto* result = ServiceLocator::TryFind<shop::InGameShopPurchaseResultHandler>();
    if (!result) co_return;
    result->TryShowPurchaseResult();
    result->ResetPurchaseResult();
}

}  // namespace match
