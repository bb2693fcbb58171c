#include "shop/package/items/item_view_manager.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/strings.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "shop/package/items/item_asset_containers.h"
#include "shop/package/presenters/card_presenter.h"
#include "ui/util/number_text.h"

using engine::Task;
using inventory::EmoteArt;
using inventory::StickerView;

namespace shop {
namespace {

Task<> ShowWhenLoaded(ImageVornView& view, Task<ImageAsset> load) {
    view.ShowLoading();
    const ImageAsset picture = co_await load;
    view.SetImage(picture);
    view.HideLoading();
    if (picture.Awaited) view.SetImage(co_await *picture.Awaited);
}

/// One item on its way to the screen, with the steps that the presenters of all kinds share.
struct ItemDrawing {
    const Item& item;
    const ItemVisualConfig& config;
    const AssetProvider& assets;
    const ItemVornViewFactory& views;

    bool IsAnimated() const { return config.PresentationType == PresentationType::AnimationPresentation; }
    std::string Slug() const {
        auto* slug = item.GetAttribute<ItemVisualSlugAttribute>();
        return slug ? slug->Slug : "";
    }
    std::string Url() const {
        auto* url = item.GetAttribute<ItemVisualURLAttribute>();
        return url ? url->URL : "";
    }
    template <class Container> auto Bundled() const { return assets.GetAssetContainer<Container>()->GetAsset(Slug()); }

    ImageVornView& Image() const { return views.CreateImage(item, config.ViewPlacement); }
    AnimationVornView& Animation() const { return views.CreateAnimation(item, config.ViewPlacement); }

    ItemView& ImageNow(const ImageAsset& picture) const {
        ImageVornView& view = Image();
        view.SetImage(picture);
        return view;
    }
    ItemView& Image(void (ImageVornView::*show)(const std::string&), const std::string& id) const {
        ImageVornView& view = Image();
        (view.*show)(id);
        return view;
    }
    template <class Container> ItemView& Download() const {
        ImageVornView& view = Image();
        ShowWhenLoaded(view, LoadPicture<Container>(assets, Url())).Forget();
        return view;
    }
    ItemView& Play(const SpineAsset& animation) const {
        AnimationVornView& view = Animation();
        view.Setup(animation);
        view.Play();
        return view;
    }
    ItemView& Cosmetic(void (AnimationVornView::*show)(const std::string&), const std::string& id) const {
        AnimationVornView& view = Animation();
        (view.*show)(id);
        return view;
    }
};

ItemView& CurrencyItemPresenter(const ItemDrawing& draw) { return draw.Download<ItemCurrencyRemoteAssetContainer>(); }

constexpr auto TableItemPresenter = CurrencyItemPresenter;

ItemView& CouponItemPresenter(const ItemDrawing& draw) {
    if (!draw.IsAnimated() && !draw.Url().empty()) return draw.Download<RemoteCouponImageAssetContainer>();

    const std::string slug = draw.Slug();
    const auto emote = EmoteArt::IsEmote(slug) ? engine::Trimmed(slug) : EmoteArt::TryGetCouponEmote(slug);
    if (emote && draw.IsAnimated()) return draw.Cosmetic(&AnimationVornView::ShowEmote, *emote);
    if (emote) return draw.Image(&ImageVornView::ShowEmoteCoupon, *emote);
    if (draw.IsAnimated())
        if (auto animation = draw.Bundled<CouponAnimationVornAssetContainer>()) return draw.Play(*animation);
    return draw.ImageNow(draw.Bundled<LocalCouponImageVornAssetContainer>());
}

ItemView& AvatarItemPresenter(const ItemDrawing& draw) {
    if (draw.IsAnimated()) return draw.Cosmetic(&AnimationVornView::ShowAvatarFullBody, draw.Slug());
    if (!draw.Url().empty()) return draw.Download<RemoteAvatarImageAssetContainer>();
    return draw.Image(&ImageVornView::ShowAvatar, draw.Slug());
}

ItemView& StickerItemPresenter(const ItemDrawing& draw) {
    if (!draw.Url().empty()) return draw.Download<RemoteStickerImageAssetContainer>();
    const std::string slug = draw.Slug();
    if (StickerView::IsSpine(slug)) return draw.Cosmetic(&AnimationVornView::ShowSticker, slug);
    if (StickerView::IsOnline(slug)) return draw.Image(&ImageVornView::ShowSticker, slug);
    return draw.ImageNow(draw.Bundled<StickerImageVornAssetContainer>());
}

ItemView& DecorativeItemPresenter(const ItemDrawing& draw) {
    if (!draw.Url().empty()) return draw.Download<ItemCurrencyRemoteAssetContainer>();
    if (inventory::HandPreviewView::IsHand(draw.Slug()))
        return draw.Cosmetic(&AnimationVornView::ShowHand, draw.Slug());
    const ItemArt art = draw.Bundled<VornDecorativeAssetContainer>();
    return art.animation ? draw.Play(*art.animation) : draw.ImageNow(art.image);
}

Task<> ShowLoanPictures(LoanableView& view, LoanItemVisualModel loan, std::optional<Task<ImageAsset>> banner,
                        std::optional<Task<ImageAsset>> icon) {
    if (banner) loan.BannerImageAsset = co_await *banner;
    if (icon) loan.IconImageAsset = co_await *icon;
    view.SetupLoanTimer(loan);
}

}  // namespace

ItemViewManager::ItemViewManager(AssetProvider& assetProvider, ItemVornViewFactory itemViewFactory)
    : assetProvider_(&assetProvider), itemViewFactory_(std::move(itemViewFactory)) {}

ItemView& ItemViewManager::Display(const Item& item, const ItemVisualConfig& config) const {
    const ItemDrawing draw{item, config, *assetProvider_, itemViewFactory_};
    if (item.Is<NormalCurrency<VirtualCurrency>>()) return CurrencyItemPresenter(draw);
    if (item.Is<NormalAsset<TableItem>>()) return TableItemPresenter(draw);
    if (item.Is<NormalCurrency<CouponCurrency>>()) return CouponItemPresenter(draw);
    if (item.Is<NormalAsset<Avatar>>()) return AvatarItemPresenter(draw);
    if (item.Is<NormalAsset<Sticker>>()) return StickerItemPresenter(draw);
    if (item.Is<NormalAsset<DecorativeChair>>()) return DecorativeItemPresenter(draw);
    throw std::runtime_error("no presenter can show the item " + item.Identifier);
}

// Loans

std::string LoanItemTimerTextFormatter::Format(foundation::TimeSpan duration) {
    duration = std::max(duration, foundation::TimeSpan::zero());
    const auto days = std::chrono::floor<std::chrono::days>(duration);
    const std::chrono::hh_mm_ss clock(duration - days);
    std::vector<std::string> parts;
    auto add = [&](auto span, const char* unit) {
        if (span.count() > 0) parts.push_back(ui::NumberText(span.count()) + " " + unit);
    };
    add(days, "روز");
    add(clock.hours(), "ساعت");
    add(clock.minutes(), "دقیقه");
    add(clock.seconds(), "ثانیه");
    return std::string(Prefix) + " " + engine::Join(parts, " و ");
}

LoanItemViewManager::LoanItemViewManager(AssetProvider& assetProvider) : assetProvider_(&assetProvider) {}

void LoanItemViewManager::PresentLoanItem(const LoanItemModel& model, LoanableView& view) const {
    auto* loan = model.Item.GetAttribute<LoanItemAttribute>();
    if (!loan) return;
    const LoanItemVisualModel text{.TimerText = LoanItemTimerTextFormatter::Format(loan->Duration)};
    view.SetupLoanTimer(text);

    const auto& configs = model.VisualConfigsAttribute;
    std::optional<Task<ImageAsset>> banner;
    std::optional<Task<ImageAsset>> icon;
    if (auto* config = configs.GetAttribute<LoanTimerBannerBackgroundConfig>())
        banner = LoadPicture<LoanBannerBackgroundAssetContainer>(*assetProvider_, config->BannerBackgroundUrl);
    if (auto* config = configs.GetAttribute<LoanTimerIconConfig>())
        icon = LoadPicture<LoanTimerIconAssetContainer>(*assetProvider_, config->IconUrl);
    ShowLoanPictures(view, text, banner, icon).Forget();
}

}  // namespace shop
