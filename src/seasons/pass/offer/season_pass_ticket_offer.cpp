#include "seasons/pass/offer/season_pass_ticket_offer.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace seasons {
namespace {

using TicketRewards = std::vector<SeasonPassTicketReward>;

bool MatchesTier(const std::string& received, SubscriptionType rewardTier, SubscriptionType cardTier) {
    const std::string token = Lower(Trimmed(received));
    if (token == "all" || token == "any") return true;
    if (token == "self" || token == "own" || token == "current") return rewardTier == cardTier;
    if (token == "lower" || token == "included") return rewardTier > SubscriptionType::Free && rewardTier < cardTier;
    return token == Lower(EnumName(rewardTier)) || token == std::to_string(int(rewardTier));
}

bool MatchesItemType(const std::string& received, const SeasonPassTicketReward& reward) {
    const std::string token = Lower(Trimmed(received));
    return !token.empty() && (token == "any" || token == Lower(reward.TypeKey) || token == reward.ItemName);
}

std::string FormatPrice(double price) {
    constexpr double kHighest = 1e15;
    return Texts::Get("season.price", {ui::NumberText(std::int64_t(std::clamp(price, -kHighest, kHighest)))});
}

/// The amount of a reward that adds up with others of its track, or null.
inventory::Currency* MergeableCurrency(SeasonPassTicketReward& reward) {
    if (reward.TypeKey == SeasonPassTicketRewardType::GoldenName || reward.RewardData->isChest) return nullptr;
    auto* currency = std::get_if<CurrencyReward>(&reward.RewardData->rewards.front());
    return currency ? &currency->currency : nullptr;
}

TicketRewards MergeCurrencies(TicketRewards rewards) {
    TicketRewards merged;
    std::map<std::pair<SubscriptionType, std::string>, std::size_t> firstOfKind;
    for (SeasonPassTicketReward& reward : rewards) {
        if (const inventory::Currency* currency = MergeableCurrency(reward)) {
            const auto [first, isFirst] = firstOfKind.try_emplace({reward.Tier, reward.ItemName}, merged.size());
            if (!isFirst) {
                MergeableCurrency(merged[first->second])->amount += currency->amount;
                continue;
            }
        }
        merged.push_back(std::move(reward));
    }
    return merged;
}

std::vector<SeasonPassRewardData> ReadablePieces(const SeasonPassRewardData& data, bool expandChests) {
    if (data.isChest && !expandChests) return {data};
    std::vector<SeasonPassRewardData> pieces;
    for (const Reward& reward : data.rewards)
        if (GetRewardContent(reward)) pieces.push_back({.rewards = {reward}});
    return pieces;
}

enum class TicketSteps { Initial, Later };

TicketRewards BuildRewards(const std::vector<TierData>& tiers, SubscriptionType cardTier,
                           const SeasonPassTicketRewardOrder& order, TicketSteps steps) {
    TicketRewards rewards;
    for (const TierData& tier : tiers) {
        if ((tier.step == 0) != (steps == TicketSteps::Initial)) continue;
        if (!order.Includes(tier.subscriptionType, cardTier)) continue;
        for (const SeasonPassRewardData& piece : ReadablePieces(tier.reward, order.dto.ExpandChests))
            rewards.push_back({.RewardData = piece,
                               .Tier = tier.subscriptionType,
                               .Step = tier.step,
                               .TypeKey = SeasonPassTicketRewardType::Resolve(piece),
                               .ItemName = piece.isChest ? "" : ItemNameOf(piece.rewards.front()),
                               .SourceIndex = int(rewards.size())});
    }
    return order.Sort(MergeCurrencies(std::move(rewards)), cardTier);
}

void WritePrices(SeasonPassTicketOffer& offer) {
    const SeasonPassPlanPrice& price = offer.PricePackage->planPrice;
    offer.PriceText = SeasonPassTicketOfferPageFactory::PayableText(price);
    if (price.HasOriginalPrice()) offer.OriginalPriceText = FormatPrice(price.Price);
    offer.DiscountText = offer.PricePackage->badgeName;
    if (offer.DiscountText.empty() && price.IsOnSale())
        offer.DiscountText = ui::NumberText(price.DiscountPercentage()) + "٪";
}

std::optional<SeasonPassTicketOffer> CreateOffer(SubscriptionType tier, const OwnedPlans& owned,
                                                 const std::vector<TierData>& tiers,
                                                 const SeasonPassSubscriptionPageDto& prices,
                                                 const SeasonPassTicketOfferPageDto& page) {
    SeasonPassTicketOffer offer{.Tier = tier,
                                .PricePackage = prices.ResolvePricePackage(tier, owned),
                                .IsUpgrade = SeasonPassSubscriptionCatalog::IsUpgradeFrom(owned, tier),
                                .IsOwned = owned.contains(tier),
                                .IncludedPlanFormat = page.includedPlanFormat,
                                .InitialRewardsOrder = {page.initialRewardsOrder}};
    if (!offer.PricePackage && !offer.IsOwned) {
        WarnSeasonPass("no ShopPackage found for subscription type: " + SeasonPassSubscriptionCatalog::NameOf(tier));
        return std::nullopt;
    }
    if (offer.PricePackage) WritePrices(offer);
    if (tier > SubscriptionType::Paid)
        if (const auto lower = prices.ResolvePricePackage(SubscriptionType(int(tier) - 1), {}))
            offer.IncludedPlanName = lower->packageName;
    for (const auto& [plan, text] : page.infoTexts)
        if (EqualsIgnoringCase(plan, EnumName(tier))) offer.InfoText = text;
    offer.InitialRewards = BuildRewards(tiers, tier, offer.InitialRewardsOrder, TicketSteps::Initial);
    offer.Rewards = BuildRewards(tiers, tier, {page.rewardsOrder}, TicketSteps::Later);
    return offer;
}

}  // namespace

bool SeasonPassGoldenNameReward::Matches(std::string itemName) {
    std::erase(itemName, '_');
    return EqualsIgnoringCase(itemName, SeasonPassTicketRewardType::GoldenName);
}

std::string SeasonPassTicketRewardType::Resolve(const SeasonPassRewardData& data) {
    if (data.isChest) return Chest;
    const Reward& reward = data.rewards.front();
    const std::string name = ItemNameOf(reward);
    if (SeasonPassGoldenNameReward::Matches(name)) return GoldenName;
    if (auto* asset = std::get_if<AssetReward>(&reward)) return Lower(EnumName(asset->asset.assetType));
    if (!std::holds_alternative<CurrencyReward>(reward)) return Unknown;
    return name.find("coupon") != name.npos ? EmoteCoupon : Currency;
}

int SeasonPassTicketRewardOrder::TierRank(SubscriptionType rewardTier, SubscriptionType cardTier) const {
    const auto matches = [&](const std::string& token) { return MatchesTier(token, rewardTier, cardTier); };
    return int(std::ranges::find_if(dto.TierOrder, matches) - dto.TierOrder.begin());
}

int SeasonPassTicketRewardOrder::ItemTypeRank(const SeasonPassTicketReward& reward) const {
    const auto matches = [&](const std::string& token) { return MatchesItemType(token, reward); };
    return int(std::ranges::find_if(dto.ItemTypeOrder, matches) - dto.ItemTypeOrder.begin());
}

int SeasonPassTicketRewardOrder::RankOf(SeasonPassTicketOrderField field, const SeasonPassTicketReward& reward,
                                        SubscriptionType cardTier) const {
    if (field == SeasonPassTicketOrderField::Tier) return TierRank(reward.Tier, cardTier);
    return field == SeasonPassTicketOrderField::ItemType ? ItemTypeRank(reward) : reward.Step;
}

bool SeasonPassTicketRewardOrder::Includes(SubscriptionType rewardTier, SubscriptionType cardTier) const {
    return TierRank(rewardTier, cardTier) < int(dto.TierOrder.size());
}

TicketRewards SeasonPassTicketRewardOrder::Sort(TicketRewards rewards, SubscriptionType cardTier) const {
    std::ranges::sort(rewards, [&](const SeasonPassTicketReward& left, const SeasonPassTicketReward& right) {
        for (const SeasonPassTicketOrderKey& key : dto.SortKeys) {
            const int leftRank = RankOf(key.Field, left, cardTier);
            const int rightRank = RankOf(key.Field, right, cardTier);
            if (leftRank != rightRank) return (leftRank < rightRank) != key.IsDescending;
        }
        return left.SourceIndex < right.SourceIndex;
    });
    return rewards;
}

std::string SeasonPassTicketOfferPageFactory::PayableText(const SeasonPassPlanPrice& price) {
    return price.IsFree() ? Texts::Get("season.free") : FormatPrice(price.DisplayPrice);
}

std::optional<SeasonPassTicketOfferPage> SeasonPassTicketOfferPageFactory::Create(
    const SeasonPassModel& model, const SeasonPassSubscriptionPageDto& prices,
    const SeasonPassTicketOfferPageDto& page) {
    const OwnedPlans& owned = model.subscriptionTypes;
    SeasonPassTicketOfferPage result{
        .HeaderTitleText = page.titleText.empty() ? prices.titleText : page.titleText,
        .FinishDate = model.seasonPassFinishDateTime,
        .IsUpgradeOffer = prices.upgradePricePackage &&
                          SeasonPassSubscriptionCatalog::IsUpgradeFrom(owned, SubscriptionType::Premium)};
    const std::vector<TierData> tiers = SeasonPassDataGenerator::GenerateTiersData(model);
    for (SubscriptionType tier : SeasonPassSubscriptionCatalog::PurchasableTiers)
        if (auto offer = CreateOffer(tier, owned, tiers, prices, page)) result.Offers.push_back(std::move(*offer));
    if (!result.Offers.empty()) return result;
    WarnSeasonPass("no purchasable plan is priced, the ticket offer page has nothing to show");
    return std::nullopt;
}

}  // namespace seasons
