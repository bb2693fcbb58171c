/*
 * Uses C++ types as keys to asset containers. Add builds a container and stores it behind a
 * pointer to the common base, and GetAssetContainer tries a cast to the wanted type on one after
 * another. RemoteContainerFor turns each text into a distinct type, which gives places with the
 * same behaviour separate keys. Two aliases with the same text would be one type and share one
 * container, so the texts must differ.
 */
#pragma once
#include "foundation/util/fixed_text.h"
#include "shop/package/views/asset_containers.h"

namespace shop {

/// Owns containers and finds them by their class:
///
///     auto load = assetProvider.GetAssetContainer<BadgeAssetContainer>()->GetAsset(badge.BadgeImageUrl);
///     const ImageAsset picture = co_await load;
class AssetProvider : public engine::Object {
public:
    // T has to be named by the caller, since no parameter reveals it. The arguments are taken by
    // value and then moved on, so a caller may pass the same sprite to several calls, as the
    // constructor of VornAssetProvider does with its strip. A second container of the same class
    // is accepted, but a search for that class still finds the first.
    template <std::derived_from<VornAssetContainer> T, class... A> void Add(A... arguments) {
        assetContainers_.push_back(engine::Make<T>(std::move(arguments)...));
    }
    /// The first container that is a T, or null.
    template <class T> T* GetAssetContainer() const {
        // The order of adding decides when T is a base class: in a VornAssetProvider, a search for
        // RemoteSpriteAssetContainer ends at the background of the currency card, which is added
        // first. The provider keeps ownership, so the result must not outlive it.
        for (auto& container : assetContainers_)
            if (auto* found = dynamic_cast<T*>(container.get())) return found;
        // Nothing is logged here. Code that uses the result without a test relies on T having been
        // added.
        return nullptr;
    }
    // Neither Add nor a constructor calls this, so whoever makes the provider has to, after the
    // last Add.
    void Initialize();

private:
    std::vector<engine::Own<VornAssetContainer>> assetContainers_;
};

/// Holds one of each container below. Its constructor is the table of their default pictures.
class VornAssetProvider final : public AssetProvider {
public:
    // A new place needs both an alias below and an Add in this constructor; with the alias alone,
    // the search compiles but gives null.
    VornAssetProvider();
};

/// Each place has a class of its own, and with it its own default sprite and cache.
template <foundation::FixedText place> struct RemoteContainerFor final : RemoteSpriteAssetContainer {
    using RemoteSpriteAssetContainer::RemoteSpriteAssetContainer;
};

// Cards
using CurrencyPackageBackgroundAssetContainer = RemoteContainerFor<"CurrencyPackageBackground">;
using DailyPackageBackgroundAssetContainer = RemoteContainerFor<"DailyPackageBackground">;
using LimitedPackageBackgroundAssetContainer = RemoteContainerFor<"LimitedPackageBackground">;
using BadgeAssetContainer = RemoteContainerFor<"Badge">;
using LimitedPackageBadgeAssetContainer = RemoteContainerFor<"LimitedPackageBadge">;
using RemoteDiscountBadgeAssetContainer = RemoteContainerFor<"RemoteDiscountBadge">;
using ShopPackageSoldOutBannerAssetContainer = RemoteContainerFor<"ShopPackageSoldOutBanner">;
using InfoButtonAssetContainer = RemoteContainerFor<"InfoButton">;
using TimerBackgroundAssetContainer = RemoteContainerFor<"TimerBackground">;
using PackageRotationTurnBackgroundAssetContainer = RemoteContainerFor<"PackageRotationTurnBackground">;
using PackageRotationTurnIconAssetContainer = RemoteContainerFor<"PackageRotationTurnIcon">;

// Previews of limited offers
using LimitedPreviewPopupAssetContainer = RemoteContainerFor<"LimitedPreviewPopup">;
using PreviewPackageRotationTurnBackgroundAssetContainer = RemoteContainerFor<"PreviewPackageRotationTurnBackground">;
using PreviewTimerBackgroundAssetContainer = RemoteContainerFor<"PreviewTimerBackground">;

// Purchase buttons
using PurchaseButtonAssetContainer = RemoteContainerFor<"PurchaseButton">;
using PurchaseButtonBackgroundAssetContainer = RemoteContainerFor<"PurchaseButtonBackground">;
using CurrencyRemoteAssetContainer = RemoteContainerFor<"CurrencyRemote">;
using AdsRemoteAssetContainer = RemoteContainerFor<"AdsRemote">;

// Items
using ItemCurrencyRemoteAssetContainer = RemoteContainerFor<"ItemCurrencyRemote">;
using RemoteCouponImageAssetContainer = RemoteContainerFor<"RemoteCouponImage">;
using RemoteStickerImageAssetContainer = RemoteContainerFor<"RemoteStickerImage">;
using RemoteAvatarImageAssetContainer = RemoteContainerFor<"RemoteAvatarImage">;
using ItemFrameAssetContainer = RemoteContainerFor<"ItemFrame">;
using ItemFrameAmountBackgroundAssetContainer = RemoteContainerFor<"ItemFrameAmountBackground">;
using LoanBannerBackgroundAssetContainer = RemoteContainerFor<"LoanBannerBackground">;
using LoanTimerIconAssetContainer = RemoteContainerFor<"LoanTimerIcon">;

// Sections and tabs
using RemoteComingSoonSectionIconAssetContainer = RemoteContainerFor<"RemoteComingSoonSectionIcon">;
using RemoteComingSoonSectionBackgroundAssetContainer = RemoteContainerFor<"RemoteComingSoonSectionBackground">;
using RemoteNavigationBackgroundAssetContainer = RemoteContainerFor<"RemoteNavigationBackground">;
using RemoteTabOnIconAssetContainer = RemoteContainerFor<"RemoteTabOnIcon">;
using RemoteTabOffIconAssetContainer = RemoteContainerFor<"RemoteTabOffIcon">;
using RemoteTabBackgroundAssetContainer = RemoteContainerFor<"RemoteTabBackground">;
using RemoteTabOffBackgroundAssetContainer = RemoteContainerFor<"RemoteTabOffBackground">;

// Built in
struct CurrencyLocalAssetContainer final : LocalAssetContainer<SpriteAsset> {
    using LocalAssetContainer::LocalAssetContainer;
};
// The inherited constructors let Add pass the default asset and the list straight to the base.
struct AdsLocalAssetContainer final : LocalAssetContainer<AdsAsset> {
    using LocalAssetContainer::LocalAssetContainer;
};

}  // namespace shop
