#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "inventory/cosmetics/shared_assets.h"
#include "shop/package/model/items.h"
#include "shop/package/views/attribute_views.h"

namespace inventory {
struct CosmeticCallbacks;
}

/// The views of single items and of the frames around them, and the tables that choose their templates.
namespace shop {

/// What a loan's banner shows. A picture that is missing leaves the template's.
struct LoanItemVisualModel {
    ImageAsset BannerImageAsset;
    ImageAsset IconImageAsset;
    std::string TimerText;
};

/// A view that can carry a loan's banner.
class LoanableView : public engine::Component {
public:
    static const engine::TypeOf<LoanableView> type;
    void SetupLoanTimer(const LoanItemVisualModel& model);

private:
    engine::Ref<LoanItemVornView> loanItemView;
};

class ItemView : public LoanableView {
public:
    static const engine::TypeOf<ItemView> type;
    void Show() { content->SetActive(true); }
    void Hide() { content->SetActive(false); }
    void SetScale(double scale) { content->rect.scale = {scale, scale}; }

protected:
    engine::Ref<engine::Node> content;
};

/// An item as a picture, or a spinner while that loads.
class ImageVornView final : public ItemView {
public:
    static const engine::TypeOf<ImageVornView> type;
    void SetImage(const ImageAsset& image);
    // These load the art by themselves, again after a failure.
    void ShowEmoteCoupon(const std::string& emoteId);
    void ShowAvatar(const std::string& avatarId);
    void ShowSticker(const std::string& stickerId);
    void ShowLoading() { SetLoading(true); }
    void HideLoading() { SetLoading(false); }

private:
    void SetLoading(bool loading);

    engine::Ref<engine::Node> loadingIcon;
    engine::Ref<engine::Image> icon;
};

/// An item as an animation that loops, fitted into the view.
class AnimationVornView : public ItemView {
public:
    static const engine::TypeOf<AnimationVornView> type;
    void Setup(inventory::SpineAsset asset);
    virtual void Play();

    // These load the art by themselves, and play it.
    void ShowSticker(const std::string& stickerId);
    void ShowAvatarFullBody(const std::string& avatarId);
    void ShowHand(const std::string& handId);
    virtual void ShowEmote(const std::string& emoteId);

    void OnResize() override { Fit(); }

protected:
    enum class Playback { Once, Loop };
    void StartAnimation(Playback playback);

    engine::Ref<engine::SkeletonGraphic> spine;
    std::optional<inventory::SpineAsset> asset_;

private:
    /// Forgets the asset, and gives the callbacks that play the cosmetic which comes in its place.
    inventory::CosmeticCallbacks ExpectCosmetic();
    void Fit();

    std::optional<engine::Area> poses_;
};

/// Plays its animation again and again, fading in before it and out after it. In between an emote's icon shows.
class EmoteAnimationVornView final : public AnimationVornView {
public:
    static const engine::TypeOf<EmoteAnimationVornView> type;
    void ShowEmote(const std::string& emoteId) override;
    void Play() override;
    void HideWithoutAnimation();

private:
    double AnimationSeconds() const;
    void ShowAnimation(bool shown);

    engine::Ref<engine::Image> icon;
    double initialDelay = 0.5;
    double postAnimationDelay = 0.5;
    int infiniteLoops = -1;
    engine::Tween animationSequence_;
};
using SucceedPurchaseVornView = EmoteAnimationVornView;

/// A tile for one item, with its amount. It has no size until something reveals it.
class ShopItemFrameVornView final : public LoanableView {
public:
    static const engine::TypeOf<ShopItemFrameVornView> type;
    ViewPlacement RetrieveContentViewPlacement() const { return {contentTransform}; }
    void SetContentPosition(engine::Vec2 position) { contentTransform->rect.position = position; }
    void SetFrameAsset(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }
    void SetAmountText(std::string amount) { amountText->SetText(std::move(amount)); }
    void SetAmountBackgroundAsset(const ImageAsset& image) { amountImage->sprite = image.Icon; }
    void SetAmountFontColor(engine::Color outline) { amountText->style.outlineColor = outline; }
    void SetAmountContentActivation(bool isActive) { amountContent->SetActive(isActive); }
    void OnCreate() override { GetNode().rect.scale = {0, 0}; }

private:
    engine::Ref<engine::Node> contentTransform;
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<engine::Image> amountImage;
    engine::Ref<engine::Label> amountText;
    engine::Ref<engine::Node> amountContent;
};

enum class ItemType { Currency = 10, Avatar = 20, Sticker = 30, Coupon = 40, Decorative = 50, TableItems = 60 };
/// Throws for an item of no known kind.
ItemType ResolveItemType(const Item& item);

/// The template for items of a kind, shown in a way. What is left out matches all.
struct ItemViewBinding {
    std::optional<ItemType> itemType;
    std::optional<PresentationType> presentationViewType;
    std::string view;

    bool Matches(const Item& item, PresentationType presentation) const;
};

/// Builds the views of items. The first binding that matches wins.
struct ItemVornViewFactory {
    /// With the shop's own templates.
    ItemVornViewFactory();
    /// These log and throw when no binding matches, or its template lacks the view.
    ImageVornView& CreateImage(const Item& item, const ViewPlacement& placement) const;
    AnimationVornView& CreateAnimation(const Item& item, const ViewPlacement& placement) const;

    std::vector<ItemViewBinding> itemViewBindings;
};

enum class FrameViewType { PackageFrameViewType, PreviewFrameViewType, ReceivedGiftFrameViewType };

struct VornItemFrameViewBinding : ItemViewBinding {
    std::optional<FrameViewType> framePresentationViewType;
};

struct ItemFrameVornViewFactory {
    /// With the shop's own templates.
    ItemFrameVornViewFactory();
    /// Throws when no binding matches.
    ShopItemFrameVornView& CreateView(FrameViewType frameType, const ViewPlacement& placement, const Item& item,
                                      PresentationType presentation) const;

    std::vector<VornItemFrameViewBinding> itemViewBindings;
};

}  // namespace shop
