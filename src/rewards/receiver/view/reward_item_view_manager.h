#pragma once
#include "rewards/receiver/view/reward_item_views.h"

namespace rewards {

struct MissingRewardPrefabException : std::runtime_error {
    using runtime_error::runtime_error;
};

struct DuplicateRewardInstanceException : std::runtime_error {
    explicit DuplicateRewardInstanceException(const RewardInstanceId& id)
        : std::runtime_error("A reward item view is already registered for instance '" + id.Value + "'.") {}
};

struct UnknownRewardInstanceException : std::runtime_error {
    explicit UnknownRewardInstanceException(const RewardInstanceId& id)
        : std::runtime_error("No reward item view is registered for instance '" + id.Value + "'.") {}
};

struct DefaultLoanItemTextFormatter {
    /// "For 1 day and 2 hours", in the player's language.
    static std::string Format(std::chrono::milliseconds remaining);
};

/// Builds the view for a reward's kind. The maps hold names of templates.
struct VornRewardItemViewFactory {
    std::map<std::string, std::string> currencyPrefabs;  // by identifier in lower case
    std::map<AssetType, std::string> assetPrefabs;
    std::string supporterPrefab;

    VornRewardItemView& Create(const RewardPresentationEntry& entry, engine::Node& host) const;

private:
    const std::string& PrefabFor(const CurrencyRewardItem& reward) const;
    const std::string& PrefabFor(const AssetRewardItem& reward) const;
    const std::string& PrefabFor(const SupporterRewardItem& reward) const;
};

/// Creates the item views of a presentation and keeps them by instance id.
class RewardItemViewManager final : public engine::Object {
public:
    RewardItemViewManager(VornRewardItemViewFactory factory, engine::Own<ProjectRewardVisualAssetProvider> visuals)
        : factory_(std::move(factory)), visuals_(std::move(visuals)) {}

    /// Waits for the picture. When that fails, or `scope` ends meanwhile, nothing is left behind.
    engine::Task<> CreateAsync(RewardPresentationEntry entry, engine::Node& host, engine::Object& scope);
    VornRewardItemView& Get(const RewardInstanceId& id) const;
    void Release(const RewardInstanceId& id);
    void ReleaseAll();

private:
    VornRewardItemViewFactory factory_;
    engine::Own<ProjectRewardVisualAssetProvider> visuals_;
    std::map<RewardInstanceId, engine::Ref<VornRewardItemView>> views_;
};

}  // namespace rewards
