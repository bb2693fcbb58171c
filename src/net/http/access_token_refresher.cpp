#include "net/http/access_token_refresher.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/refresh_token_request.h"

namespace net {

using namespace foundation;

namespace {

constexpr std::int64_t kExpiryMarginSeconds = 30;  // time for a slow connection to open

/// The "exp" claim of a JWT, in Unix seconds; 0 for a token that has none.
std::int64_t ExpiryOf(const std::string& token) {
    const auto parts = engine::Split(token, '.');
    if (parts.size() != 3) return 0;
    const auto claims = engine::Json::TryParse(engine::FromBase64(parts[1], engine::Base64Alphabet::Url).value_or(""));
    return claims ? claims->Get<std::int64_t>("exp", 0) : 0;
}

}  // namespace

bool AccessTokenRefresher::NeedsRefresh() const {
    if (Data<RefreshToken>().empty()) return false;
    if (refused_ == Data<AccessToken>()) return true;
    const std::int64_t expiry = ExpiryOf(Data<AccessToken>());
    return expiry > 0 && expiry - kExpiryMarginSeconds <= Utility::GetUtcTime(Utility::GetDateTimeUtc());
}

engine::Task<> AccessTokenRefresher::Refresh() {
    const engine::Ref<engine::Object> account = &AccountLifetime();
    auto reply = co_await RefreshTokenRequest(Data<RefreshToken>(), Data<DeviceID>()).Send();
    if (!account) co_return;  // it has left meanwhile
    if (!reply || reply->access.empty()) co_return LogWarning("[AccessTokenRefresher]: the token was not renewed");
    SetData<AccessToken>(reply->access);
    refused_.reset();
}

}  // namespace net
