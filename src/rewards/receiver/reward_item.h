#pragma once
#include <chrono>
#include <optional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "engine/kernel/object.h"

// What the player was granted, as values. Constructors throw std::invalid_argument or std::out_of_range for what can't
// be shown.
namespace rewards {

/// The id of the picture that shows a coupon.
struct CouponVisualAttribute {
    explicit CouponVisualAttribute(std::string visualIdentifier);
    std::string VisualIdentifier;
    bool operator==(const CouponVisualAttribute&) const = default;
};

/// How long a lent item stays with the player.
struct LoanDurationAttribute {
    explicit LoanDurationAttribute(std::chrono::milliseconds duration);
    std::chrono::milliseconds Duration;
    bool operator==(const LoanDurationAttribute&) const = default;
};

/// A picture to download and show in place of the catalogue's.
struct RemoteVisualAttribute {
    explicit RemoteVisualAttribute(std::string url);
    std::string Url;
    bool operator==(const RemoteVisualAttribute&) const = default;
};

struct SupporterTierAttribute {
    explicit SupporterTierAttribute(std::string tierLabel);
    std::string TierLabel;
    bool operator==(const SupporterTierAttribute&) const = default;
};

// Which attributes each kind of item may carry.
using CurrencyRewardAttribute = std::variant<CouponVisualAttribute, RemoteVisualAttribute>;
using AssetRewardAttribute = std::variant<LoanDurationAttribute, RemoteVisualAttribute>;
using SupporterRewardAttribute = std::variant<SupporterTierAttribute>;

/// The attributes of one item, in order, at most one of each class.
template <class T> class RewardAttributes {
public:
    RewardAttributes() = default;
    RewardAttributes(std::initializer_list<T> attributes) : RewardAttributes(std::vector<T>(attributes)) {}
    explicit RewardAttributes(std::vector<T> attributes) : all_(std::move(attributes)) {
        for (const T& attribute : all_)
            if (std::ranges::count(all_, attribute.index(), &T::index) > 1) RefuseTwice(attribute);
    }

    template <class A> const A* TryGet() const {
        for (const T& attribute : all_)
            if (auto* found = std::get_if<A>(&attribute)) return found;
        return nullptr;
    }
    template <class A> bool Has() const { return TryGet<A>() != nullptr; }
    std::size_t Count() const { return all_.size(); }
    auto begin() const { return all_.begin(); }
    auto end() const { return all_.end(); }
    bool operator==(const RewardAttributes&) const = default;

private:
    [[noreturn]] static void RefuseTwice(const T& attribute) {
        const std::string name = std::visit([](auto& held) { return engine::TypeName(typeid(held)); }, attribute);
        throw std::invalid_argument("A reward attribute collection must not contain two '" +
                                    name.substr(name.rfind(':') + 1) + "' entries.");
    }

    std::vector<T> all_;
};

/// An amount of "coin", "gem" or "coupon".
struct CurrencyRewardItem {
    CurrencyRewardItem(std::string identifier, std::int64_t amount,
                       RewardAttributes<CurrencyRewardAttribute> attributes = {});
    std::string Identifier;
    std::int64_t Amount;
    RewardAttributes<CurrencyRewardAttribute> Attributes;
    bool operator==(const CurrencyRewardItem&) const = default;
};

enum class AssetType { Sticker, Avatar, Frame, Coupon, TableItem, DecorativeItem };

/// One thing, by its id in its catalogue.
struct AssetRewardItem {
    AssetRewardItem(std::string identifier, AssetType assetType,
                    RewardAttributes<AssetRewardAttribute> attributes = {});
    std::string Identifier;
    rewards::AssetType AssetType;
    RewardAttributes<AssetRewardAttribute> Attributes;
    bool operator==(const AssetRewardItem&) const = default;
};

struct SupporterRewardItem {
    explicit SupporterRewardItem(std::string supporterType, RewardAttributes<SupporterRewardAttribute> attributes = {});
    std::string Identifier;
    RewardAttributes<SupporterRewardAttribute> Attributes;
    bool operator==(const SupporterRewardItem&) const = default;
};

using RewardItem = std::variant<CurrencyRewardItem, AssetRewardItem, SupporterRewardItem>;
const std::string& IdentifierOf(const RewardItem& reward);

/// Where a reward flies to: "coin", "gem" or "avatar", as the receiver's configuration binds them.
struct RewardDestinationId {
    explicit RewardDestinationId(std::string value);
    std::string Value;
    bool operator==(const RewardDestinationId&) const = default;
};

/// Tells apart the items of all presentations.
struct RewardInstanceId {
    static RewardInstanceId New();
    std::string Value;
    auto operator<=>(const RewardInstanceId&) const = default;
};

/// Without a destination the item is shown, then hidden in place.
struct GrantedRewardPresentationItem {
    RewardItem Reward;
    std::optional<RewardDestinationId> Destination = {};
};

class GrantedRewardsPresentation {
public:
    explicit GrantedRewardsPresentation(std::vector<GrantedRewardPresentationItem> items);
    const std::vector<GrantedRewardPresentationItem>& Items() const { return items_; }

private:
    std::vector<GrantedRewardPresentationItem> items_;
};

struct RewardPresentationEntry {
    RewardInstanceId InstanceId;
    RewardItem Reward;
    std::optional<RewardDestinationId> Destination;
};

struct RewardPresentationEntries : std::vector<RewardPresentationEntry> {
    /// One entry for each item, with a fresh id.
    static RewardPresentationEntries Create(const GrantedRewardsPresentation& presentation);
};

}  // namespace rewards
