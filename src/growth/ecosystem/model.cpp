#include "growth/ecosystem/model.h"

#include <algorithm>

namespace growth::ecosystem {

RewardTrigger TriggerNamed(const engine::Json& triggerType) {
    return triggerType == engine::Json("game_win") ? RewardTrigger::GameWin : RewardTrigger::Purchase;
}

std::vector<RewardInfo> Game::WinRewards() const {
    std::vector<RewardInfo> wins = Rewards;
    std::erase_if(wins, [](auto& reward) { return reward.Trigger != RewardTrigger::GameWin; });
    return wins;
}

void Ecosystem::AfterRead(const engine::Json&) {
    std::stable_sort(Games.begin(), Games.end(), [](auto& a, auto& b) { return a.Priority < b.Priority; });
}

std::vector<PackageItem> SumItems(const std::vector<RewardInfo>& rewards, std::string PackageItem::* key) {
    std::vector<PackageItem> sums;
    for (auto& reward : rewards) {
        for (auto& item : reward.Package.Items) {
            auto sum = std::ranges::find(sums, item.*key, key);
            if (sum == sums.end()) {
                sums.push_back(item);
                continue;
            }
            sum->Amount = int(std::clamp<std::int64_t>(std::int64_t(sum->Amount) + item.Amount, INT32_MIN, INT32_MAX));
            if (sum->CurrencyImageUrl.empty()) sum->CurrencyImageUrl = item.CurrencyImageUrl;
        }
    }
    return sums;
}

std::vector<PrizeSummary> SummarizePrizes(const std::vector<PendingReward>& pending) {
    struct Source {
        std::string prefix, name;
        std::vector<RewardInfo> rewards;
    };
    std::vector<Source> sources;
    for (auto& reward : pending) {
        auto source = std::ranges::find(sources, reward.SourceGamePrefix, &Source::prefix);
        if (source == sources.end()) source = sources.insert(source, {reward.SourceGamePrefix, "", {}});
        if (source->name.empty()) source->name = reward.SourceGameName;
        source->rewards.push_back(reward);
    }
    std::vector<PrizeSummary> prizes;
    for (auto& source : sources) {
        auto items = SumItems(source.rewards, &PackageItem::Name);
        if (!items.empty()) prizes.push_back({source.name.empty() ? source.prefix : source.name, std::move(items)});
    }
    return prizes;
}

}  // namespace growth::ecosystem
