#pragma once
#include <string>

#include "engine/draw/color.h"
#include "shop/package/model/items.h"
#include "shop/package/model/shop_package_model.h"

/// The pictures and texts that the server chooses for a package. Where one is missing, the card keeps its default look.
namespace shop {

struct VisualConfigAttribute {};

/// The attribute of a package that holds its visual configs.
struct VisualConfigsAttribute : ShopPackageAttribute, AttributeBag<VisualConfigAttribute> {
    using AttributeBag::AttributeBag;
};

/// The package's first visual config that is a T; null also when the package has no visual configs at all.
template <std::derived_from<VisualConfigAttribute> T> const T* GetVisualConfig(const ShopPackageModel& package) {
    auto* configs = package.GetAttribute<VisualConfigsAttribute>();
    return configs ? configs->template GetAttribute<T>() : nullptr;
}

// The card

struct PackageBackgroundImageVisualAttribute : VisualConfigAttribute {
    std::string BackgroundImageUrl;
};
struct PackagePreviewPopupBackgroundImageVisualAttribute : VisualConfigAttribute {
    std::string BackgroundImageUrl;
};
struct DiscountBadgeImageVisualAttribute : VisualConfigAttribute {
    std::string DiscountBadgeImageUrl;
};
struct InfoButtonVisualAttribute : VisualConfigAttribute {
    std::string InfoButtonUrl;
};
struct SoldOutBannerAttribute : VisualConfigAttribute {
    std::string BannerImageUrl;
};
struct SupporterBadgeVisibilityStatusAttribute : VisualConfigAttribute {
    bool IsSupporterBadgeVisible = false;
};

// The purchase button

struct PurchaseButtonBackgroundImageVisualAttribute : VisualConfigAttribute {
    std::string BackgroundImageUrl;
};
struct CurrencyImageVisualAttribute : VisualConfigAttribute {
    std::string CurrencyImageUrl;
};
/// The address of the picture on a button that is paid by a video.
struct AdsImageVisualAttribute : VisualConfigAttribute {
    std::string AdsImageAsset;
};

// Timers and counters

struct LoanTimerBannerBackgroundConfig : VisualConfigAttribute {
    std::string BannerBackgroundUrl;
};
struct LoanTimerIconConfig : VisualConfigAttribute {
    std::string IconUrl;
};
struct TimerBackgroundConfig : VisualConfigAttribute {
    std::string ImageUrl;
};
/// The line that tells how many are left of a limited offer.
struct RemainingCountConfig : VisualConfigAttribute {
    std::string RemainingCountText;
    std::string LimitedRemainingCountText;
    bool ShouldReplaceActiveOfferTitle = false;
};
struct TimerTitlesAttribute : VisualConfigAttribute {
    std::string VisibleUntilNextStateText;
    std::string OfferStartTimerTitle;
    std::string RemainingTimeTillNextOfferTitle;
    std::string OfferPreviewTimerText;
};
struct PackageRotationTurnBackgroundAttribute : VisualConfigAttribute {
    std::string Url;
};
struct PackageRotationTurnIconAttribute : VisualConfigAttribute {
    std::string Url;
};

// Colours of texts

struct PackageNameFontColorAttribute : VisualConfigAttribute {
    engine::Color FontColor;
};
struct PackageTurnFontColorAttribute : VisualConfigAttribute {
    engine::Color FontColor;
};
struct LimitedTimerFontColorAttribute : VisualConfigAttribute {
    engine::Color FontColor;
};
/// The outline of the amount on a framed item.
struct ItemFrameAmountFontColorAttribute : ItemAttribute {
    engine::Color FontColor;
};

}  // namespace shop
