#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"

namespace net {

/// Something that the server has changed; its version grows with each change.
struct LiveNotification {
    std::string Key;  // "shop:12"
    std::int64_t Version = 0;
    FIELDS(kSnakeCase, kLenient, Key, Version)
};
using LiveNotifyResponse = std::vector<LiveNotification>;

/// Knows what wears a "new" badge: all that has a newer version on the server than the player has seen. It asks at each
/// start of the home screen, if the server's configuration has the badges on.
class LiveNotifyResponseCache final : public engine::Object, public foundation::Service {
public:
    LiveNotifyResponseCache();

    static std::string BuildShopPackageKey(int objectId) { return "shop:" + std::to_string(objectId); }
    static std::string BuildAdvanceOfferShopPackageKey(int id) { return "advance_offer:" + std::to_string(id); }
    bool HasShopPackageBadge(int packageId) const { return HasBadge(BuildShopPackageKey(packageId)); }
    bool HasAdvanceOfferShopPackageBadge(int id) const { return HasBadge(BuildAdvanceOfferShopPackageKey(id)); }
    bool HasBadge(const std::string& key) const;
    /// Takes the badge off, also after a restart, until the server has a newer version.
    void MarkNotificationAsSeen(const std::string& key);

    /// Raised when a new response has replaced the cached one.
    engine::Event<const LiveNotifyResponse&> Updated;

private:
    engine::Task<> Fetch();
    const LiveNotification* Find(const std::string& key) const;

    foundation::PerAccount<LiveNotifyResponse> response_;
    engine::Lifetime fetch_{this};
};

}  // namespace net
