#include "practice/match/match_discounts.h"

#include <cmath>

namespace practice {
namespace {

/// Null outside the discount's hours. They count from midnight, in UTC.
Json CurrentDiscountWindow(const Server& server, const Json& type) {
    constexpr std::int64_t kMinute = 60, kMillis = 1000;
    const Json& discount = type["discount"];
    const std::int64_t period = discount.Get("every_minutes", 0) * kMinute;
    const std::int64_t duration = discount.Get("lasts_minutes", 0) * kMinute;
    const std::int64_t now = server.Now() / kMillis;
    if (period <= 0 || now % period >= duration) return Json();
    const Json slot{{"duration_seconds", duration}, {"discount_percent", discount["percent"]}, {"index", 0}};
    return {{"name", discount["name"]},
            {"description", discount["description"]},
            {"start_time_timestamp", now - now % period},
            {"slots", Json::Array({slot})}};
}

}  // namespace

Json MatchTypesWithDiscounts(const Server& server) {
    Json types = Json::Array();
    for (Json type : server.Data("match_types.json").Items()) {
        if (type.Has("discount")) type.Set("current_discount_window", CurrentDiscountWindow(server, type));
        types.Add(std::move(type));
    }
    return types;
}

std::int64_t EntryCost(const Server& server, const Json& type, bool asMaster) {
    constexpr double kWhole = 100;
    const auto full = type[asMaster ? "god_entry_cost" : "entry_cost"].Get<std::int64_t>("amount", 0);
    const Json window = CurrentDiscountWindow(server, type);
    if (window.IsNull()) return full;
    const double percent = window["slots"].Items().front().Get("discount_percent", 0.0);
    return std::llrint((kWhole - percent) * double(full) / kWhole);  // as the client rounds it
}

Json DiscountBannerTheme(const Server& server) {
    for (auto& type : server.Data("match_types.json").Items())
        if (const Json window = CurrentDiscountWindow(server, type); !window.IsNull())
            return {{"upper_text", window["name"]}, {"lower_text", window["description"]}};
    return Json();
}

}  // namespace practice
