/*
 * Builds the views that show single items and their frames, and runs the pictures and animations
 * in them. A factory walks its bindings, builds the first template that fits the item and hands
 * back the view found in it. The caller then gives that view an asset, or names a cosmetic that
 * loads by itself. For animations a callback stores what arrived and calls the virtual Play, so
 * the emote view keeps its own timing. Bounds measured from the art are kept, to fit it again on a
 * resize.
 */
#include "shop/package/items/item_views.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/template.h"
#include "inventory/cosmetics/cosmetic_spine.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;
using inventory::CosmeticSpine;

namespace shop {

const TypeOf<LoanableView> LoanableView::type{"Shop.LoanableView",
                                              {Field("loanItemView", &LoanableView::loanItemView)}};

const TypeOf<ItemView> ItemView::type{"Shop.ShopPackageItemView",
                                      {Base<LoanableView>(), Field("content", &ItemView::content)}};

// The inventory has views of these two names, so templates know the shop's by longer ones.
const TypeOf<ImageVornView> ImageVornView::type{
    "Shop.ShopImageVornView",
    {Base<ItemView>(), Field("loadingIcon", &ImageVornView::loadingIcon), Field("icon", &ImageVornView::icon)}};
const TypeOf<AnimationVornView> AnimationVornView::type{"Shop.ShopAnimationVornView",
                                                        {Base<ItemView>(), Field("spine", &AnimationVornView::spine)}};

const TypeOf<EmoteAnimationVornView> EmoteAnimationVornView::type{
    "Shop.EmoteAnimationVornView",
    {Base<AnimationVornView>(), engine::Optional("icon", &EmoteAnimationVornView::icon),
     Field("initialDelay", &EmoteAnimationVornView::initialDelay),
     Field("postAnimationDelay", &EmoteAnimationVornView::postAnimationDelay),
     Field("infiniteLoops", &EmoteAnimationVornView::infiniteLoops)}};

const TypeOf<ShopItemFrameVornView> ShopItemFrameVornView::type{
    "Shop.ShopItemFrameVornView",
    {Base<LoanableView>(), Field("contentTransform", &ShopItemFrameVornView::contentTransform),
     Field("backgroundImage", &ShopItemFrameVornView::backgroundImage),
     Field("amountImage", &ShopItemFrameVornView::amountImage), Field("amountText", &ShopItemFrameVornView::amountText),
     Field("amountContent", &ShopItemFrameVornView::amountContent)}};

void LoanableView::SetupLoanTimer(const LoanItemVisualModel& model) {
    loanItemView->SetBannerBackgroundImage(model.BannerImageAsset);
    loanItemView->SetTimerIcon(model.IconImageAsset);
    loanItemView->SetTimerText(model.TimerText);
    loanItemView->SetActivationState(true);
}

// Pictures

void ImageVornView::SetImage(const ImageAsset& image) {
    // Emote art from ShowEmoteCoupon loads by itself, so it is cancelled before the sprite is set,
    // or it could replace the new picture. The spinner stays as it is; a caller that showed it
    // must hide it.
    inventory::EmoteArt::CancelEmoteArt(*icon);
    icon->sprite = image.Icon;
}

void ImageVornView::ShowEmoteCoupon(const std::string& emoteId) {
    HideLoading();
    inventory::EmoteArt::SetEmoteCoupon(*icon, emoteId);
}

void ImageVornView::ShowAvatar(const std::string& avatarId) {
    HideLoading();
    assets::AvatarImage::SetAvatarIcon(*icon, avatarId);
}

void ImageVornView::ShowSticker(const std::string& stickerId) {
    HideLoading();
    inventory::StickerView::SetSticker(*icon, stickerId);
}

void ImageVornView::SetLoading(bool loading) {
    loadingIcon->SetActive(loading);
    icon->GetNode().SetActive(!loading);
}

// Animations

void AnimationVornView::Setup(inventory::SpineAsset asset) {
    // A sticker asked for earlier could still arrive and replace this skeleton.
    inventory::StickerView::CancelSticker(*spine);
    spine->SetData(asset.SkeletonDataAsset);
    asset_ = std::move(asset);
}

void AnimationVornView::Play() { StartAnimation(Playback::Loop); }

void AnimationVornView::StartAnimation(Playback playback) {
    if (!asset_) return;
    spine->Play(asset_->AnimationName, playback == Playback::Loop);
    if (asset_->SpineMaterial) spine->material = asset_->SpineMaterial;
    // Measured once and kept, so the emote view's repeated rounds don't measure again.
    if (!poses_) poses_ = CosmeticSpine::AnimationBounds(*spine);
    Fit();
}

void AnimationVornView::Fit() {
    // A resize can come before anything was measured, and then there is nothing to fit.
    if (poses_) CosmeticSpine::FitInRect(spine->GetNode(), *content, *poses_);
}

// Clearing the asset makes Play do nothing until the callback has stored the new one.
inventory::CosmeticCallbacks AnimationVornView::ExpectCosmetic() {
    asset_.reset();
    spine->SetEnabled(true);
    auto play = [this](const assets::CosmeticVisual& visual) {
        if (!visual.IsSpine()) return;
        asset_ = {visual.Id, visual.SkeletonDataAsset, CosmeticSpine::PlayableAnimation(visual), visual.Material};
        poses_.reset();
        Play();
    };
    return {.onApplied = {this, play}};
}

void AnimationVornView::ShowSticker(const std::string& stickerId) {
    inventory::StickerView::SetSticker(*spine, stickerId,
                                       {.onApplied = ExpectCosmetic().onApplied, .centerInSlot = false});
}

void AnimationVornView::ShowAvatarFullBody(const std::string& avatarId) {
    inventory::AvatarFullBodyView::SetAvatarFullBody(*spine, avatarId, ExpectCosmetic());
    // An asset here means that the callback already ran inside the call above, so Play has
    // measured and fitted the real body.
    if (asset_) return;
    poses_ = CosmeticSpine::DrawnBounds(*spine);  // of the body that stands in while it loads
    Fit();
}

void AnimationVornView::ShowHand(const std::string& handId) {
    inventory::HandPreviewView::SetHandPreview(*spine, handId, ExpectCosmetic());
}

void AnimationVornView::ShowEmote(const std::string& emoteId) {
    inventory::EmoteArt::SetEmotePreview(*spine, emoteId, ExpectCosmetic());
}

void EmoteAnimationVornView::ShowEmote(const std::string& emoteId) {
    if (icon) inventory::EmoteArt::SetEmoteIcon(*icon, emoteId);
    // Named with its class, as a plain call would come back to this override without end.
    AnimationVornView::ShowEmote(emoteId);
}

// Starts from the icon alone, then loops one round. With both delays at 0.5 and an animation of 2
// seconds, the spine starts to fade in at 0.5, the animation ends at 2.5 and the fade out begins
// at 3, where the round ends. That fade takes 0.5 seconds and so fills the next round's initial
// delay.
void EmoteAnimationVornView::Play() {
    HideWithoutAnimation();
    auto begin = [this] {
        ShowAnimation(true);
        StartAnimation(Playback::Once);
    };
    Sequence round(*this);
    round.AppendWait(initialDelay).Call(this, begin).AppendWait(AnimationSeconds() + postAnimationDelay);
    round.Call(this, [this] { ShowAnimation(false); }).SetLoops(infiniteLoops);
    // Keeps the new round and kills the one before it, so that two never drive the same spine.
    std::exchange(animationSequence_, round).Kill();
}

// Spine and icon fade in opposite directions. Earlier fades are killed first, or two would set the
// same alpha at once.
void EmoteAnimationVornView::ShowAnimation(bool shown) {
    constexpr double kFadeSeconds = 0.5;
    Tween::Kill(*spine);
    Tween::Fade(*spine, shown, kFadeSeconds);
    if (!icon) return;
    Tween::Kill(*icon);
    Tween::Fade(*icon, !shown, kFadeSeconds);
}

void EmoteAnimationVornView::HideWithoutAnimation() {
    Tween::Kill(*spine);
    spine->color.a = 0;
    if (!icon) return;
    Tween::Kill(*icon);
    icon->color.a = 1;
}

// Falls back to 1 second when there is no asset, no skeleton data or no animation of that name.
// With the default delays a round then lasts 0.5 + 1 + 0.5 = 2 seconds.
double EmoteAnimationVornView::AnimationSeconds() const {
    constexpr double kWhenUnknown = 1;
    auto* animation = asset_ && spine->Data() ? spine->Data()->Find(asset_->AnimationName) : nullptr;
    return animation ? animation->seconds : kWhenUnknown;
}

// Templates

ItemType ResolveItemType(const Item& item) {
    // Coupons come first because they are a Currency too, and the next test would claim them.
    if (item.Is<NormalCurrency<CouponCurrency>>()) return ItemType::Coupon;
    if (item.Is<Currency>()) return ItemType::Currency;
    if (item.Is<NormalAsset<TableItem>>()) return ItemType::TableItems;
    if (item.Is<NormalAsset<DecorativeChair>>()) return ItemType::Decorative;
    if (item.Is<NormalAsset<Avatar>>()) return ItemType::Avatar;
    if (item.Is<NormalAsset<Sticker>>()) return ItemType::Sticker;
    throw std::logic_error(TypeName(typeid(item)));
}

bool ItemViewBinding::Matches(const Item& item, PresentationType presentation) const {
    // Runs before the comparison, so an unknown kind throws even at a binding that leaves the type
    // out.
    const ItemType kind = ResolveItemType(item);
    return itemType.value_or(kind) == kind && presentationViewType.value_or(presentation) == presentation;
}

[[noreturn]] static void FailToBuildItemView(const std::string& message) {
    errorLog(message);
    throw std::runtime_error(message);
}

template <class View> static View& BuildItemView(const std::string& name, const ViewPlacement& placement) {
    Node& node = Templates::Build(name, *placement.container);
    if (auto* view = node.Find<View>()) return *view;
    // The node was already built into the container, so it is removed before the throw.
    node.Destroy();
    FailToBuildItemView("Prefab " + name + " does not have component " + View::type.fullName + "!");
}

template <class View>
static View& BuildBoundItemView(const std::vector<ItemViewBinding>& bindings, const Item& item,
                                PresentationType presentation, const ViewPlacement& placement) {
    for (auto& binding : bindings)
        if (binding.Matches(item, presentation)) return BuildItemView<View>(binding.view, placement);
    FailToBuildItemView("[ItemVornViewFactory] No view binding for " + TypeName(typeid(item)) + " -> " +
                        View::type.fullName);
}

// Order matters: the rows with a type stand before the open ones, which would otherwise take their
// items. An avatar as a picture gets ShopItem_Portrait, but as an animation it passes three rows
// and gets ShopItem_Animation.
ItemVornViewFactory::ItemVornViewFactory()
    : itemViewBindings{{ItemType::Avatar, PresentationType::ImagePresentation, "ShopItem_Portrait"},
                       {ItemType::Coupon, PresentationType::AnimationPresentation, "ShopItem_Emote"},
                       {{}, PresentationType::ImagePresentation, "ShopItem_Image"},
                       {{}, PresentationType::AnimationPresentation, "ShopItem_Animation"}} {}

ImageVornView& ItemVornViewFactory::CreateImage(const Item& item, const ViewPlacement& placement) const {
    return BuildBoundItemView<ImageVornView>(itemViewBindings, item, PresentationType::ImagePresentation, placement);
}

AnimationVornView& ItemVornViewFactory::CreateAnimation(const Item& item, const ViewPlacement& placement) const {
    return BuildBoundItemView<AnimationVornView>(itemViewBindings, item, PresentationType::AnimationPresentation,
                                                 placement);
}

// The empty braces leave the frame type open, so these rows fit every frame. Coupons need their
// own row because ResolveItemType tells them apart from Currency.
ItemFrameVornViewFactory::ItemFrameVornViewFactory()
    : itemViewBindings{{{.itemType = ItemType::Currency, .view = "ShopItemFrame_Counted"}, {}},
                       {{.itemType = ItemType::Coupon, .view = "ShopItemFrame_Counted"}, {}},
                       {{.view = "ShopItemFrame"}, {}}} {}

ShopItemFrameVornView& ItemFrameVornViewFactory::CreateView(FrameViewType frameType, const ViewPlacement& placement,
                                                            const Item& item, PresentationType presentation) const {
    for (auto& binding : itemViewBindings)
        if (binding.framePresentationViewType.value_or(frameType) == frameType && binding.Matches(item, presentation))
            return BuildItemView<ShopItemFrameVornView>(binding.view, placement);
    throw std::runtime_error("there is no frame for " + TypeName(typeid(item)));
}

}  // namespace shop
