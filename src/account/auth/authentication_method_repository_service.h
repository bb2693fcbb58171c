#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace account {

/// The ways that a one-time code can take to a player.
enum class AuthenticationMethod { None, Sms, Bale, UserPassword };
/// What the server calls it: "sms", "bale", "password"; empty for None.
std::string OtpMode(AuthenticationMethod method);

/// The methods that the server's configuration offers.
class AuthenticationMethodRepositoryService final : public engine::Object, public foundation::Service {
public:
    /// By their names in any letter case; others are skipped. Adds to what is there.
    void AddAuthenticationMethods(const std::vector<std::string>& names);
    bool HasNoAuthMethod() const { return methods_.empty(); }
    /// With nothing configured, text messages.
    std::vector<AuthenticationMethod> GetSafeAvailableMethods() const;
    /// Those that send a code.
    std::vector<AuthenticationMethod> GetCodeMethods() const;
    /// Lets the player choose how the code comes, if there is a choice: `co_await` gives the method, None when the
    /// player didn't want any.
    engine::Task<AuthenticationMethod> ChooseForCode() const;

private:
    std::vector<AuthenticationMethod> methods_;
};

}  // namespace account
