/*
 * Fetches the match types and the match settings from the server and works out what an entry costs
 * right now. A new list goes through Cache, which picks the running discount slot of each named
 * type and then raises changed. The price methods read that stored slot and only compare its end
 * with the clock, so a discount can run out between two lists, but the slot after it isn't picked
 * until another list is cached.
 */
#include "lobby/join/match_type_data_provider_service.h"

#include <algorithm>
#include <cmath>

#include "foundation/util/utility.h"
#include "hosted/relay/get_match_config_request.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"

namespace lobby {
namespace {

struct GetMatchTypeListRequest : net::Request<std::vector<MatchTypeListItemDto>> {
    GetMatchTypeListRequest() : Request(GET, "/api/match/type/") { SetHandleError(false); }
};

std::int64_t Now() { return foundation::Utility::GetUtcTime(foundation::Utility::GetDateTimeUtc()); }

}  // namespace

bool MatchTypeDiscountData::IsActive() const {
    return MatchEntryDiscountCalculator::IsDiscountActive(DiscountPercent, DiscountEndTimeUtc);
}

bool MatchEntryDiscountCalculator::IsDiscountActive(int discountPercent, std::int64_t discountEndTimeUtc) {
    // The end is exclusive: in the very second of discountEndTimeUtc the full price is back. A
    // slot of 0 percent counts as no discount.
    return discountPercent >= 1 && Now() < discountEndTimeUtc;
}

/// Halves go to the even neighbour.
int MatchEntryDiscountCalculator::CalculateDiscountedPrice(int originalPrice, int discountPercent) {
    // The product of two whole numbers is formed before the division, so halves stay exact: 15
    // coins at 50 percent give 7.5 and cost 8, while 25 coins give 12.5 and cost 12.
    return int(std::nearbyint(double(100 - discountPercent) * originalPrice / 100));
}

MatchTypeDiscountData MatchEntryDiscountCalculator::ResolveActiveDiscount(
    const std::optional<DiscountWindowDto>& window) {
    // Read once, so that all slots are compared with the same moment.
    const std::int64_t now = Now();
    if (!window || now < window->StartTimeTimestamp) return {};
    auto slots = window->Slots;
    // A slot has no start of its own, only a place in the row, so the order decides its time.
    // Slots with the same Index keep the order in which they were sent.
    std::stable_sort(slots.begin(), slots.end(), [](auto& a, auto& b) { return a.Index < b.Index; });
    std::int64_t end = window->StartTimeTimestamp;
    for (auto& slot : slots) {
        // The end of one slot is the start of the next. With a start at 1000 and slots of 60 s at
        // 50 percent and 30 s at 20 percent, the ends are 1060 and 1090, so at 1070 the result is
        // {20, 1090}.
        end += slot.DurationSeconds;
        if (now < end) return {slot.DiscountPercent, end};
    }
    return {};
}

std::optional<DiscountWindowBannerTheme> MatchConfigurationData::FindDiscountBanner() const {
    const engine::Json& theme = settings["discount_window_banner_theme"];
    return theme.IsMap() ? std::optional(engine::FromJson<DiscountWindowBannerTheme>(theme)) : std::nullopt;
}

engine::Task<foundation::LoadOutcome> MatchTypeDataProviderService::RequestAndCache() {
    auto types = co_await GetMatchTypeListRequest().Send();
    // Leaves before Cache, so after a failure changed isn't raised either.
    if (!types) co_return net::OutcomeOf(types);
    Cache(std::move(*types));
    co_return true;
}

engine::Task<foundation::LoadOutcome> MatchTypeDataProviderService::GetMatchConfigurationFromServer() {
    auto settings = co_await hosted::GetMatchConfigRequest().Send();
    if (settings) SetMatchConfigurationData({*settings});
    co_return net::OutcomeOf(settings);
}

void MatchTypeDataProviderService::Cache(std::vector<MatchTypeListItemDto> types) {
    const auto hasWindow = [](const MatchTypeListItemDto& type) { return type.CurrentDiscountWindow.has_value(); };
    // Once true it stays true, so a later list without any window still lets HaveDiscountsEnded
    // report the end.
    hadDiscounts = hadDiscounts || std::ranges::any_of(types, hasWindow);
    response = std::move(types);
    discountByMatchType.clear();
    // A type without a name stays in the list but gets no discount entry.
    for (auto& type : response)
        if (!type.Name.empty())
            discountByMatchType[type.Name] =
                MatchEntryDiscountCalculator::ResolveActiveDiscount(type.CurrentDiscountWindow);
    // Comes last, so that a handler already finds the new list together with its discounts.
    changed.Raise();
}

// The pointer leads into the cached list and is valid only until the next Cache. Don't keep it
// across a co_await.
const MatchTypeListItemDto* MatchTypeDataProviderService::GetByName(const std::string& name) const {
    auto found = std::find_if(response.begin(), response.end(), [&](auto& type) { return type.Name == name; });
    return found == response.end() ? nullptr : &*found;
}

// An unknown name gives 0 percent, which IsActive takes for no discount.
MatchTypeDiscountData MatchTypeDataProviderService::GetDiscount(const std::string& matchTypeName) const {
    auto found = discountByMatchType.find(matchTypeName);
    return found == discountByMatchType.end() ? MatchTypeDiscountData() : found->second;
}

bool MatchTypeDataProviderService::HasDiscounts() const {
    return std::ranges::any_of(discountByMatchType, [](auto& discount) { return discount.second.IsActive(); });
}

bool MatchTypeDataProviderService::HaveDiscountsEnded() const { return hadDiscounts && !HasDiscounts(); }

int MatchTypeDataProviderService::GetFullEntryCost(const std::string& matchTypeName, bool asGameMaster) const {
    auto* type = GetByName(matchTypeName);
    // The cast drops the fraction, so 9.9 becomes 9. An unknown type costs 0, which
    // ReportEntryCost treats like a free match.
    return type ? int((asGameMaster ? type->GodEntryCost : type->EntryCost).Amount) : 0;
}

int MatchTypeDataProviderService::GetEntryCost(const std::string& matchTypeName, bool asGameMaster) const {
    const int full = GetFullEntryCost(matchTypeName, asGameMaster);
    const auto discount = GetDiscount(matchTypeName);
    // Asks the clock again, because the stored slot may have ended since the list came: 200 coins
    // at 30 percent cost 140 until then and 200 afterwards.
    return discount.IsActive() ? MatchEntryDiscountCalculator::CalculateDiscountedPrice(full, discount.DiscountPercent)
                               : full;
}

}  // namespace lobby
