/*
 * Lets the player choose between the normal and the gift mode of the shop page. The drop-down
 * draws the options and hands the slug of a chosen one to the controller, which asks for a
 * recipient if needed and tells the mode service to switch. While gifts are bought, the
 * recipient's panel stands in for the drop-down; cancelling or an interruption brings it back. Two
 * smaller components pick the page's layout at the start and clear its tabs.
 */
#include "shop/pages/mode/shop_mode_views.h"

#include "engine/kernel/template.h"
#include "foundation/settings/feature_switches.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/mode/gifting_screens.h"
#include "shop/pages/mode/switch_shop_mode_service.h"
#include "shop/pages/sections/tab_navigation.h"

namespace shop {

using engine::Field;
using engine::Tween;
using engine::TypeOf;
using foundation::ServiceLocator;

void Read(const engine::Json& from, ShopModeRTLDropDownItem& to, engine::Node&) {
    to = {from["Title"].String(), from["Slug"].String()};
}

const TypeOf<RTLDropDownWithAnimation> RTLDropDownWithAnimation::type{
    "Features.Shop.RTLDropDownWithAnimation",
    {Field("content", &RTLDropDownWithAnimation::content),
     Field("dropdownContainer", &RTLDropDownWithAnimation::dropdownContainer),
     Field("canvasGroup", &RTLDropDownWithAnimation::canvasGroup),
     Field("selectedText", &RTLDropDownWithAnimation::selectedText),
     Field("toggleButton", &RTLDropDownWithAnimation::toggleButton),
     Field("optionTemplate", &RTLDropDownWithAnimation::optionTemplate),
     Field("defaultOption", &RTLDropDownWithAnimation::defaultOption),
     Field("options", &RTLDropDownWithAnimation::options),
     Field("animationDuration", &RTLDropDownWithAnimation::animationDuration)}};
const TypeOf<ShopModeVornView> ShopModeVornView::type{
    "Features.Shop.ShopModeVornView",
    {Field("modeBar", &ShopModeVornView::modeBar), Field("shopPageScrollRect", &ShopModeVornView::shopPageScrollRect),
     Field("normalModeLayoutReference", &ShopModeVornView::normalModeLayoutReference),
     Field("giftModeLayoutReference", &ShopModeVornView::giftModeLayoutReference)}};
const TypeOf<ShopModeVornViewResetter> ShopModeVornViewResetter::type{
    "Features.Shop.ShopModeVornViewResetter",
    {Field("viewParents", &ShopModeVornViewResetter::viewParents),
     engine::Operation("ResetViews", &ShopModeVornViewResetter::ResetViews)}};

// The drop-down

void RTLDropDownWithAnimation::OnStart() {
    // Toggles by isOpen_, which changes at the start of an animation, so a tap halfway through
    // turns the movement round.
    toggleButton->clicked.Add(this, [this] { SetOpen(!isOpen_); });
    Reset();
}

void RTLDropDownWithAnimation::Show() {
    // Resets while still hidden, so the drop-down comes back closed and with the default option,
    // whatever was chosen before.
    Reset();
    content->SetActive(true);
}

void RTLDropDownWithAnimation::Reset() {
    // A running animation has to stop first, or it would go on changing the alpha and scale set
    // below.
    animation_.Kill();
    isOpen_ = false;
    canvasGroup->alpha = 0;
    // The closing animation ends at a scale of {1, 0.8}, but this sets zero. The first opening
    // after a reset therefore unfolds from nothing, later ones from 0.8 of the height.
    dropdownContainer->rect.scale = {0, 0};
    dropdownContainer->SetActive(false);
    ShowSelection(defaultOption);
}

// Takes the item by value, because ShowSelection destroys the rows, including the tapped one whose
// handler holds the option. The change action comes last: it may reset or hide the drop-down, and
// a SetOpen after that would start a new animation over it.
void RTLDropDownWithAnimation::SelectOption(ShopModeRTLDropDownItem item) {
    ShowSelection(item);
    SetOpen(false);
    onChangeShopMode_(item.Slug);
}

void RTLDropDownWithAnimation::ShowSelection(const ShopModeRTLDropDownItem& item) {
    selectedText->SetKey(item.Title);
    // The rows are rebuilt for each selection, leaving out the selected slug. With the normal and
    // gift modes as options and the normal one selected, the list has a single row, for gifts.
    dropdownContainer->DestroyChildren();
    for (auto& option : options) {
        if (option.Slug == item.Slug) continue;
        engine::Node& row = engine::Templates::Build(optionTemplate, *dropdownContainer);
        row.FindBelow<engine::Label>()->SetKey(option.Title);
        // Copies the option into the handler. Rows stay visible while the list fades out, and the
        // check of isOpen_ keeps a second tap in that time from selecting again.
        row.FindBelow<engine::Button>()->clicked.Add(this, [this, option] {
            if (isOpen_) SelectOption(option);
        });
    }
}

void RTLDropDownWithAnimation::SetOpen(bool open) {
    constexpr engine::Vec2 kOpenScale{1, 1}, kClosedScale{1, 0.8};
    // Eases in and out: a quarter of the time gives 0.0625 * 2.5, about 0.16 of the way, and half
    // the time gives exactly 0.5.
    const auto smoothStep = [](double t) { return t * t * (3 - 2 * t); };
    isOpen_ = open;
    animation_.Kill();
    // The container must be on before it can be seen fading in. When closing it stays on until the
    // sequence's final call turns it off.
    if (open) dropdownContainer->SetActive(true);
    animation_ = engine::Sequence(*this)
                     .Append(Tween::Fade(*canvasGroup, open ? 1 : 0, animationDuration).SetEase(smoothStep))
                     .Join(Tween::Scale(*dropdownContainer, open ? kOpenScale : kClosedScale, animationDuration)
                               .SetEase(smoothStep))
                     .Call(this, [this] { dropdownContainer->SetActive(isOpen_); });
}

// The page's layout

void ShopModeVornView::OnStart() {
    auto* gifting = ServiceLocator::TryFind<foundation::GiftingFeatureActivationService>();
    // Gifting needs the activation service, its consent and the registered screens; if one is
    // missing, the page takes the normal layout without the bar.
    const bool offersGifts = gifting && gifting->IsActive() && ServiceLocator::TryFind<GiftingScreens>();
    modeBar->SetActive(offersGifts);
    shopPageScrollRect->rect.CopyFrom((offersGifts ? giftModeLayoutReference : normalModeLayoutReference)->rect);
}

void ShopModeVornViewResetter::ResetViews() {
    for (auto& parent : viewParents) {
        // The cards hear of the reset before the tabs and panels above them are destroyed.
        // Children of other kinds stay in place.
        eventPropagator_->Propagate(ResetShopPackageViewEvent::Below(*parent));
        for (auto& child : parent->Children())
            if (child->Find<NavigationTabPanelVornView>() || child->Find<TabOptionVornView>()) child->Destroy();
    }
}

// The switch

ShopModeSwitcherController::ShopModeSwitcherController(RTLDropDownWithAnimation& dropDown,
                                                       SwitchShopModeServiceImplementation& modes,
                                                       engine::Node& recipientPanelParent, EventPropagator& shopBus)
    : dropDownView_(&dropDown), switchShopModeService_(&modes), recipientPanelParent_(&recipientPanelParent) {
    dropDown.SetOnChangeDropDownAction({this, [this](std::string slug) { OnChangeShopMode(slug); }});
    shopBus.RegisterListener(*this);
}

void ShopModeSwitcherController::OnEvent(const Event& event) {
    // Outside gift mode there is no recipient to drop, so the event is ignored.
    if (event.Is<GiftingInterruptedEvent>() && switchShopModeService_->IsInGiftMode()) OnCancelGifting();
}

void ShopModeSwitcherController::OnChangeShopMode(const std::string& slug) {
    // Only starts the search for a recipient; the mode itself changes later, in StartGifting. A
    // slug that is neither of the two modes does nothing.
    if (slug == GIFTING_SHOP_MODE) StartGifting().Forget();
    if (slug != NORMAL_SHOP_MODE) return;
    switchShopModeService_->SwitchMode<NormalShopMode>().Forget();
    // Reset doesn't call the change action, so this can't lead back into OnChangeShopMode.
    dropDownView_->Reset();
}

engine::Task<> ShopModeSwitcherController::StartGifting() {
    const std::optional<PlayerInfoModel> recipient =
        co_await ServiceLocator::Find<GiftingScreens>().GetGiftedPlayerInfo();
    // The drop-down already shows the gift option at this point, though the mode is still normal.
    // The reset makes the two agree again.
    if (!recipient) {
        dropDownView_->Reset();
        co_return;
    }
    // Not awaited, so the recipient's panel takes the drop-down's place while the background is
    // still loading.
    switchShopModeService_->SwitchMode<GiftingShopMode>().Forget();
    dropDownView_->Hide();
    ServiceLocator::Find<GiftingScreens>().PresentRecipient(*recipient, {recipientPanelParent_},
                                                            {this, [this] { OnCancelGifting(); }});
}

void ShopModeSwitcherController::OnCancelGifting() {
    recipientPanelParent_->DestroyChildren();
    dropDownView_->Show();
    // Called directly, because Show selects the default option without the change action and the
    // mode would stay on gifts.
    OnChangeShopMode(NORMAL_SHOP_MODE);
}

}  // namespace shop
