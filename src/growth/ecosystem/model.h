#pragma once
#include "engine/kernel/record.h"

/// The player's accounts in the studio's other games, and what they earn here.
namespace growth::ecosystem {

enum class RewardTrigger { Purchase, GameWin };
/// "game_win", or else a purchase.
RewardTrigger TriggerNamed(const engine::Json& triggerType);

struct PackageItem {
    std::string Name, Currency;
    int Amount = 0;
    std::string CurrencyImageUrl;
    FIELDS(kSnakeCase, Name, (Currency, "currency.name"), Amount, (CurrencyImageUrl, "currency.image_url"))
};

struct RewardPackage {
    int Id = 0;
    std::string Name, ImageUrl;
    std::vector<PackageItem> Items;
    FIELDS(kSnakeCase, Id, Name, ImageUrl, Items)
};

struct RewardInfo {
    RewardTrigger Trigger = RewardTrigger::Purchase;
    RewardPackage Package;  // without items when the server sends none
    FIELDS((Package, "reward_package"))
    void AfterRead(const engine::Json& from) { Trigger = TriggerNamed(from["trigger_type"]); }
};

struct ClaimedReward : RewardInfo {
    int Id = 0;
    std::string SourceGamePrefix;
    DERIVED_FIELDS(RewardInfo, kSnakeCase, Id, SourceGamePrefix)
};

/// Earned in another game, and not yet collected.
struct PendingReward : ClaimedReward {
    std::string SourceGameName, SourceAppId;
    DERIVED_FIELDS(ClaimedReward, kSnakeCase, SourceAppId)
};

using StoreLinks = std::map<std::string, std::string>;  // by market key

struct Game {
    int Id = 0;
    std::string Prefix, DisplayName;  // a player's id there is the prefix, a dash and digits
    StoreLinks DownloadLinks;
    std::string IconUrl;
    bool IsLinked = false;
    std::string LinkedAppId;
    double PurchaseRewardPercentage = 0;
    std::vector<RewardInfo> Rewards;
    int Priority = 0;  // smaller first
    std::string Tooltip;
    FIELDS(kSnakeCase, Id, (Prefix, "game_prefix"), DisplayName, DownloadLinks, (IconUrl, "config.game_icon_url"),
           IsLinked, (LinkedAppId, "app_id"), PurchaseRewardPercentage, Rewards, Priority, (Tooltip, "config.tooltip"))

    std::vector<RewardInfo> WinRewards() const;
};

struct Ecosystem {
    std::string SelfId;
    std::vector<Game> Games;  // in display order
    FIELDS(kSnakeCase, Games)
    void AfterRead(const engine::Json&);
};

struct LinkResult {
    std::string TargetAppId, TargetGamePrefix;
    bool IsFirstTimeLink = false;
    FIELDS(kSnakeCase, TargetAppId, TargetGamePrefix, IsFirstTimeLink)
};

/// A refused link. Its message is for the player.
struct LinkException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// One item for each value of `key`, in the order of first appearance, with the amounts added up.
std::vector<PackageItem> SumItems(const std::vector<RewardInfo>& rewards, std::string PackageItem::* key);

/// What waits from one game.
struct PrizeSummary {
    std::string title;
    std::vector<PackageItem> items;
};
/// Leaves out the games whose rewards have no items.
std::vector<PrizeSummary> SummarizePrizes(const std::vector<PendingReward>& pending);

}  // namespace growth::ecosystem
