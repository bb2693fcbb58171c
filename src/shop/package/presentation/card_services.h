#pragma once
#include "shop/package/events/event_propagator.h"
#include "shop/package/model/ports.h"
#include "shop/package/views/view_configs.h"

namespace shop {

class AssetProvider;

/// Opens the popup behind a card's info button.
struct PopupMessageViewOpener {
    virtual ~PopupMessageViewOpener() = default;
    virtual void OpenPopup(const std::string& header, const std::string& description) = 0;
};

/// Builds the ribbon and the badge of a package that sells a supporter tier.
struct SupportSectionViewSetuper {
    virtual ~SupportSectionViewSetuper() = default;
    virtual void Setup(const std::string& supportType, const ViewPlacement& purchaseTypePlacement,
                       const ViewPlacement& supportTypePlacement) = 0;
};

struct SupporterPanelOpener {
    virtual ~SupporterPanelOpener() = default;
    virtual void OpenSupporterPanel() = 0;
};

/// What the cards of one shop need from around them. Whoever puts the shop together owns all of it.
struct CardServices {
    engine::Ref<AssetProvider> assetProvider;
    /// The shop's own bus: changes of its mode, and of the videos that may be watched.
    engine::Ref<EventPropagator> globalEventPropagator;
    /// Hears how each purchase of each card ended, also when the card is gone by then.
    engine::Ref<EventPropagator> purchaseOutcomes;
    engine::Ref<TextProvider> textProvider;
    engine::Ref<TimeProvider> timeProvider;

    // The rest may stay empty.
    engine::Ref<payment::PurchaseService> purchaseService;           // else the registered one
    engine::Ref<Shelf> shelf;                                        // else nothing is asked before a purchase
    engine::Ref<LoadingPresenter> loadingPresenter;                  // else the game's overlay
    engine::Ref<ShopModeChecker> shopModeChecker;                    // else the registered one, else the normal mode
    engine::Ref<GiftingPurchaseConfirmer> giftingPurchaseConfirmer;  // else the registered one, else no gift is sent
    engine::Ref<PurchasePreviewPopupOpener> previewOpener;           // else the preview popups
    engine::Ref<PopupMessageViewOpener> popupMessageViewOpener;
    engine::Ref<SupportSectionViewSetuper> supportSectionViewSetuper;
    engine::Ref<SupporterPanelOpener> supporterPanelOpener;
    engine::Ref<Wallet> wallet;                                        // else the player's
    engine::Ref<WatchAdAvailablityChecker> watchAdAvailablityChecker;  // else the server is asked
};

}  // namespace shop
