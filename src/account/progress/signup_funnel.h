#pragma once
#include "account/auth/user_account_manager.h"
#include "growth/ftue_funnel.h"

namespace account {

/// Tells the funnel how new players come in.
class SignupFunnel final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    SignupFunnel() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        if (auto* joined = event.As<GuestSignupSucceeded>()) growth::FtueFunnel::OnGuestSignupSucceeded(joined->player);
        if (event.As<SignupErrorShown>()) growth::FtueFunnel::OnSignupErrorShown();
    }
};

}  // namespace account
