#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace lobby {

/// One step of a timed discount. The slots follow each other from the window's start.
struct DiscountSlotDto {
    std::int64_t DurationSeconds = 0;
    int DiscountPercent = 0, Index = 0;
    FIELDS(kSnakeCase, DurationSeconds, DiscountPercent, Index)
};
struct DiscountWindowDto {
    std::string Name, Description;
    std::int64_t StartTimeTimestamp = 0;
    std::vector<DiscountSlotDto> Slots;
    FIELDS(kSnakeCase, Name, Description, StartTimeTimestamp, Slots)
};

struct EntryCostDto {
    float Amount = 0;
    FIELDS(kSnakeCase, Amount)
};
struct TagAsSpecialCostDto {
    float Amount = 0;
    int Currency = 0;  // its id
    FIELDS(kSnakeCase, Amount, Currency)
};

/// A kind of match that the server offers, such as "server_authoritative".
struct MatchTypeListItemDto {
    int Id = 0, GodMinimunCup = 0;
    std::string Name;
    bool IsActive = false, TvAvailable = false;  // TvAvailable: others may watch it
    EntryCostDto EntryCost, GodEntryCost;
    std::optional<DiscountWindowDto> CurrentDiscountWindow;
    TagAsSpecialCostDto TagAsSpecialCost;
    FIELDS(kSnakeCase, Id, (GodMinimunCup, "god_minimum_cup"), Name, IsActive, EntryCost, GodEntryCost,
           CurrentDiscountWindow, TagAsSpecialCost, TvAvailable)
};

/// A discount and its end, in the server's Unix seconds.
struct MatchTypeDiscountData {
    int DiscountPercent = 0;
    std::int64_t DiscountEndTimeUtc = 0;
    bool IsActive() const;
};

struct MatchEntryDiscountCalculator {
    static bool IsDiscountActive(int discountPercent, std::int64_t discountEndTimeUtc);
    static int CalculateDiscountedPrice(int originalPrice, int discountPercent);
    /// The slot of this moment; no discount before the first and after the last.
    static MatchTypeDiscountData ResolveActiveDiscount(const std::optional<DiscountWindowDto>& window);
};

/// What the popups that lead into a match say on their banner in a time of discounts.
struct DiscountWindowBannerTheme {
    std::string UpperText, LowerText, ImageUrl;
    FIELDS(kSnakeCase, kLenient, UpperText, LowerText, ImageUrl)
};

/// The server's settings for the matches that a client hosts, as it sent them. They may hold a key: never log them.
struct MatchConfigurationData {
    engine::Json settings;
    /// None outside such a time.
    std::optional<DiscountWindowBannerTheme> FindDiscountBanner() const;
};

/// Caches the match types and their prices. Empty until the start-up has fetched them.
class MatchTypeDataProviderService final : public engine::Object, public foundation::Service {
public:
    engine::Task<foundation::LoadOutcome> RequestAndCache();  // a failure keeps the old cache
    void Cache(std::vector<MatchTypeListItemDto> types);

    engine::Event<> changed;  // a list has come

    const std::vector<MatchTypeListItemDto>& GetResponse() const { return response; }
    const MatchTypeListItemDto* GetByName(const std::string& name) const;
    /// As it was when the list came: the next slot of the same window counts from the next list on.
    MatchTypeDiscountData GetDiscount(const std::string& matchTypeName) const;
    bool HasDiscounts() const;  // that run now
    /// Whether there have been discounts, none of which runs any more.
    bool HaveDiscountsEnded() const;
    /// In coins: without a discount, and what the player pays now.
    int GetFullEntryCost(const std::string& matchTypeName, bool asGameMaster = false) const;
    int GetEntryCost(const std::string& matchTypeName, bool asGameMaster = false) const;

    engine::Task<foundation::LoadOutcome> GetMatchConfigurationFromServer();  // a failure keeps the old one
    /// None until the start-up has fetched it.
    const std::optional<MatchConfigurationData>& GetMatchConfigurationData() const { return matchConfigurationData; }
    void SetMatchConfigurationData(MatchConfigurationData data) { matchConfigurationData = std::move(data); }

private:
    std::vector<MatchTypeListItemDto> response;
    std::map<std::string, MatchTypeDiscountData> discountByMatchType;
    bool hadDiscounts = false;  // in this list or an earlier one
    std::optional<MatchConfigurationData> matchConfigurationData;
};

}  // namespace lobby
