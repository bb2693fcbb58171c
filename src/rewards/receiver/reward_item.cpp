/*
 * Builds the values that describe granted rewards and checks them on construction, so later code
 * can rely on identifiers that aren't blank and amounts above zero. GrantedRewardsPresentation
 * collects the items, and RewardPresentationEntries::Create gives each one an id of its own.
 */
#include "rewards/receiver/reward_item.h"

#include <glib.h>

#include "engine/kernel/strings.h"

namespace rewards {
namespace {

// Passes the text through so that constructors can check it in their initializer lists. Text that
// passes is kept as it is, without trimming.
std::string Required(std::string text, const char* complaint) {
    if (engine::IsBlank(text)) throw std::invalid_argument(complaint);
    return text;
}

std::string RequiredIdentifier(std::string text) {
    return Required(std::move(text), "A reward identifier must not be null, empty, or whitespace.");
}

}  // namespace

CouponVisualAttribute::CouponVisualAttribute(std::string visualIdentifier)
    : VisualIdentifier(Required(std::move(visualIdentifier), "A coupon visual identifier is required.")) {}

LoanDurationAttribute::LoanDurationAttribute(std::chrono::milliseconds duration) : Duration(duration) {
    // One millisecond is the shortest duration accepted.
    if (duration.count() <= 0) throw std::out_of_range("A loan duration must be greater than zero.");
}

RemoteVisualAttribute::RemoteVisualAttribute(std::string url)
    : Url(Required(std::move(url), "A remote visual url must not be null, empty, or whitespace.")) {}

SupporterTierAttribute::SupporterTierAttribute(std::string tierLabel)
    : TierLabel(Required(std::move(tierLabel), "A supporter tier label must not be null, empty, or whitespace.")) {}

CurrencyRewardItem::CurrencyRewardItem(std::string identifier, std::int64_t amount,
                                       RewardAttributes<CurrencyRewardAttribute> attributes)
    : Identifier(RequiredIdentifier(std::move(identifier))), Amount(amount), Attributes(std::move(attributes)) {
    // Runs after the members are set, so a blank identifier together with an amount of 0 reports
    // the identifier.
    if (amount < 1) throw std::out_of_range("A currency reward amount must be greater than zero.");
}

AssetRewardItem::AssetRewardItem(std::string identifier, rewards::AssetType assetType,
                                 RewardAttributes<AssetRewardAttribute> attributes)
    : Identifier(RequiredIdentifier(std::move(identifier))), AssetType(assetType), Attributes(std::move(attributes)) {}

// The supporter type serves as the identifier, which lets IdentifierOf treat all kinds of reward
// alike.
SupporterRewardItem::SupporterRewardItem(std::string supporterType,
                                         RewardAttributes<SupporterRewardAttribute> attributes)
    : Identifier(RequiredIdentifier(std::move(supporterType))), Attributes(std::move(attributes)) {}

const std::string& IdentifierOf(const RewardItem& reward) {
    // The return type has to be spelled out. Without it the lambda would return a copy, and the
    // function a reference to a destroyed string.
    return std::visit([](auto& item) -> const std::string& { return item.Identifier; }, reward);
}

// Checks only that the value isn't blank, not that a destination of that name is bound.
RewardDestinationId::RewardDestinationId(std::string value)
    : Value(Required(std::move(value), "A reward destination identifier must not be null, empty, or whitespace.")) {}

RewardInstanceId RewardInstanceId::New() {
    // GLib allocates the text and leaves it to the caller, so it is released with g_free after the
    // return value has copied it.
    const std::unique_ptr<char, decltype(&g_free)> text(g_uuid_string_random(), g_free);
    return {text.get()};
}

GrantedRewardsPresentation::GrantedRewardsPresentation(std::vector<GrantedRewardPresentationItem> items)
    : items_(std::move(items)) {
    // Checks the member, because the parameter has been moved from.
    if (items_.empty()) throw std::invalid_argument("A granted rewards presentation must contain at least one item.");
}

// Keeps the order of the items and copies them, so the entries don't depend on the presentation's
// lifetime. Two equal rewards still get different ids, and a second call gives new ones.
RewardPresentationEntries RewardPresentationEntries::Create(const GrantedRewardsPresentation& presentation) {
    RewardPresentationEntries entries;
    for (auto& item : presentation.Items())
        entries.push_back({RewardInstanceId::New(), item.Reward, item.Destination});
    return entries;
}

}  // namespace rewards
