/*
 * Signs the player in and only then reports the build's market and version. That report isn't
 * awaited, so the caller goes on without knowing its outcome.
 */
#include "account/signin/new_signup_and_signin_controller.h"

#include "account/auth/account_requests.h"
#include "account/auth/user_account_manager.h"

namespace account {

engine::Task<> NewSignupAndSigninController::AuthenticateUser() {
    co_await foundation::ServiceLocator::Find<UserAccountManager>().AuthenticateUser();
    auto& build = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    SetMarketRequest(MarketCode(build.GetMarketType()), build.GetBundleVersion()).SendRequest();
}

}  // namespace account
