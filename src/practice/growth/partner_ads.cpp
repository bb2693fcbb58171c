#include "practice/addresses.h"
#include "practice/growth/routes.h"
#include "practice/server.h"

namespace practice {
namespace {

const Json& PartnerAds(Call& call) {
    const Json& partner = call.server.Data("partner_ads.json");
    if (call.body["app_key"] != partner["app_key"])
        throw Refusal(403, "unknown_app", "این کلید را نمی‌شناسیم");
    return partner["ads"];
}

Json CountPartnerTap(Call& call) {
    for (auto& ad : PartnerAds(call).Items()) {
        if (ad["id"] != call.body["ad"]) continue;
        const std::string key = "partner ad taps " + ad["id"].Text();
        const std::int64_t taps = call.store.Get(0, key).Or<std::int64_t>(0) + 1;
        call.store.Set(0, key, taps);
        return {{"taps", taps}};
    }
    throw Refusal(404, "", "چنین تبلیغی نیست");
}

}  // namespace

void ServePartnerAds(Server& on) {
    on.Post("/api/partner-ads/list/", [](Call& call) { return WithAddresses(PartnerAds(call), call.server); });
    on.Post("/api/partner-ads/tap/", CountPartnerTap);
}

}  // namespace practice
