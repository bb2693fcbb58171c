/*
 * Draws the older shop page and keeps it up to date. Opening it either starts three independent
 * loads, for packages, limited offers and advanced offers, or reuses what was built and only
 * renews the purchase handler and the videos. A load that brings data copies it, removes the old
 * tiles, builds new ones from templates and ends in UpdateLayout, which waits for the end of the
 * frame. Live notifications and late deliveries enter the same path through RefreshPackagesStatus,
 * but only once the packages have been built.
 */
#include "shop/pages/older/shop_page.h"

#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_container.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "net/cache/live_notify_response_cache.h"
#include "net/cache/meta_requests_interval_service.h"
#include "shop/pages/advanced_offer/advanced_limited_offer_manager.h"
#include "shop/pages/advanced_offer/alo_presenter.h"
#include "shop/pages/older/install_older_shop.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "ui/loading/decoration.h"
#include "ui/popups/error_event_presentation_handler.h"

namespace shop::older {

using engine::Field;
using engine::Node;
using engine::Task;
using foundation::ServiceLocator;

// Load is registered here as an operation besides being called by PrepareState, so it has to cope
// with a page that is already built.
const engine::TypeOf<Shop_Page> Shop_Page::type{
    "Features.LayerThree.Shop.Shop_Page",
    {engine::Base<ui::SinglePageController>(),
     Field("baseShopPackage", &Shop_Page::baseShopPackage),
     Field("shopPackageWithDiscount", &Shop_Page::shopPackageWithDiscount),
     Field("StickerShopPackage", &Shop_Page::StickerShopPackage),
     Field("AvatarShopPackage", &Shop_Page::AvatarShopPackage),
     Field("LimitedShopStickerPackage", &Shop_Page::LimitedShopStickerPackage),
     Field("LimitedShopAvatarPackage", &Shop_Page::LimitedShopAvatarPackage),
     Field("AdvancedLimitedOfferPrefabs", &Shop_Page::AdvancedLimitedOfferPrefabs),
     Field("comingSoonText", &Shop_Page::comingSoonText),
     Field("failedNotice", &Shop_Page::failedNotice),
     Field("layoutGroupComponent", &Shop_Page::layoutGroupComponent),
     Field("coinSection", &Shop_Page::coinSection),
     Field("gemSection", &Shop_Page::gemSection),
     Field("limitedOfferSection", &Shop_Page::limitedOfferSection),
     Field("limitedOfferHeading", &Shop_Page::limitedOfferHeading),
     Field("avatarSection", &Shop_Page::avatarSection),
     Field("stickerSection", &Shop_Page::stickerSection),
     Field("videoSection", &Shop_Page::videoSection),
     Field("scroll", &Shop_Page::scroll),
     Field("coinAdPresenter", &Shop_Page::coinAdPresenter),
     Field("gemAdPresenter", &Shop_Page::gemAdPresenter),
     engine::Operation("OnClickLimitedOfferInfo", &Shop_Page::OnClickLimitedOfferInfo),
     engine::Operation("Load", &Shop_Page::Load)}};

namespace {

// Either sign is enough: an offset of 3 * 60 + 30 = 210 minutes, or a zone name that contains one
// of the configured places.
bool IsInCorrectTimeZone() {
    constexpr int kHomeOffsetMinutes = 210;  // +03:30
    auto& device = engine::Device::Get();
    auto namesPlace = [&](const std::string& place) { return NameContains(device.TimeZone(), engine::Lower(place)); };
    return device.UtcOffsetMinutes() == kHomeOffsetMinutes ||
           std::ranges::any_of(ShopPageSettings::Get().homePlaces, namesPlace);
}

bool IsMarketZovuv() { return payment::billing::PaymentConfigs::Get().Market() == foundation::MarketType::Website; }

bool OwnsAvatar(const std::string& id) {
    return std::ranges::count(inventory::InventoryContainer::GetAvatarInventory(), id) > 0;
}
bool OwnsSticker(const std::string& id) {
    return std::ranges::count(inventory::InventoryStickerContainer::GetStickerInventory(), id) > 0;
}

/// Shows the section too.
Node& BuildInSection(const std::string& name, Node& section) {
    section.SetActive(true);
    return engine::Templates::Build(name, section.Child(1));
}

void RemoveTile(Node& tile) {
    tile.SetActive(false);  // the layout must not count it until the frame ends
    tile.Destroy();
}

// The list is emptied before the tiles go, so it holds no reference to a tile that is being
// removed. References whose node is already gone are skipped.
void RemoveTiles(std::vector<engine::Ref<Node>>& tiles) {
    for (auto& tile : std::exchange(tiles, {}))
        if (tile) RemoveTile(*tile);
}

}  // namespace

void Shop_Page::OnCreate() {
    // This service is optional; without it the page just gets no live updates.
    if (auto* notifications = ServiceLocator::TryFind<net::LiveNotifyResponseCache>())
        notifications->Updated.Add(this, [this](const net::LiveNotifyResponse&) { OnLiveNotifyResponseUpdated(); });
    // The ad packages may arrive before or after the page's own; ShowVideoSection ignores the call
    // while nothing has been built.
    ServiceLocator::Find<rewards::AdManager>().packagesLoaded.Add(this, &Shop_Page::ShowVideoSection);
    foundation::Listen<payment::LatePurchaseDelivered>(this, [this] {
        if (!dataCached_) return;
        RefreshPackagesStatus();
        // RefreshPackagesStatus reloads the advanced offers, but not the record of which ones were
        // bought. This call fetches that record first and then draws the cards again.
        PrepareAdvancedLimitedOffers().Forget();
    });
}

Task<> Shop_Page::PrepareState() {
    // Only the website market is tied to a place; in other markets the time zone isn't looked at.
    const bool isClosed = IsMarketZovuv() && !IsInCorrectTimeZone();
    comingSoonText->SetActive(isClosed);
    scroll->GetNode().SetActive(!isClosed);
    // A closed page loads nothing and gets no purchase handler.
    if (isClosed) co_return;
    // Without built packages the page loads at once, and the interval service isn't even asked.
    if (!dataCached_ ||
        ServiceLocator::Find<net::MetaRequestsIntervalService>().ShouldRefresh(net::MetaRequestPage::Shop)) {
        Load();
    } else {
        // OnBeforeStateChange dropped the handler and stopped the countdowns, so a page that is
        // shown again needs both anew, even though its tiles are still there.
        PreparePurchaseFlowHandler();
        SetUpVideos();
    }
}

Task<> Shop_Page::OnBeforeStateChange() {
    // The market's callbacks are taken off while the handler still exists; after the next line
    // nothing could reach them.
    if (purchaseFlowHandler_) purchaseFlowHandler_->RemoveMarketCallbacks();
    purchaseFlowHandler_ = nullptr;
    // The flow may have ended between the payment and its consume.
    if (payingSince_) ServiceLocator::Find<payment::UnfinishedPurchases>().store->Settle().Forget();
    // Must be cleared on leaving: PreparePurchaseFlowHandler returns early while it is set, and
    // the page would come back without a handler.
    payingSince_.reset();
    coinAdPresenter->StopCountdown();
    gemAdPresenter->StopCountdown();
    co_return;
}

void Shop_Page::GoToSection() {
    constexpr double kScrollSeconds = 0.6;
    // Any scrolling still under way is stopped first, so that it doesn't work against the tween to
    // the top.
    scroll->Stop();
    engine::Tween::MoveY(*layoutGroupComponent, 0, kScrollSeconds).SetEase(engine::Ease::OutCubic);
}

// This relies on AddPackage having put the cosmetic's image id into the package. Both inventories
// are searched, whatever the package's kind.
bool Shop_Page::IsExistsInInventory(const ShopPackage& package) {
    return OwnsAvatar(package.imageId) || OwnsSticker(package.imageId);
}

// One owned avatar or sticker is enough to rule out the whole offer, even if its other items would
// be new to the player.
bool Shop_Page::CanUserBuyAdvancedLimitedOffer(const AdvancedOfferResponse& offer) {
    for (auto& item : offer.Package.Items) {
        if (NameContains(item.CurrencyName, "avatar") && OwnsAvatar(item.CurrencyImageId)) return false;
        if (NameContains(item.CurrencyName, "sticker") && OwnsSticker(item.CurrencyImageId)) return false;
    }
    return !ServiceLocator::Find<AdvancedLimitedOfferManager>().IsOfferBought(offer);
}

// Loading

void Shop_Page::Load() {
    // Marked when the loads start, not when they succeed. A failed first load is still repeated at
    // the next opening, because dataCached_ stays false.
    ServiceLocator::Find<net::MetaRequestsIntervalService>().MarkRefreshed(net::MetaRequestPage::Shop);
    failedNotice->SetActive(false);
    // None of the loads waits for another, so their results can arrive in any order and each has
    // to fit itself into the column.
    LoadLimitedOffers().Forget();
    PrepareAdvancedLimitedOffers().Forget();
    LoadPackages().Forget();
    foundation::Raise(analytics::VisitShopPage(), this);
}

Task<> Shop_Page::LoadPackages() {
    if (co_await ServiceLocator::Find<ShopManager>().GetShopPackagesRequest(Overlay::Shown))
        co_return RebuildPackages();
    // Once packages have been drawn, a failed load leaves them in place and the notice hidden;
    // only the event is raised.
    failedNotice->SetActive(!dataCached_);
    foundation::Raise(ui::CouldntGetDataFromServerEvent(), this);
}

Task<> Shop_Page::LoadLimitedOffers() {
    auto& manager = ServiceLocator::Find<LimitedOfferManager>();
    if (!co_await manager.GetAllLimitedOffersFromServer(Overlay::Shown)) co_return;
    if (!manager.IsThereAnyLimittedOffer()) co_return foundation::LogInfo("there is no Limited Offer Available ");
    // A copy, because IsSoldAsShown later reloads the manager's list and compares it with what
    // this page has shown.
    limitedOffersData_ = manager.GetLimitedOffers();
    RemoveTiles(limitedOfferPackagePresenters_);
    for (auto& package : limitedOffersData_) {
        if (package.Kind() == ItemKind::Sticker)
            AddCosmeticTile(package, LimitedShopStickerPackage, *limitedOfferSection, limitedOfferPackagePresenters_);
        if (package.Kind() == ItemKind::Avatar)
            AddCosmeticTile(package, LimitedShopAvatarPackage, *limitedOfferSection, limitedOfferPackagePresenters_);
    }
    // They stand above the advanced offers, whichever list came first.
    for (std::size_t i = 0; i < limitedOfferPackagePresenters_.size(); ++i)
        limitedOfferPackagePresenters_[i]->SetIndex(i);
    UpdateLayout().Forget();
}

Task<> Shop_Page::PrepareAdvancedLimitedOffers() {
    // The result isn't checked: the offers are loaded even if this fails. The order matters, since
    // CanUserBuyAdvancedLimitedOffer asks the manager about bought offers when the cards are
    // built.
    co_await ServiceLocator::Find<AdvancedLimitedOfferManager>().GetAllPurchasedAdvancedLimitedOffersFromServer(
        Overlay::Shown);
    LoadAdvancedLimitedOffers().Forget();
}

Task<> Shop_Page::LoadAdvancedLimitedOffers() {
    auto& manager = ServiceLocator::Find<AdvancedLimitedOfferManager>();
    if (!co_await manager.GetAllAdvancedLimitedOffersFromServer(Overlay::Shown))
        co_return engine::errorLog("error fetch advanced limited offers!");
    if (!manager.IsThereAnyAdvancedLimitedOffer())
        co_return foundation::LogInfo("there is no Advanced Limited Offer Available ");
    InstantiateAdvancedLimitedOffersPrefab();
}

// The packages are redrawn from what the manager holds now, without a request, while both kinds of
// offers are fetched again. A caller that wants newer packages must load them beforehand, as
// IsSoldAsShown does.
void Shop_Page::RefreshPackagesStatus() {
    RebuildPackages();
    LoadLimitedOffers().Forget();
    LoadAdvancedLimitedOffers().Forget();
}

void Shop_Page::OnLiveNotifyResponseUpdated() {
    if (!dataCached_) return;
    // Only a note for later: the first UpdateLayout to get past its wait takes the flag and
    // scrolls.
    shouldScrollToFirstElementAfterRefresh_ = true;
    RefreshPackagesStatus();
}

// Tiles and cards

void Shop_Page::RebuildPackages() {
    packagesData_ = ServiceLocator::Find<ShopManager>().GetShopPackagesList();
    // Set before ShowVideoSection runs below, which would otherwise return at once and skip the
    // layout update too.
    dataCached_ = true;
    // Comes after the copy above, because the handler is made from the skus, prices and ids in
    // packagesData_.
    PreparePurchaseFlowHandler();
    RemoveTiles(packagesPresenters_);
    // Hidden first, because BuildInSection shows a section again with its first tile. A section
    // that gets no package thus stays hidden.
    for (auto& section : {coinSection, gemSection, stickerSection, avatarSection})
        section->SetActive(false);
    for (auto& package : packagesData_) {
        switch (package.Kind()) {
        case ItemKind::Coin: AddCurrencyTile(package, *coinSection); break;
        case ItemKind::Gem: AddCurrencyTile(package, *gemSection); break;
        case ItemKind::Sticker:
            AddCosmeticTile(package, StickerShopPackage, *stickerSection, packagesPresenters_);
            break;
        case ItemKind::Avatar: AddCosmeticTile(package, AvatarShopPackage, *avatarSection, packagesPresenters_); break;
        // AddPackage has already dropped such packages; the case only completes the switch.
        case ItemKind::Other: break;
        }
    }
    SetUpVideos();
    ShowVideoSection();
}

void Shop_Page::SetUpVideos() {
    gemAdPresenter->Setup(rewards::AdPlacement::Shop, -1);
    coinAdPresenter->Setup(rewards::AdPlacement::Shop, -1);
}

/// What the videos pay may be known only after the page has been built.
void Shop_Page::ShowVideoSection() {
    if (!dataCached_) return;
    auto& videos = ServiceLocator::Find<rewards::AdManager>();
    // One paying video, for coins or for gems, is enough to show the section.
    videoSection->SetActive(videos.CoinAdPackage() || videos.GemAdPackage());
    UpdateLayout().Forget();
}

void Shop_Page::AddCurrencyTile(const ShopPackage& package, Node& section) {
    Node& tile = BuildInSection(package.IsPackageDiscounted() ? shopPackageWithDiscount : baseShopPackage, section);
    tile.Find<ShopPackagePresenter>()->Setup(package, {this, &Shop_Page::RequestToPurchaseAPackage});
    packagesPresenters_.emplace_back(&tile);
}

// The caller chooses the list, so that packages and limited offers can be removed separately. Only
// a tile that SetupCosmetic accepts is entered in it.
void Shop_Page::AddCosmeticTile(const ShopPackage& package, const std::string& tile, Node& section, Tiles& tiles) {
    auto& presenter = *BuildInSection(tile, section).Find<ShopCosmeticPackagePresenter>();
    if (presenter.SetupCosmetic(package, {this, &Shop_Page::RequestToPurchaseAStickerOrShopPackage},
                                IsExistsInInventory(package)))
        tiles.emplace_back(&presenter.GetNode());
}

void Shop_Page::InstantiateAdvancedLimitedOffersPrefab() {
    for (auto& card : std::exchange(offerCards_, {}))
        if (card.presenter) RemoveTile(card.presenter->GetNode());
    // Sorted as a copy, so the manager's own order isn't touched.
    auto offers = ServiceLocator::Find<AdvancedLimitedOfferManager>().GetAdvancedLimitedOffers();
    std::ranges::stable_sort(offers, {}, [](auto& offer) { return offer.Package.Priority; });
    // Each card has its own guard, so that one offer that can't be built doesn't take the others
    // with it.
    for (auto& offer : offers)
        engine::Guarded("advanced offer", [&] { AddOfferCard(offer); });
    UpdateLayout().Forget();
}

void Shop_Page::AddOfferCard(const AdvancedOfferResponse& offer) {
    auto model = AdvancedOfferResponseAdapter::AdaptResponseData(offer, !CanUserBuyAdvancedLimitedOffer(offer));
    // The cast turns a negative id into a huge number, so the check below catches it as well. With
    // 3 templates, both 5 and -1 become 0.
    auto theme = std::size_t(model.ThemeInfo.DefaultThemeId);
    if (theme >= AdvancedLimitedOfferPrefabs.size()) theme = 0;
    auto& card = *BuildInSection(AdvancedLimitedOfferPrefabs.at(theme), *limitedOfferSection).Find<ALOPresenter>();
    // Entered before the pictures are loaded, so that a rebuild or a purchase can already find the
    // card.
    offerCards_.push_back({offer, &card});
    DownloadPreRequirements(card, offer, std::move(model)).Forget();
}

// The offer and the model are taken by value, because this goes on after AddOfferCard has returned
// and its variables are gone.
Task<> Shop_Page::DownloadPreRequirements(ALOPresenter& card, AdvancedOfferResponse offer, ALOModel model) {
    auto pictures = ALOSpriteLoadSystem::LoadAllSprites(model);
    co_await ui::WaitForDecoration(pictures);
    auto onPurchase = [this, offer](const ALOModel& shown) { OnAdvancedLimitedOfferButtonPressed(offer, shown); };
    // If the pictures aren't there after the wait, the card is set up with an empty collection so
    // that it can already be used, and the next line adds them when they arrive.
    card.Setup(std::move(model), {this, onPurchase}, pictures.Done() ? co_await pictures : ALOSpriteCollection());
    if (!pictures.Done()) card.SetPictures(co_await pictures);
}

// Shrinks the offers section on tall screens without making it narrower. The heading gets the
// inverse scale, 1 / 0.85, so it keeps its size.
void Shop_Page::FlattenLimitedOffers() {
    constexpr double kScaleOnTallScreens = 0.85;
    limitedOfferSection->rect.scale = {kScaleOnTallScreens, kScaleOnTallScreens};
    limitedOfferHeading->rect.scale = {1 / kScaleOnTallScreens, 1 / kScaleOnTallScreens};

    // Margins below 0 make the section wider by what the scale takes, and the column shorter by what it leaves free.
    auto& group = *limitedOfferSection->Find<engine::VerticalGroup>();
    // For a column 1000 wide this gives about -88 on either side: the section becomes about 1176
    // wide, and 0.85 of that is 1000 again.
    group.left = group.right = layoutGroupComponent->rect.Size().x * (1 - 1 / kScaleOnTallScreens) / 2;
    // Cleared before measuring; otherwise the margin left by an earlier call would be part of the
    // height and distort the new one.
    group.bottom = 0;
    // A preferred height of 800 gives -120, so the column reserves 680, which is what 800 takes at
    // this scale.
    group.bottom = engine::Layout::WishesOf(*limitedOfferSection).preferred.y * (kScaleOnTallScreens - 1);
}

Task<> Shop_Page::UpdateLayout() {
    constexpr double kTallScreen = 1.8;
    // Tiles that were just removed exist until the frame ends, so the layout is measured only
    // after that.
    co_await engine::EndOfFrame();
    // The inverse of the aspect is height by width: 1080 x 2400 gives about 2.2 and is flattened,
    // 1080 x 1920 gives about 1.78 and isn't. It has to precede the rebuild, which uses the new
    // margins.
    if (1 / engine::Screen::Aspect() >= kTallScreen) FlattenLimitedOffers();
    engine::Layout::Rebuild(*layoutGroupComponent);
    // Taken and cleared in one step, so later layout updates don't pull the player back to the
    // top.
    if (std::exchange(shouldScrollToFirstElementAfterRefresh_, false)) GoToSection();
}

}  // namespace shop::older
