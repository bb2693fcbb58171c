#pragma once
#include "engine/kernel/task.h"

namespace account {

/// The sign-in of one start of the game. Afterwards it tells the server which store the build is from.
class NewSignupAndSigninController final : public engine::Object {
public:
    /// Done when the player is signed in. The account manager shows a failure, and lets the player try again.
    engine::Task<> AuthenticateUser();
};

}  // namespace account
