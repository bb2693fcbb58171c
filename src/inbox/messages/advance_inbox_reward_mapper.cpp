/*
 * Turns the items of an inbox reward into the shapes two reward screens take: result items for the
 * popup, and granted items for the reward receiver. Both paths go through the items in order, tell
 * the kind by a word in the currency name, and leave out what they can't show, so a result can be
 * shorter than the reward or empty. Present takes the first path and opens the popup only if
 * something is left.
 */
#include "inbox/messages/advance_inbox_reward_mapper.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "rewards/result/popup_reward_result.h"

namespace inbox::AdvanceInboxRewardMapper {
namespace {

constexpr auto CoinIdentifier = "coin", GemIdentifier = "gem", AvatarIdentifier = "avatar";

// The name is lowered but the word isn't, so a word passed here must be in lower case. It matches
// anywhere in the name: "Gold Coins" counts as "coin".
bool IsNamed(const InboxRewardItem& item, const char* word) {
    return engine::Lower(item.CurrencyName).find(word) != std::string::npos;
}

// Coin is tested before gem, so a name holding both words becomes "coin". Other names are kept,
// trimmed and lowered: " Ticket " gives "ticket", and a blank name gives an empty string, which
// MapItem rejects.
std::string NormalizeCurrencyIdentifier(const InboxRewardItem& item) {
    if (IsNamed(item, CoinIdentifier)) return CoinIdentifier;
    return IsNamed(item, GemIdentifier) ? GemIdentifier : engine::Lower(engine::Trimmed(item.CurrencyName));
}

std::optional<rewards::daily::RewardItem> MapToResultItem(const InboxRewardItem& item) {
    using enum rewards::daily::RewardItemType;
    using Currency = rewards::daily::RewardCurrencyItemImplementation;
    using Asset = rewards::daily::RewardAssetItemImplementation;
    using inventory::player_assets::AssetType;
    const std::string name = engine::Trimmed(item.CurrencyName);
    // Rounding comes before the check: 0.4 becomes 0 and is dropped, 0.5 becomes 1 and is kept.
    // The check covers avatars and stickers as well as currencies.
    const int amount = int(std::lround(item.Amount));
    if (amount < 1) return std::nullopt;
    if (IsNamed(item, CoinIdentifier)) return Currency{0, name, amount, CoinReward};
    if (IsNamed(item, GemIdentifier)) return Currency{0, name, amount, GemReward};
    if (IsNamed(item, AvatarIdentifier)) return Asset{0, name, AssetType::Avatar, item.ImageId, AvatarReward};
    if (IsNamed(item, "sticker")) return Asset{0, name, AssetType::Sticker, item.ImageId, AvatarReward};
    if (IsNamed(item, "coupon")) return Asset{0, name, AssetType::Sticker, item.ImageId, CouponReward};
    return std::nullopt;
}

std::optional<rewards::GrantedRewardPresentationItem> MapItem(const InboxRewardItem& item) {
    using Granted = rewards::GrantedRewardPresentationItem;
    // Avatars are handled before the amount is read, because the image id identifies them and
    // their amount plays no part here.
    if (IsNamed(item, AvatarIdentifier)) {
        if (!engine::IsBlank(item.ImageId))
            return Granted{rewards::AssetRewardItem(item.ImageId, rewards::AssetType::Avatar)};
        foundation::LogWarning("[AdvanceInbox] Avatar reward '{}' has no image id and was not presented.",
                               item.CurrencyName);
        return std::nullopt;
    }
    const std::int64_t amount = std::llround(item.Amount);
    const std::string identifier = NormalizeCurrencyIdentifier(item);
    // A currency that is neither coin nor gem still passes under its own name, whereas
    // MapToResultItem drops a name with none of its words.
    if (amount <= 0 || identifier.empty()) return std::nullopt;
    return Granted{rewards::CurrencyRewardItem(identifier, amount), rewards::RewardDestinationId(identifier)};
}

}  // namespace

std::vector<rewards::daily::RewardItem> MapToRewardResultItems(const InboxReward& reward) {
    std::vector<rewards::daily::RewardItem> items;
    for (auto& item : reward.Items)
        if (auto mapped = MapToResultItem(item)) items.push_back(std::move(*mapped));
    return items;
}

std::vector<rewards::GrantedRewardPresentationItem> Map(const InboxReward& reward) {
    std::vector<rewards::GrantedRewardPresentationItem> items;
    for (auto& item : reward.Items)
        if (auto mapped = MapItem(item)) items.push_back(std::move(*mapped));
    return items;
}

}  // namespace inbox::AdvanceInboxRewardMapper

void inbox::AdvanceInboxRewardPresenter::Present(const InboxReward& reward) {
    const auto items = AdvanceInboxRewardMapper::MapToRewardResultItems(reward);
    if (items.empty()) return foundation::LogWarning("[AdvanceInbox] The claimed reward had no presentable item.");
    if (auto* popup = foundation::Popups().OpenPopup<rewards::Popup_RewardResult>()) popup->Setup(items);
}
