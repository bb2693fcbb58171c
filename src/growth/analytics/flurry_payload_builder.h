#pragma once
#include <charconv>

#include "engine/kernel/json.h"

namespace growth {

/// The parameters of Flurry events, from the player's stored data: objects whose members are all strings.
struct FlurryPayloadBuilder {
    static engine::Json GetBaseInfo(bool isMatchIDIncluded);
    static engine::Json GetUserStats();
    static engine::Json GetInventoryInfo();
    static engine::Json GetPurchaseStats(double price, const std::string& sku);
    /// The match's length in whole minutes, or else that of the search for it in seconds.
    static engine::Json GetProgressionStats(bool includeMatchFinish);
};

/// With as many decimals as the number needs, and no exponent: "2000000", "12.5".
template <std::floating_point Number> std::string DecimalText(Number number) {
    char text[400];  // room for the largest double
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed).ptr};
}

}  // namespace growth
