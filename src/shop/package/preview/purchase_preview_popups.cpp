/*
 * Chooses, opens and closes the popup that previews a package, and turns what happens in it into a
 * result for the caller. The opener picks a popup class from the package's kind and items, opens
 * it on the popup stack and hands it the presenters, which fill one shared card view. Purchase
 * events on the preview bus, a payment delivered late and an ordinary close all lead to Finish,
 * which gives the answer that the opener's task waits for.
 */
#include "shop/package/preview/purchase_preview_popups.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/presenters/card_presenter.h"
#include "shop/package/views/attribute_views.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/payment/verification/late_purchase_delivered.h"

namespace shop {

const engine::TypeOf<ShopPackagePurchasePreviewPopup> ShopPackagePurchasePreviewPopup::type{
    "Features.Shop.ShopPackagePurchasePreviewPopup",
    {engine::Base<ui::BasePopup>(),
     engine::Field("shopPackageVornView", &ShopPackagePurchasePreviewPopup::shopPackageVornView)}};

// The previews differ only in their templates, which the popup stack finds by their classes.
#define PREVIEW_POPUP(Name)                                                         \
    struct Name final : ShopPackagePurchasePreviewPopup {                           \
        static const engine::TypeOf<Name> type;                                     \
    };                                                                              \
    const engine::TypeOf<Name> Name::type {                                         \
        "Features.Shop." #Name, { engine::Base<ShopPackagePurchasePreviewPopup>() } \
    }

// Each line defines a class and its type, registered under the class name after "Features.Shop.".
// Renaming a class here therefore also changes the name its template is found by.
PREVIEW_POPUP(DailyShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(AvatarShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(StickerShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(DecorativeShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(TableItemShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(CouponShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(LimitedShopPackagePurchasePreviewPopup);
PREVIEW_POPUP(LimitedShopPackageWithSingleItemPurchasePreviewPopup);
#undef PREVIEW_POPUP

void ShopPackagePurchasePreviewPopup::Present(const PackagePtr& model, engine::Own<PresenterRegistry> presenters,
                                              EventPropagator& previewBus) {
    // Listening starts before the presenters run, so an event that one of them raises while
    // presenting already reaches OnEvent.
    previewBus.RegisterListener(*this);
    // This goes through Close, so a preview ended by a late delivery answers with a cancellation
    // and not with a success.
    foundation::Listen<payment::LatePurchaseDelivered>(this, [this] { Close(); });
    const ShopPackageModel& package = *model;
    // The list is taken before the registry is moved into the view, after which `presenters` is
    // empty. The view is reset before the presenters run, or it would lose what they have set.
    const auto inOrder = presenters->GetPresenters(typeid(package));
    shopPackageVornView->ResetAttributeView();
    shopPackageVornView->KeepPresenters(std::move(presenters));
    // Each presenter starts under a guard of its own and is not awaited, so the animation and the
    // first layout do not wait for slow ones. A part that changes size later can ask for a new
    // layout with UpdateLayoutEvent.
    for (auto& presenter : inOrder)
        engine::Guarded("purchase preview", [&] { presenter->Present(model, *shopPackageVornView).Forget(); });
    shopPackageVornView->PlayShowingAnimation().Forget();
    UpdateLayouts();
}

void ShopPackagePurchasePreviewPopup::UpdateLayouts() { NestedLayoutRebuilder::RebuildDeepestFirst(GetNode()); }

// A failure hands on the result it carries, while a purchase and a gift both end in the same kind
// of success, so the caller cannot tell those two apart.
void ShopPackagePurchasePreviewPopup::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<UpdateLayoutEvent>()) UpdateLayouts();
    if (auto* failed = propagatedEvent.As<FailedPurchaseEvent>()) Finish(failed->PurchaseFailedResult);
    if (propagatedEvent.Is<SucceedPurchaseEvent>() || propagatedEvent.Is<SucceedGiftingPurchaseEvent>())
        Finish(std::make_shared<PurchaseSuccessResult>());
}

void ShopPackagePurchasePreviewPopup::Finish(PurchaseResultPtr result) {
    // Nobody would hear of a purchase that is begun during the closing animation.
    if (auto* button = shopPackageVornView->RetrieveAttributeView<PurchaseButtonVornViewAttribute>())
        button->SetButtonAction({});
    // The answer is given before the popup starts to close, so the waiting caller need not sit
    // through the delay.
    Give(std::move(result));
    // The base method is named outright, because this class's own Close calls Finish and the two
    // would call each other without end.
    BasePopup::Close({}, kCloseDelay);
}

const engine::Type& LimitedShopPackagePurchasePreviewPopupOpener::PopupFor(const std::vector<ShopPackageItem>& items) {
    constexpr std::size_t kMostLargeItems = 2;
    // Up to two items, and also none, get the template for large items; three or more get the
    // other one.
    if (items.size() > kMostLargeItems) return LimitedShopPackagePurchasePreviewPopup::type;
    return LimitedShopPackageWithSingleItemPurchasePreviewPopup::type;
}

const engine::Type& DailyShopPackagePurchasePreviewPopupOpener::PopupFor(const std::vector<ShopPackageItem>& items) {
    // An empty list or an empty first entry falls back to the general preview before anything is
    // dereferenced.
    if (items.empty() || !items.front().Item) return DailyShopPackagePurchasePreviewPopup::type;
    // Only the first item decides: an avatar followed by a sticker opens the avatar preview.
    const Item& first = *items.front().Item;
    if (first.Is<NormalAsset<Avatar>>()) return AvatarShopPackagePurchasePreviewPopup::type;
    if (first.Is<NormalAsset<Sticker>>()) return StickerShopPackagePurchasePreviewPopup::type;
    if (first.Is<NormalAsset<DecorativeChair>>()) return DecorativeShopPackagePurchasePreviewPopup::type;
    if (first.Is<NormalAsset<TableItem>>()) return TableItemShopPackagePurchasePreviewPopup::type;
    if (first.Is<NormalCurrency<CouponCurrency>>()) return CouponShopPackagePurchasePreviewPopup::type;
    return DailyShopPackagePurchasePreviewPopup::type;
}

/// The title says what the coupon is for, where that has a name here.
static void NameCoupon(ShopPackagePurchasePreviewPopup& popup, const ShopPackageModel& package) {
    // The coupon popup is chosen only when a first item exists, so it is read here without a
    // check.
    const auto* coupon = ItemsOf(package).front().Item->As<Currency>();
    const auto emote = coupon ? inventory::EmoteArt::TryGetCouponEmote(coupon->Identifier) : std::nullopt;
    // An emote called "Laugh" gives the key "shop_previews.coupon_for.laugh". The template's own
    // title stays when the texts lack the key.
    const std::string key = "shop_previews.coupon_for." + engine::Lower(emote.value_or(""));
    if (engine::Texts::Has(key)) popup.GetNode().At("Panel/Title").Find<engine::Label>()->SetKey(key);
}

/// A popup that ends with its scene gives no result.
static engine::Task<PurchaseResultPtr> ResultOrCancelled(engine::Task<PurchaseResultPtr> answer) {
    const PurchaseResultPtr result = co_await answer;
    co_return result ? result : std::make_shared<PurchaseCancelledResult>();
}

engine::Task<PurchaseResultPtr> ShopPackagePurchasePreviewPopupOpener::OpenPurchasePreviewPopup(
    PackagePtr model, engine::Own<PresenterRegistry> presenters, EventPropagator& previewBus) {
    const engine::Type& kind = model->Is<LimitedShopPackageModel>()
                                   ? LimitedShopPackagePurchasePreviewPopupOpener::PopupFor(ItemsOf(*model))
                                   : DailyShopPackagePurchasePreviewPopupOpener::PopupFor(ItemsOf(*model));
    // The cast holds because both PopupFor methods return only types derived from
    // ShopPackagePurchasePreviewPopup. A new template must keep to that.
    auto* popup = static_cast<ShopPackagePurchasePreviewPopup*>(foundation::Popups().OpenPopupUntyped(kind));
    // This function is no coroutine, so the exception reaches the caller at once and not through
    // the returned task.
    if (!popup) throw std::runtime_error("the purchase preview has no template");
    if (&kind == &CouponShopPackagePurchasePreviewPopup::type) NameCoupon(*popup, *model);
    popup->Present(model, std::move(presenters), previewBus);
    return ResultOrCancelled(popup->Answer());
}

}  // namespace shop
