#pragma once
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "match/core/entry/leaving.h"

namespace lobby {

/// Each time the home screen has started. The wallet is brought up to date, and who comes from a match sees the new
/// cups and experience.
class Homecoming final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    Homecoming() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (event.As<match::LeavingMatch>()) fromMatch_ = true;
        if (!event.As<foundation::MainMenuLoaded_GameStartupEvent>()) return;
        analytics::FirstGames::OnHomeStarted(fromMatch_, this);
        if (std::exchange(fromMatch_, false)) ShowGains().Forget();
        ShowWallet().Forget();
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
    bool fromMatch_ = false;
};

}  // namespace lobby
