#pragma once
#include "engine/kernel/type.h"

namespace account {

/// Shows the buttons for e-mail and mobile number only where the server's configuration offers that way.
class NewLoginButtonActivator final : public engine::Component {
public:
    static const engine::TypeOf<NewLoginButtonActivator> type;
    void OnEnable() override;

private:
    engine::Ref<engine::Node> emailButton, mobileButton;
};

}  // namespace account
