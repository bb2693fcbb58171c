/*
 * Builds the views of a presentation's rewards and keeps them by instance id until they are
 * released. CreateAsync waits for the picture first, then lets the factory choose a template by
 * the reward's kind, and finally puts the picture, the amount and the attributes' texts on the new
 * view. Which text an attribute shows is settled by overloads, at compile time. Get and Release
 * work on the map that CreateAsync fills, so a view can be fetched only after its creation has got
 * past the picture.
 */
#include "rewards/receiver/view/reward_item_view_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"

using namespace engine;

namespace rewards {
namespace {

struct LoanDurationAttributeViewPresenter {
    static void Present(const LoanDurationAttribute& loan, VornRewardItemView& view) {
        view.ShowLoanText(DefaultLoanItemTextFormatter::Format(loan.Duration));
    }
};
struct SupporterTierAttributeViewPresenter {
    static void Present(const SupporterTierAttribute& tier, VornRewardItemView& view) {
        view.ShowSupporterTier(tier.TierLabel);
    }
};

/// What each attribute shows on a view. An attribute without a presenter here doesn't compile.
struct RewardAttributeViewPresenterRegistry : LoanDurationAttributeViewPresenter, SupporterTierAttributeViewPresenter {
    using LoanDurationAttributeViewPresenter::Present;
    using SupporterTierAttributeViewPresenter::Present;
    static void Present(const CouponVisualAttribute&, VornRewardItemView&) {}  // these two choose the picture
    static void Present(const RemoteVisualAttribute&, VornRewardItemView&) {}

    // The held type of each attribute picks the Present overload. What a view has no place for is
    // dropped by the empty virtual methods of the base view, so a tier on a currency reward
    // changes nothing.
    template <class Item> static void PresentAll(const Item& item, VornRewardItemView& view) {
        for (auto& attribute : item.Attributes)
            std::visit([&](auto& held) { Present(held, view); }, attribute);
    }
};

}  // namespace

// Splits the duration from the largest unit down and joins the parts with the translated "and".
// For example, 93,784,000 ms gives 1 day, 2 hours, 3 minutes and 4 seconds.
std::string DefaultLoanItemTextFormatter::Format(std::chrono::milliseconds remaining) {
    using namespace std::chrono;
    const std::pair<const char*, seconds> units[] = {
        {"day", days(1)}, {"hour", hours(1)}, {"minute", minutes(1)}, {"second", seconds(1)}};
    std::vector<std::string> parts;
    for (auto& [unit, length] : units) {
        // Whole units are counted first and the rest is carried to the next smaller unit, so the
        // order of the table matters. Units that come to zero are left out: 86,700,000 ms reads as
        // 1 day and 5 minutes, without hours.
        const auto count = remaining / length;
        remaining %= length;
        if (count <= 0) continue;
        const std::string digits = std::to_string(count);
        parts.push_back(Texts::Get(std::string("rewards.loan.") + unit,
                                   {Texts::Locale() == "fa" ? utf8::PersianDigits(digits) : digits}));
    }
    return Texts::Get("rewards.loan.for", {Join(parts, Texts::Get("rewards.loan.and"))});
}

// ---- The factory

VornRewardItemView& VornRewardItemViewFactory::Create(const RewardPresentationEntry& entry, Node& host) const {
    // A missing binding throws here, before a node is built, so the host stays as it was.
    const std::string prefab = std::visit([this](auto& reward) { return PrefabFor(reward); }, entry.Reward);
    Node& node = Templates::Build(prefab, host);
    node.name = IdentifierOf(entry.Reward) + "_" + entry.InstanceId.Value;
    auto& view = *node.Find<VornRewardItemView>();
    // The call is virtual, so a supporter view hides its tier sign as well. It has to come before
    // any attribute is shown, or it would hide that again.
    view.ResetView();
    return view;
}

// The identifier is lowered before the lookup, so "Gold" finds the key "gold"; a key with capitals
// would never match.
const std::string& VornRewardItemViewFactory::PrefabFor(const CurrencyRewardItem& reward) const {
    const auto found = currencyPrefabs.find(Lower(reward.Identifier));
    if (found != currencyPrefabs.end()) return found->second;
    throw MissingRewardPrefabException("No currency reward prefab is bound for identifier '" + reward.Identifier +
                                       "'.");
}

const std::string& VornRewardItemViewFactory::PrefabFor(const AssetRewardItem& reward) const {
    const auto found = assetPrefabs.find(reward.AssetType);
    if (found != assetPrefabs.end()) return found->second;
    throw MissingRewardPrefabException("No asset reward prefab is bound for asset type '" + EnumName(reward.AssetType) +
                                       "' (reward '" + reward.Identifier + "').");
}

// One template serves all supporter rewards, and an empty name counts as not bound.
const std::string& VornRewardItemViewFactory::PrefabFor(const SupporterRewardItem& reward) const {
    if (!supporterPrefab.empty()) return supporterPrefab;
    throw MissingRewardPrefabException("No supporter reward prefab is bound (reward '" + reward.Identifier + "').");
}

// ---- The manager

Task<> RewardItemViewManager::CreateAsync(RewardPresentationEntry entry, Node& host, Object&) {
    // Checked before the picture is requested, so a repeated id costs no loading and leaves the
    // first view alone.
    if (views_.contains(entry.InstanceId)) throw DuplicateRewardInstanceException(entry.InstanceId);
    // No node exists during this wait. The entry was taken by value, so it is still valid when the
    // coroutine goes on.
    const RewardVisualData visual = co_await visuals_->GetVisualAsync(entry.Reward);

    auto& view = factory_.Create(entry, host);
    // Registered before the view is filled, so Release can still find and destroy it if a later
    // step throws.
    views_[entry.InstanceId] = &view;
    view.Content().rect.scale = {};  // until the intro reveals it
    view.ApplyVisual(visual);
    // Not awaited: the view goes on with the picture it has, and the late one takes its place when
    // it arrives.
    if (visual.LatePicture) view.ReplaceWithLatePicture(*visual.LatePicture).Forget();
    if (auto* currency = std::get_if<CurrencyRewardItem>(&entry.Reward)) view.ShowAmount(currency->Amount);
    std::visit([&](auto& reward) { RewardAttributeViewPresenterRegistry::PresentAll(reward, view); }, entry.Reward);
}

// An entry whose reference is empty counts as unknown too, so a caller gets a usable view or an
// exception.
VornRewardItemView& RewardItemViewManager::Get(const RewardInstanceId& id) const {
    const auto found = views_.find(id);
    if (found == views_.end() || !found->second) throw UnknownRewardInstanceException(id);
    return *found->second;
}

// The entry leaves the map before its node is destroyed, so the map doesn't offer a view that is
// going away. An unknown id yields an empty handle and nothing happens, which makes a second
// release harmless.
void RewardItemViewManager::Release(const RewardInstanceId& id) {
    const auto entry = views_.extract(id);
    if (entry && entry.mapped()) entry.mapped()->GetNode().Destroy();
}

// Starts over from the first entry each time, because Release removes the one it is given. The id
// is copied since Release takes it by reference while the entry holding the original is taken out.
void RewardItemViewManager::ReleaseAll() {
    while (!views_.empty())
        Release(RewardInstanceId(views_.begin()->first));
}

}  // namespace rewards
