#pragma once
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "match/core/entry/leaving.h"
#include "shop/pages/offers/special_offer_manager.h"
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace lobby {

/// Each time the home screen has started. The wallet is brought up to date, and who comes from a match sees the new
/// cups and experience. Discounts and offers begin and end by the server's clock; they are loaded again while the home
/// screen is open.
class Homecoming final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    Homecoming() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (event.As<match::LeavingMatch>()) fromMatch_ = true;
        if (!event.As<foundation::MainMenuLoaded_GameStartupEvent>()) return;
        analytics::FirstGames::OnHomeStarted(fromMatch_, this);
        if (std::exchange(fromMatch_, false)) ShowGains().Forget();
        ShowWallet().Forget();
        KeepOffersCurrent().StopWith(engine::World::Get().Root());
    }

private:
    /// The table of bans, which comes after the inbox, and the rating prompt go by the wins.
    engine::Task<> ShowGains() {
        const auto turn = foundation::Popups().HoldTurn(foundation::PopupQueuePriority::AdvanceInbox);
        co_await foundation::ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile();
    }
    engine::Task<> ShowWallet() {
        if (co_await foundation::ServiceLocator::Find<inventory::WalletDataGetterRequestService>().RefreshIfStale())
            foundation::Raise(foundation::WalletDataWasUpdated(), this);
    }
    engine::Task<> KeepOffersCurrent() {
        using foundation::ServiceLocator;
        constexpr double kOffersLastSeconds = 5 * 60;
        const auto& clock = engine::Loop::Get().real;
        if (offersLoadedAt_ < 0) offersLoadedAt_ = clock.now;  // by the start-up
        for (;; offersLoadedAt_ = clock.now) {
            co_await engine::RealSeconds(offersLoadedAt_ + kOffersLastSeconds - clock.now);
            auto& types = ServiceLocator::Find<MatchTypeDataProviderService>();
            types.RequestAndCache().Forget();
            if (types.GetMatchConfigurationData()) types.GetMatchConfigurationFromServer().Forget();
            shop::StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest().Forget();
            if (auto* offers = ServiceLocator::TryFind<shop::SpecialOfferManager>())
                offers->GetSpecialOfferItemsRequest(shop::older::Overlay::Hidden).Forget();
        }
    }
    double offersLoadedAt_ = -1;
    bool fromMatch_ = false;
};

}  // namespace lobby
