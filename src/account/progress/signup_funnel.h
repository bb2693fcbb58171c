#pragma once
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/ftue_funnel.h"

namespace account {

/// Tells the funnel how new players come in.
class SignupFunnel final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    SignupFunnel() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (auto* joined = event.As<GuestSignupSucceeded>())
            analytics::FtueFunnel::OnGuestSignupSucceeded(joined->player);
        if (event.As<SignupErrorShown>()) analytics::FtueFunnel::OnSignupErrorShown();
    }
};

}  // namespace account
