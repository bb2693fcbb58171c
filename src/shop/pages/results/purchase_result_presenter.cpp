#include "shop/pages/results/purchase_result_presenter.h"

#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "inventory/loans/loan_item_initializer.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "shop/package/model/package_attributes.h"
#include "shop/pages/mode/gifting_screens.h"
#include "shop/pages/sections/section_data.h"
#include "shop/pages/support/support_section.h"
#include "ui/loading/curtain.h"

namespace shop {

using foundation::ServiceLocator;
using rewards::GrantedRewardPresentationItem;
using rewards::RewardDestinationId;

namespace {

// Rewards

constexpr const char* kAvatarDestination = "avatar";
constexpr const char* kCouponIdentifier = "coupon";
using MappedReward = std::optional<GrantedRewardPresentationItem>;

std::string VisualSlugOf(const Item& item) {
    auto* slug = item.GetAttribute<ItemVisualSlugAttribute>();
    return slug && !engine::IsBlank(slug->Slug) ? slug->Slug : "";
}

std::string ResolveAssetIdentifier(const Item& item) {
    const std::string slug = VisualSlugOf(item);
    return slug.empty() ? item.Identifier : slug;
}

template <class Attribute> void AddRemoteVisual(const Item& item, std::vector<Attribute>& attributes) {
    auto* url = item.GetAttribute<ItemVisualURLAttribute>();
    if (url && !engine::IsBlank(url->URL)) attributes.emplace_back(rewards::RemoteVisualAttribute(url->URL));
}

MappedReward MapVirtualCurrency(const Currency& currency) {
    if (currency.Amount < 1 || engine::IsBlank(currency.Identifier)) return std::nullopt;
    const std::string id = engine::Lower(currency.Identifier);
    return GrantedRewardPresentationItem{rewards::CurrencyRewardItem(id, currency.Amount), RewardDestinationId(id)};
}

MappedReward MapCoupon(const Currency& coupon) {
    if (coupon.Amount < 1 || engine::IsBlank(coupon.Identifier)) return std::nullopt;
    std::vector<rewards::CurrencyRewardAttribute> attributes{
        rewards::CouponVisualAttribute(ResolveAssetIdentifier(coupon))};
    AddRemoteVisual(coupon, attributes);
    return GrantedRewardPresentationItem{
        rewards::CurrencyRewardItem(kCouponIdentifier, coupon.Amount, rewards::RewardAttributes(attributes)),
        RewardDestinationId(kAvatarDestination)};
}

MappedReward MapAsset(const Item& asset, rewards::AssetType type) {
    const std::string id = ResolveAssetIdentifier(asset);
    if (engine::IsBlank(id)) return std::nullopt;
    std::vector<rewards::AssetRewardAttribute> attributes;
    AddRemoteVisual(asset, attributes);
    if (auto* loan = asset.GetAttribute<LoanItemAttribute>(); loan && loan->Duration.count() > 0)
        attributes.emplace_back(rewards::LoanDurationAttribute(loan->Duration));
    return GrantedRewardPresentationItem{rewards::AssetRewardItem(id, type, rewards::RewardAttributes(attributes)),
                                         RewardDestinationId(kAvatarDestination)};
}

MappedReward MapItem(const Item& item) {
    if (auto* currency = item.As<NormalCurrency<VirtualCurrency>>()) return MapVirtualCurrency(*currency);
    if (auto* coupon = item.As<NormalCurrency<CouponCurrency>>()) return MapCoupon(*coupon);
    if (item.Is<NormalAsset<Sticker>>()) return MapAsset(item, rewards::AssetType::Sticker);
    if (item.Is<NormalAsset<Avatar>>()) return MapAsset(item, rewards::AssetType::Avatar);
    if (item.Is<NormalAsset<TableItem>>()) return MapAsset(item, rewards::AssetType::TableItem);
    if (item.Is<NormalAsset<DecorativeChair>>()) return MapAsset(item, rewards::AssetType::DecorativeItem);
    if (!item.Is<NormalCurrency<RealCurrency>>())
        foundation::LogWarning("[ShopPackageRewardMapper] '{}' has no Vavuz reward mapping and was not presented.",
                               engine::TypeName(typeid(item)));
    return std::nullopt;
}

MappedReward MapSupporter(const ShopPackageModel& package) {
    auto* supporter = package.GetAttribute<ShopPackageSupporterAttribute>();
    if (!supporter || engine::IsBlank(supporter->SupporterType)) return std::nullopt;
    auto* tiers = ServiceLocator::TryFind<SupporterTiers>();
    const std::string label = tiers ? tiers->FindTierLabel(supporter->SupporterType).value_or("") : "";
    std::vector<rewards::SupporterRewardAttribute> attributes;
    if (!engine::IsBlank(label)) attributes.emplace_back(rewards::SupporterTierAttribute(label));
    return GrantedRewardPresentationItem{
        rewards::SupporterRewardItem(supporter->SupporterType, rewards::RewardAttributes(attributes))};
}

std::vector<const Item*> GoodsOf(const ShopPackageModel& package) {
    std::vector<const Item*> goods;
    if (auto* items = package.GetAttribute<ShopPackageItemsAttribute>())
        for (auto& entry : items->Items)
            if (entry.Item) goods.push_back(entry.Item.get());
    return goods;
}

// Counted events

enum class CountedPrice { Paid, Listed };

void CountStorePurchase(const ShopPackageModel& package, CountedPrice counted) {
    auto* sku = package.GetAttribute<ShopPackageSkuAttribute>();
    auto* listed = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    auto* discounted = package.GetAttribute<ShopPackageDiscountedCostAttribute>();
    if (!sku || sku->Sku.empty() || !listed) return;
    const auto& cost = discounted && counted == CountedPrice::Paid ? discounted->Cost : listed->Cost;
    auto* price = cost ? cost->As<NormalCost>() : nullptr;
    if (price && price->Currency->Amount >= 1)
        foundation::Raise(analytics::ShopPurchaseSuccessEvent(price->Currency->Amount, sku->Sku));
}

// Failures

struct FailureDialog {
    bool (Polymorphic::*matches)() const;
    const char* key;  // the beginning of its texts' keys
    const char* missingCurrency = "";
    ui::DialogKind kind = ui::DialogKind::Error;
};
constexpr FailureDialog kFailureDialogs[] = {
    {&Polymorphic::Is<InsufficientCoinPurchaseFailureResult>, "insufficient_coin", "coin", ui::DialogKind::Coins},
    {&Polymorphic::Is<InsufficientGemPurchaseFailureResult>, "insufficient_gem", "gem", ui::DialogKind::Gems},
    {&Polymorphic::Is<OutOfStockPurchaseFailureResult>, "out_of_stock"},
    {&Polymorphic::Is<PackageExpiredPurchaseFailureResult>, "package_expired"},
    {&Polymorphic::Is<PackageWillComingSoonPurchaseFailureResult>, "package_coming_soon"},
    {&Polymorphic::Is<PlayerUsageLimitPurchaseFailureResult>, "usage_limit"},
    {&Polymorphic::Is<GiftedPlayerAlreadyHaveItem>, "gifted_player_already_have_item"}};

FailureDialog DialogOfFailure(const PurchaseFailedResult* failure) {
    for (auto& dialog : kFailureDialogs)
        if (failure && (failure->*dialog.matches)()) return dialog;
    return {nullptr, kUnknownFailure};
}

}  // namespace

std::vector<std::string> PermanentAvatarsOf(const ShopPackageModel& package) {
    std::vector<std::string> ids;
    for (const Item* item : GoodsOf(package)) {
        const bool isPermanentAvatar = item->Is<NormalAsset<Avatar>>() && !item->HasAttribute<LoanItemAttribute>();
        if (isPermanentAvatar && !VisualSlugOf(*item).empty()) ids.push_back(VisualSlugOf(*item));
    }
    return ids;
}

std::vector<GrantedRewardPresentationItem> ShopPackageRewardMapper::Map(const ShopPackageModel& package) {
    std::vector<GrantedRewardPresentationItem> mapped;
    for (const Item* item : GoodsOf(package))
        if (auto reward = MapItem(*item)) mapped.push_back(*reward);
    if (auto tier = MapSupporter(package)) mapped.push_back(*tier);
    return mapped;
}

std::string TextKeyOf(const PurchaseFailedResult* failure) { return DialogOfFailure(failure).key; }

bool ShowExplanation(const PurchaseFailedResult* failure) {
    auto* explained = failure ? failure->As<ExplainedPurchaseFailureResult>() : nullptr;
    if (explained && !explained->title.empty())
        ui::TellWhenSeen({.Title = explained->title, .Content = explained->message, .Kind = ui::DialogKind::Error});
    return explained;
}

PurchaseResultPresenter::PurchaseResultPresenter(EventPropagator& outcomes, EventPropagator& shopBus,
                                                 TextProvider& textProvider)
    : globalEventPropagator_(&shopBus), textProvider_(&textProvider) {
    outcomes.RegisterListener(*this);
}

void PurchaseResultPresenter::OnEvent(const Event& propagatedEvent) {
    if (auto* failed = propagatedEvent.As<FailedPurchaseEvent>()) ShowFailure(failed->PurchaseFailedResult.get());
    if (auto* bought = propagatedEvent.As<SucceedPurchaseEvent>()) ShowPurchase(*bought->GetData());
    if (propagatedEvent.Is<SucceedGiftingPurchaseEvent>()) ShowSentGift();
}

void PurchaseResultPresenter::ShowPurchase(const ShopPackageModel& package) {
    auto& loans = ServiceLocator::Find<inventory::LoanItemInitializer>();
    loans.NotifyInventoryChanged();
    loans.RegisterPermanentAvatars(PermanentAvatarsOf(package));
    CountStorePurchase(package, CountedPrice::Paid);
    auto items = ShopPackageRewardMapper::Map(package);
    if (items.empty()) return;
    ServiceLocator::Find<rewards::RewardReceiverService>().Show(rewards::GrantedRewardsPresentation(std::move(items)));
}

void PurchaseResultPresenter::ShowSentGift() {
    using namespace foundation;
    const PlayerInfoModel giver{.PlayerName = Data<ProfileName>(), .AvatarSlug = Data<AvatarID>()};
    const PlayerInfoModel recipient{.PlayerName = Data<GiftedPlayerProfileName>(),
                                    .AvatarSlug = Data<GiftedPlayerAvatarId>()};
    ServiceLocator::Find<GiftingScreens>().ShowSentGift(giver, recipient);
}

void PurchaseResultPresenter::ShowFailure(const PurchaseFailedResult* failure) {
    if (ShowExplanation(failure)) return;
    const FailureDialog dialog = DialogOfFailure(failure);
    const std::string currency = dialog.missingCurrency;
    if (!currency.empty()) foundation::Raise(analytics::NotEnoughCredit(currency));
    const auto text = [&](const char* part) { return textProvider_->GetText(std::string(dialog.key) + part); };
    const auto confirm = [this, currency] {
        if (currency.empty()) return;
        globalEventPropagator_->Propagate(GiftingInterruptedEvent());
        globalEventPropagator_->Propagate(
            NavigateToSectionEvent(std::make_shared<VirtualCurrencySectionType>(currency)));
    };
    ui::TellWhenSeen({.Title = text("_title"),
                      .Content = text("_description"),
                      .Kind = dialog.kind,
                      .ConfirmButtonTitle = text("_confirm"),
                      .ConfirmButtonAction = {this, confirm}});
}

void GiftingPurchaseResultPresenter::OnEvent(const Event& propagatedEvent) {
    if (auto* failed = propagatedEvent.As<FailedPurchaseEvent>()) {
        auto* failure = failed->PurchaseFailedResult.get();
        ShowFailure(failure && failure->Is<GiftedPlayerAlreadyHaveItem>() ? nullptr : failure);
    }
    if (auto* bought = propagatedEvent.As<SucceedPurchaseEvent>()) {
        CountStorePurchase(*bought->GetData(), CountedPrice::Listed);
        ShowSentGift();
    }
}

void ShopAnalyticsEventPropagator::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<SucceedPurchaseEvent>() || propagatedEvent.Is<SucceedGiftingPurchaseEvent>())
        CountStorePurchase(*propagatedEvent.As<PurchaseEvent>()->GetData(), CountedPrice::Listed);
}

void PopupMessageVornViewOpener::OpenPopup(const std::string& header, const std::string& description) {
    ui::Popup_Message::Show({.Title = header, .Content = description});
}

}  // namespace shop
