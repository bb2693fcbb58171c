/*
 * Turns a package's attributes into the descriptive parts of its card. Apart from the background,
 * a presenter hides its view first, so a package that lacks the attribute, or whose picture is
 * still loading, shows nothing stale in that place. The discount badge and the supporter panel
 * also react to events after `Present`, and so keep the model as a member. Marked cards go into a
 * registry that is keyed by the card's node, which the page asks for a card to scroll to.
 */
#include "shop/package/presenters/detail_presenters.h"

#include <cmath>

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "shop/package/presenters/notification_targets.h"
#include "ui/loading/decoration.h"
#include "ui/util/number_text.h"

using engine::Node;
using engine::Task;

namespace shop {
namespace {

/// The card's view of that class, hidden; null when its template has none.
template <class View> View* HiddenView(ShopPackageVornView& card) {
    auto* view = card.RetrieveAttributeView<View>();
    if (view) view->SetActivationState(false);
    return view;
}

// Only the first entry counts. An empty list or an entry without an item gives null, and callers
// take null as "no amount to show".
const Currency* FirstCurrency(const std::vector<ShopPackageItem>& items) {
    return items.empty() || !items.front().Item ? nullptr : items.front().Item->As<Currency>();
}

// Throws when the attribute or its cost is missing, or when the cost is not a `NormalCost`. `Show`
// has hidden the badge by the time it calls this, so the badge stays hidden after a throw.
template <class Attribute> int PriceIn(const ShopPackageModel& package) {
    auto* attribute = package.GetAttribute<Attribute>();
    auto* cost = attribute && attribute->Cost ? attribute->Cost->template As<NormalCost>() : nullptr;
    if (!cost) throw std::invalid_argument("a discount needs two prices with amounts");
    return cost->Currency->Amount;
}

}  // namespace

Task<> BackgroundPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* background = view.RetrieveAttributeView<ShopPackageBackgroundVornViewAttribute>();
    if (!background) co_return;
    auto picture = LoadOwn(VisualText(*model, &PackageBackgroundImageVisualAttribute::BackgroundImageUrl));
    co_await ui::WaitForDecoration(picture);
    const bool isLate = !picture.Done();
    // If the package's own picture is not there after the wait, the container's default one (the
    // empty address) is shown for now, so a slow download does not hold up the card.
    const ImageAsset shown = isLate ? co_await LoadOwn("") : co_await picture;
    background->SetBackgroundAsset(shown);
    background->SetActivationState(true);
    // Not awaited, so `Present` ends with a usable background while the final picture is still on
    // its way. That is the case for a late picture and for one that arrived but announces a
    // further one in `Awaited`.
    if (isLate || shown.Awaited) ReplaceAfter(picture, *background).Forget();
}

Task<> BackgroundPresenter::ReplaceAfter(Task<ImageAsset> picture, ShopPackageBackgroundVornViewAttribute& background) {
    const ImageAsset late = co_await picture;
    // Sets the background once: with the follow-up picture if there is one, else with the late
    // picture itself.
    background.SetBackgroundAsset(late.Awaited ? co_await *late.Awaited : late);
}

Task<> CornerBadgePresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* badgeView = HiddenView<BadgeVornViewAttribute>(view);
    auto* badge = model->GetAttribute<ShopPackageBadgeAttribute>();
    if (!badgeView || !badge) co_return;
    // The view stays hidden during this wait, so picture and text appear together.
    const ImageAsset picture = co_await LoadOwn(badge->BadgeImageUrl);
    badgeView->SetBackgroundAsset(picture);
    badgeView->SetText(badge->BadgeText);
    badgeView->SetActivationState(true);
}

// The discount

DiscountBadgePresenter::DiscountBadgePresenter(CardContext& card) : CardPresenter(card) {
    // Listening starts before `Present` has run, which is why `OnEvent` first checks `view_`.
    ListenTo(card.bus);
    ListenTo(card.globalEventPropagator);
}

Task<> DiscountBadgePresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    // Kept because `OnEvent` may have to show or hide the badge again long after this call.
    model_ = std::move(model);
    view_ = view.RetrieveAttributeView<DiscountBadgeVornViewAttribute>();
    return Show(showing_);
}

Task<> DiscountBadgePresenter::Show(engine::Lifetime&) {
    if (!view_) co_return;
    view_->SetActivationState(false);
    // Checked on every showing, not just the first, because the wallet and the purchase counts can
    // differ when the shop returns to its normal mode.
    if (!model_->HasAttribute<ShopPackageDiscountedCostAttribute>() || IsOwnedAndUsedUp()) co_return;

    const int percent = PercentSaved(PriceIn<ShopPackagePurchaseButtonAttribute>(*model_),
                                     PriceIn<ShopPackageDiscountedCostAttribute>(*model_));
    const std::string url = VisualText(*model_, &DiscountBadgeImageVisualAttribute::DiscountBadgeImageUrl);
    const ImageAsset picture = co_await Load<RemoteDiscountBadgeAssetContainer>(url);
    view_->SetBackgroundImageAsset(picture);
    view_->SetDiscountPercentageText(engine::Texts::Get("shop_cards.percent", {ui::NumberText(percent)}));
    view_->SetActivationState(true);
}

void DiscountBadgePresenter::Hide() {
    // Ended before the view is turned off: a `Show` that still waits for its picture would
    // otherwise turn the badge on again.
    showing_.End();
    view_->SetActivationState(false);
}

int DiscountBadgePresenter::PercentSaved(int listPrice, int discountedPrice) {
    if (listPrice < 1) return 0;
    // Computed in `double`, so that multiplying by 100 cannot overflow an `int`. Prices of 300 and
    // 199 give 33.67, hence 33. A discounted price above the list price gives a negative result:
    // 100 and 150 give -50.
    return int(std::floor(100 * (double(listPrice) - discountedPrice) / listPrice));
}

// True when a purchase count has run out and the player has every item already. Counts of 0 and 5
// pass the first test, as do 1 and 0, while 1 and 5 end it with false. Virtual money never counts
// as owned, so a single coin entry makes the result false.
bool DiscountBadgePresenter::IsOwnedAndUsedUp() const {
    auto* purchases = model_->GetAttribute<PlayerPurchasesAttribute>();
    if (!purchases || (purchases->PlayerPurchasedLimitCount >= 1 && purchases->TotalPurchaseLimitCount > 0))
        return false;
    // Needed because `ItemsOf` returns an empty list without the attribute, and `all_of` is true
    // for an empty list.
    if (!model_->HasAttribute<ShopPackageItemsAttribute>()) return false;
    return std::ranges::all_of(ItemsOf(*model_), [this](const ShopPackageItem& entry) {
        const bool isMoney = entry.Item && entry.Item->Is<NormalCurrency<VirtualCurrency>>();
        return !isMoney && card_->wallet->IsItemInWallet(entry);
    });
}

void DiscountBadgePresenter::OnEvent(const Event& event) {
    if (!view_) return;
    if (event.Is<PackageReachesLimitOfPurchaseEvent>()) Hide();
    auto* change = event.As<OnShopModeSwitchEvent>();
    if (!change) return;
    auto* giftability = model_->GetAttribute<GiftibiltyShopPackageAttribute>();
    // Goes through all of `Show` again, so the badge returns only if the discount still applies.
    if (change->IsTo<NormalShopMode>()) Show(showing_).Forget();
    // Only a package that is explicitly not giftable loses its badge; one without the attribute
    // keeps it.
    if (change->IsTo<GiftingShopMode>() && giftability && !giftability->IsGiftable) Hide();
}

// The mark of an unseen package

Task<> ShopPackageNotificationPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* mark = HiddenView<NotificationBadgeVornViewAttribute>(view);
    if (!mark) {
        foundation::LogWarning("skipped because the ShopPackageNotificationViewAttribute is null");
        co_return;
    }
    auto& targets = ShopNotificationScrollTargetRegistry::Get();
    auto* notification = model->GetAttribute<ShopPackageNotificationAttribute>();
    if (!notification || engine::IsBlank(notification->NotificationIdentifier)) {
        // The same card may have been listed for an earlier package, and would otherwise remain a
        // scroll target.
        targets.Unregister(&view.GetNode());
        co_return;
    }
    mark->SetActivationState(true);
    listedCard_ = &view.GetNode();
    targets.Register({listedCard_, notification->NotificationIdentifier, mark});
    foundation::LogInfo("ShopPackageNotificationViewAttribute has shown for {}", notification->NotificationIdentifier);
}

void ShopPackageNotificationPresenter::OnRetire() {
    // A card can retire when the services are already gone, so neither the locator nor the
    // registry is taken for granted here.
    if (!listedCard_ || !foundation::ServiceLocator::IsInited()) return;
    if (auto* targets = foundation::ServiceLocator::TryFind<ShopNotificationScrollTargetRegistry>())
        targets->Unregister(listedCard_.Get());
}

void ShopNotificationTarget::HideBadge() const {
    if (notificationView) notificationView->SetActivationState(false);
}

void ShopNotificationScrollTargetRegistry::Register(ShopNotificationTarget target) {
    // Entries whose node no longer exists are dropped here and in `GetTargetsSnapshot`, which
    // covers cards that went away without unregistering.
    std::erase_if(targets_, [](auto& listed) { return !listed.Target; });
    const bool isListed = std::ranges::any_of(targets_, [&](auto& listed) { return listed.Target == target.Target; });
    if (target.Target && !isListed) targets_.push_back(std::move(target));
}

void ShopNotificationScrollTargetRegistry::Unregister(const Node* card) {
    std::erase_if(targets_, [&](auto& listed) { return listed.Target.Get() == card; });
}

// Returns a copy, so a caller can go through it while cards register and unregister.
std::vector<ShopNotificationTarget> ShopNotificationScrollTargetRegistry::GetTargetsSnapshot() {
    std::erase_if(targets_, [](auto& listed) { return !listed.Target; });
    return targets_;
}

Node* ShopNotificationScrollTargetRegistry::TryGetFirstTarget() {
    Node* highest = nullptr;
    for (auto& listed : targets_) {
        if (!listed.IsVisibleInHierarchy()) continue;
        const double top = listed.Target->rect.WorldBounds().Top();
        // A larger `Top` is higher up. With tops of 120, 340 and 340 the second card wins, as the
        // strict comparison does not let the third replace it.
        if (!highest || top > highest->rect.WorldBounds().Top()) highest = listed.Target.Get();
    }
    return highest;
}

// Texts

Task<> ShopPackageInfoPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* button = HiddenView<ShopPackageInfoVornViewAttribute>(view);
    auto* info = model->GetAttribute<ShopPackageInfoAttribute>();
    // Without an opener the button would do nothing when tapped, so it stays hidden.
    if (!button || !info || !card_->popupMessageViewOpener) co_return;
    const ImageAsset picture =
        co_await Load<InfoButtonAssetContainer>(VisualText(*model, &InfoButtonVisualAttribute::InfoButtonUrl));
    // Copies the texts, because the button is tapped after `Present` has returned and let go of
    // its model.
    auto open = [this, texts = *info] {
        card_->popupMessageViewOpener->OpenPopup(texts.PackageInfoHeader, texts.PackageInfoDescription);
    };
    button->SetInfoButtonImageAsset(picture);
    button->SetInfoButtonAction({this, open});
    button->SetActivationState(true);
}

Task<> ShopPackageNamePresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* nameView = HiddenView<ShopPackageNameVornViewAttribute>(view);
    auto* name = model->GetAttribute<ShopPackageNameAttribute>();
    if (!nameView || !name) co_return;
    nameView->SetPackageName(name->Name);
    if (auto* color = GetVisualConfig<PackageNameFontColorAttribute>(*model)) nameView->SetTextColor(color->FontColor);
    nameView->SetActivationState(true);
}

Task<> CurrencyItemAmountPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* amount = HiddenView<ItemAmountVornViewAttribute>(view);
    const Currency* main = FirstCurrency(ItemsOf(*model));
    if (!amount || !main) co_return;

    auto* bonus = model->GetAttribute<ShopPackageWithBonusItemsAttribute>();
    amount->SetMainText(card_->AmountText(*main));
    // If the first item is 600 coins and the bonus attribute's first item is 500, the main text
    // shows 600 in gold with 500 beside it. Both branches set colour and visibility, so a view
    // used before keeps nothing from its last package.
    if (const Currency* withoutBonus = bonus ? FirstCurrency(bonus->Items) : nullptr) {
        amount->SetNonBonusAmountText(ui::NumberText(withoutBonus->Amount));
        amount->SetMainAmountGoldenColor();
        amount->ShowNonBonusAmount();
    } else {
        amount->SetMainAmountWhiteColor();
        amount->HideNonBonusAmount();
    }
    amount->SetActivationState(true);
}

// Supporter packages

Task<> PreviewPopupSupportPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    // Stored ahead of the early return, because `SupportPresenter` needs the model on a purchase
    // even if the card has no supporter section.
    model_ = model;
    auto* section = HiddenView<SupportVornViewAttribute>(view);
    auto* supporter = model->GetAttribute<ShopPackageSupporterAttribute>();
    if (!section || !supporter || !card_->supportSectionViewSetuper) co_return;
    card_->supportSectionViewSetuper->Setup(supporter->SupporterType, section->GetViewPlacementPurchaseType(),
                                            section->GetViewPlacementSupportType());
    auto* visibility = GetVisualConfig<SupporterBadgeVisibilityStatusAttribute>(*model);
    // Visible unless a config says otherwise.
    section->SetActivationState(!visibility || visibility->IsSupporterBadgeVisible);
}

SupportPresenter::SupportPresenter(CardContext& card) : PreviewPopupSupportPresenter(card) { ListenTo(card.bus); }

void SupportPresenter::OnEvent(const Event& event) {
    // The model is null until `Present` has run, and an event can come before that.
    if (!event.Is<SucceedPurchaseEvent>() || !model_ || !model_->HasAttribute<ShopPackageSupporterAttribute>()) return;
    if (card_->supporterPanelOpener && !card_->IsInGiftMode()) card_->supporterPanelOpener->OpenSupporterPanel();
}

}  // namespace shop
