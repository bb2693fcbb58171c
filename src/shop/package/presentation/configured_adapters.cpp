#include "foundation/util/utility.h"
#include "net/http/main_server_request.h"
#include "shop/package/presentation/shop_adapters.h"

namespace shop {
namespace {

struct VideoAllowance {
    int AdsCount = 0;
    std::optional<std::int64_t> NextAdsVideoTime;
    FIELDS(kSnakeCase, AdsCount, NextAdsVideoTime)
};

struct VideoAllowanceRequest : net::Request<VideoAllowance> {
    VideoAllowanceRequest() : Request(GET, "/api/reward/package/can_watch_video/") {}
};

}  // namespace

engine::Task<std::optional<CanWatchVideoDto>> WatchAdsAvailabilityCheckerImplementation::GetCanWatchVideoAvailablity() {
    auto request = VideoAllowanceRequest().Send();
    auto response = co_await request;
    if (!response) co_return std::nullopt;
    co_return CanWatchVideoDto{!response->NextAdsVideoTime, response->AdsCount,
                               foundation::Utility::GetDateTime(response->NextAdsVideoTime.value_or(0))};
}

}  // namespace shop
