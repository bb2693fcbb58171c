#pragma once
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/keep_current.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "hosted/screen/install_match_screen.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/running_match.h"
#include "match/core/entry/leaving.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/pages/offers/special_offer_manager.h"
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace lobby {

/// Keeps what the home screen shows up to date: when it has started, and on each LookAgain, the wallet, and the cups
/// and the experience that a match has brought. Discounts and offers begin and end by the server's clock; they are
/// loaded again while the home screen is open.
class Homecoming final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    Homecoming() {
        foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
        foundation::Listen<foundation::LookAgain>(this, [this] {
            if (!foundation::FlagsHolder::Get().IsMainMenuLoaded) return;
            if (engine::World::Get().ActiveScene() == hosted::kHostedMatchScene) return;  // its result tells the gains
            ShowGains().Forget();
            ShowWallet().Forget();
        });
        entryCosts_.Ask();  // answered by the start-up; from now on, each LookAgain asks
    }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (event.As<match::LeavingMatch>())
            fromMatch_ = !foundation::Data<foundation::IsServerAuthoritativeSpectator>();
        if (event.As<MatchNotRejoined>()) {
            BeginToAwaitPayment();
            ShowWallet().Forget();
        }
        if (!event.As<foundation::MainMenuLoaded_GameStartupEvent>()) return;
        analytics::FirstGames::OnHomeStarted(fromMatch_, this);
        if (std::exchange(fromMatch_, false))
            BeginToAwaitPayment();
        else
            WasPaid();
        ShowWallet().Forget();
        KeepEntryCostsCurrent().StopWith(engine::World::Get().Root());
        KeepOffersCurrent().StopWith(engine::World::Get().Root());
    }

private:
    /// The table of bans, which comes after the inbox, and the rating prompt go by the wins.
    engine::Task<> ShowGains() {
        const auto turn = foundation::Popups().HoldTurn(foundation::PopupQueuePriority::AdvanceInbox);
        co_await foundation::ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile();
    }
    /// A match that the player has left is paid when it is over: then the number of finished ones has grown.
    bool WasPaid() {
        const int finished = foundation::Data<foundation::TotalPlayedGamesCount>();
        return std::exchange(*paidMatches_, finished) != finished;
    }
    /// Who dropped out of a match and then declines to go back awaits it once.
    void BeginToAwaitPayment() {
        if (payment_) payment_->Stop();
        payment_ = AwaitPayment();
        payment_->StopWith(engine::World::Get().Root());
    }
    engine::Task<> AwaitPayment() {
        constexpr double kLongestPause = 60, kLongestMatch = 45 * 60;
        co_await ShowGains();
        if (WasPaid()) co_return;
        foundation::RetryPause pause(kLongestPause);
        const auto lastChance = engine::RealSeconds(kLongestMatch);
        do {
            if (lastChance.Done()) co_return;
            co_await pause.Next();
            co_await ShowGains();
        } while (!WasPaid());
        co_await rewards::RefreshWalletAndHud();
        foundation::LookAgainSignal::Get().Request();
    }
    engine::Task<> ShowWallet() {
        if (co_await foundation::ServiceLocator::Find<inventory::WalletDataGetterRequestService>().RefreshIfStale())
            foundation::Raise(foundation::WalletDataWasUpdated(), this);
    }
    /// The server tells only the discounts that run, so whoever comes home or looks at it for long asks again.
    engine::Task<> KeepEntryCostsCurrent() {
        constexpr double kSeconds = 60;
        const bool isStart = offersLoadedAt_ < 0;
        if (isStart) co_await engine::RealSeconds(kSeconds);
        for (;; co_await engine::RealSeconds(kSeconds)) {
            const auto* types = foundation::ServiceLocator::TryFind<MatchTypeDataProviderService>();
            if (types && !types->GetResponse().empty()) entryCosts_.Ask();  // what was refused rests for longer
        }
    }
    engine::Task<bool> LoadEntryCosts() {
        auto* types = foundation::ServiceLocator::TryFind<MatchTypeDataProviderService>();
        if (!types || engine::World::Get().ActiveScene() != "Meta") co_return true;  // nobody sees them
        const foundation::LoadOutcome costs = co_await types->RequestAndCache();
        const auto& settings = types->GetMatchConfigurationData();
        const bool isBannerOld = settings && settings->FindDiscountBanner().has_value() != types->HasDiscounts();
        if (isBannerOld) types->GetMatchConfigurationFromServer().Forget();
        co_return bool(costs) || costs.isRefused;
    }
    engine::Task<> KeepOffersCurrent() {
        using foundation::ServiceLocator;
        constexpr double kOffersLastSeconds = 5 * 60;
        const auto& clock = engine::Loop::Get().real;
        if (offersLoadedAt_ < 0) offersLoadedAt_ = clock.now;  // by the start-up
        for (;; offersLoadedAt_ = clock.now) {
            co_await engine::RealSeconds(offersLoadedAt_ + kOffersLastSeconds - clock.now);
            entryCosts_.Ask();
            shop::StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest().Forget();
            if (auto* offers = ServiceLocator::TryFind<shop::SpecialOfferManager>())
                offers->GetSpecialOfferItemsRequest(shop::older::Overlay::Hidden).Forget();
        }
    }
    foundation::CurrentQuestion entryCosts_{{this, &Homecoming::LoadEntryCosts}};
    double offersLoadedAt_ = -1;  // by the start-up, until the first home screen
    bool fromMatch_ = false;
    std::optional<engine::Task<>> payment_;
    foundation::PerAccount<int> paidMatches_;
};

}  // namespace lobby
