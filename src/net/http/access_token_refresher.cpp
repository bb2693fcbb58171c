/*
 * Judges from the stored tokens whether the access token needs renewal, and renews it with the
 * refresh token.
 */
#include "net/http/access_token_refresher.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/jwt.h"
#include "net/http/refresh_token_request.h"

namespace net {

using namespace foundation;

namespace {

constexpr std::int64_t kExpiryMarginSeconds = 30;  // time for a slow connection to open

}  // namespace

bool AccessTokenRefresher::NeedsRefresh() const {
    if (Data<RefreshToken>().empty()) return false;
    // A refusal counts only while that very token is still stored.
    if (refused_ == Data<AccessToken>()) return true;
    const auto expiry = ClaimsOf(Data<AccessToken>()).Get<std::int64_t>("exp", 0);
    // With an exp of 1000 this holds from second 970 on. A token without the claim reads as 0 and
    // is not renewed for its age.
    return expiry > 0 && expiry - kExpiryMarginSeconds <= Utility::GetUtcTime(Utility::GetDateTimeUtc());
}

engine::Task<> AccessTokenRefresher::Refresh() {
    // Watches the account across the wait, so that its new token is not stored for the next one.
    const engine::Ref<engine::Object> account = &AccountLifetime();
    auto reply = co_await RefreshTokenRequest(Data<RefreshToken>(), Data<DeviceID>()).Send();
    if (!account) co_return;  // it has left meanwhile
    if (!reply || reply->access.empty()) co_return LogWarning("[AccessTokenRefresher]: the token was not renewed");
    SetData<AccessToken>(reply->access);
    refused_.reset();
}

}  // namespace net
