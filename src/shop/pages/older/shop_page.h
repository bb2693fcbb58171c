/*
 * Declares the page and the state that its loading, drawing and buying share. Loads fill the
 * page's own copies of the lists, and tiles and cards are drawn from those or from the offer
 * manager. A tap on a tile brings back only a sku or an id, which is looked up in the copies
 * again. The purchase handler is made from packagesData_ and has to be renewed when that list
 * changes.
 */
#pragma once
#include "engine/view/scroll_view.h"
#include "rewards/ads/ad_presenter.h"
#include "shop/pages/advanced_offer/alo_model.h"
#include "shop/pages/older/shop_manager.h"
#include "shop/payment/older/shop_purchase_flow_handler.h"
#include "ui/navigation/single_page_controller.h"

namespace shop::older {

// A declaration is enough here, since the class is used only through references; code that calls
// it includes its header.
class ALOPresenter;

/// The older shop: one column of sections, which fill as their lists arrive. Its purchases are in
/// shop_page_purchases.cpp.
class Shop_Page final : public ui::SinglePageController {
public:
    static const engine::TypeOf<Shop_Page> type;

    void OnCreate() override;
    engine::Task<> PrepareState() override;
    engine::Task<> OnBeforeStateChange() override;
    void GoToSection() override;

    /// Builds the tiles anew and reloads the offers.
    void RefreshPackagesStatus();
    void OnClickLimitedOfferInfo() { ShowLimitedOfferInfo(); }
    static bool IsExistsInInventory(const ShopPackage& package);
    static bool CanUserBuyAdvancedLimitedOffer(const AdvancedOfferResponse& offer);

private:
    struct OfferCard {
        // A copy whose Id lets OnOfferBought find the card after a purchase.
        AdvancedOfferResponse offer;
        engine::Ref<ALOPresenter> presenter;
    };
    using Tiles = std::vector<engine::Ref<engine::Node>>;

    void Load();
    engine::Task<> LoadPackages();
    engine::Task<> LoadLimitedOffers();
    engine::Task<> PrepareAdvancedLimitedOffers();
    engine::Task<> LoadAdvancedLimitedOffers();
    void OnLiveNotifyResponseUpdated();

    void RebuildPackages();
    void SetUpVideos();
    void ShowVideoSection();
    void AddCurrencyTile(const ShopPackage& package, engine::Node& section);
    void AddCosmeticTile(const ShopPackage& package, const std::string& tile, engine::Node& section, Tiles& tiles);
    void InstantiateAdvancedLimitedOffersPrefab();
    void AddOfferCard(const AdvancedOfferResponse& offer);
    engine::Task<> DownloadPreRequirements(ALOPresenter& card, AdvancedOfferResponse offer, ALOModel model);
    void FlattenLimitedOffers();
    engine::Task<> UpdateLayout();

    // Takes a copy, since the page's lists may be replaced while it waits for the server.
    engine::Task<bool> IsSoldAsShown(ShopPackage shown);

    // For money
    void PreparePurchaseFlowHandler();
    void OverrideFallbackMarketPurchaseFlow();
    // Calls one of the two callbacks when the purchase ends, but neither for a tap that is ignored
    // because another purchase has just begun.
    void Purchase(const ShopPackage& package, const payment::PurchaseVerifierRequest& verifier,
                  engine::Callback<void()> onSucceed, engine::Callback<void()> onFailed);
    void RequestToPurchaseAPackage(const std::string& sku);
    engine::Task<> PurchasePackage(ShopPackage package);
    void OnPurchaseFail();
    void TellOfFailedPayment();
    void HandlePackageAnalyticsEvents(const ShopPackage& package);

    // For coins and gems
    ShopPackages Candidates() const;
    void RequestToPurchaseAStickerOrShopPackage(const std::string& id);
    engine::Task<> PurchaseCosmetic(ShopPackage package);

    // Advanced offers
    void OnAdvancedLimitedOfferButtonPressed(const AdvancedOfferResponse& offer, const ALOModel& model);
    engine::Task<> PurchaseOfferWithoutCash(AdvancedOfferResponse offer, CurrencyType currency);
    void OnOfferBought(const AdvancedOfferResponse& offer);

    // Names of templates
    std::string baseShopPackage, shopPackageWithDiscount, StickerShopPackage, AvatarShopPackage,
        LimitedShopStickerPackage, LimitedShopAvatarPackage;
    std::vector<std::string> AdvancedLimitedOfferPrefabs;  // by theme id

    engine::Ref<engine::Node> comingSoonText, failedNotice, layoutGroupComponent, limitedOfferHeading;
    // The second child of a section holds its tiles.
    engine::Ref<engine::Node> coinSection, gemSection, limitedOfferSection, avatarSection, stickerSection, videoSection;
    engine::Ref<engine::ScrollView> scroll;
    engine::Ref<rewards::AdPresenter> coinAdPresenter, gemAdPresenter;

    // What the player sees, including the prices that a purchase is checked against. The managers'
    // lists may be newer.
    ShopPackages packagesData_, limitedOffersData_;
    Tiles packagesPresenters_, limitedOfferPackagePresenters_;
    std::vector<OfferCard> offerCards_;
    // The first is set by the first RebuildPackages and isn't cleared again, not even by a failed
    // load.
    bool dataCached_ = false, shouldScrollToFirstElementAfterRefresh_ = false;

    // Null while the page is left and after a failed attempt to make one, so it is tested before
    // use.
    engine::Own<payment::older::ShopPurchaseFlowHandler> purchaseFlowHandler_;
    // Set just before the handler is asked to pay; cleared by either outcome, by an exception and
    // on leaving the page.
    std::optional<std::int64_t> payingSince_;  // Unix seconds; while a purchase for money waits for its outcome
    // Guards only offers bought without money; purchases for money are held back by payingSince_.
    bool isBuyingOffer_ = false;
};

}  // namespace shop::older
