/*
 * Listens to game events and reports guest sign-ups and sign-up errors to the funnel. It registers
 * itself when it is constructed, so the EventManager must be there before it.
 */
#pragma once
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/data/data_manager.h"

namespace account {

/// Tells the funnel how new players come in.
class SignupFunnel final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    SignupFunnel() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (auto* joined = event.As<GuestSignupSucceeded>()) OnGuestSignup(joined->player);
        if (event.As<SignupErrorShown>()) analytics::FtueFunnel::OnSignupErrorShown();
    }

private:
    static void OnGuestSignup(const engine::Json& player) {
        // FirstSteps reads this flag when the name form is shown. It is set to 1 for brand new
        // accounts and otherwise left as it was.
        if (analytics::FtueFunnel::IsBrandNewAccount(player))
            foundation::SetData<foundation::IsThisUsersFirstGameplaySession>(1);
        analytics::FtueFunnel::OnGuestSignupSucceeded(player);
    }
};

}  // namespace account
