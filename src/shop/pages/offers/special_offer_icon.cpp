#include "foundation/application/feature_setup.h"
#include "foundation/application/look_again.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "shop/pages/offers/popup_special_offer.h"
#include "shop/pages/older/shop_manager.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "ui/home/home_board.h"

namespace shop {

using namespace foundation;

namespace {

void OpenSpecialOffer(Popup_SpecialOffer::Mode mode) {
    if (Popups().GetPopup<Popup_SpecialOffer>()) return;
    if (auto* popup = Popups().OpenPopup<Popup_SpecialOffer>()) popup->Setup(mode);
}

/// Keeps the occasional offer's icon on the home page, and queues the popup of an offer that is new.
class SpecialOfferIcon final : public engine::Object, public Service {
public:
    SpecialOfferIcon() {
        Manager().fetched.Add(this, &SpecialOfferIcon::Update);
        Listen<MainMenuLoaded_GameStartupEvent>(this, &SpecialOfferIcon::QueueNewOffer);
        Listen<LookAgain>(this, [this] {
            if (IsAtHome()) LoadAgain();
        });
        Listen<OccasionalSpecialOfferPurchaseSucceeded>(this, &SpecialOfferIcon::Hide);
        Listen<payment::LatePurchaseDelivered>(this, &SpecialOfferIcon::LoadAgain);
        WhenAccountEnds({this, &SpecialOfferIcon::Hide});
    }

private:
    static constexpr const char* kName = "SpecialOffer";
    static constexpr int kOrder = 15;

    static SpecialOfferManager& Manager() { return ServiceLocator::Find<SpecialOfferManager>(); }

    void Update() {
        const auto& offer = Manager().GetSpecialOfferData();
        if (!offer || !Data<OccasionalOfferActive>()) return Hide();
        isShown_ = true;
        ServiceLocator::Find<ui::HomeBoard>().Show(
            {.name = kName,
             .picture = "fire",
             .text = offer->iconTitle.empty() ? "@older_shop.offer_icon" : offer->iconTitle,
             .side = ui::HomeIcon::Side::Right,
             .order = kOrder,
             .action = [] { OpenSpecialOffer(Popup_SpecialOffer::Mode::Occasional); }});
        if (FlagsHolder::Get().IsMainMenuLoaded) QueueNewOffer();
    }

    /// It may be over, or sold.
    void LoadAgain() {
        if (isShown_) Manager().GetSpecialOfferItemsRequest(older::Overlay::Hidden).Forget();
    }

    void Hide() {
        if (std::exchange(isShown_, false)) ServiceLocator::Find<ui::HomeBoard>().Hide(kName);
    }

    void QueueNewOffer() {
        if (!isShown_ || !FlagsHolder::Get().IsFirstTimeGettingOccasionalOffer) return;
        if (!PlayerSessionSegment::Get().CanShowPostFirstMatchPopups()) return;
        if (!LookAgainSignal::Get().IsReachable()) return;  // nobody has asked for it, so nobody waits for it
        auto setup = [](Popup_SpecialOffer& popup) { popup.Setup(Popup_SpecialOffer::Mode::Occasional); };
        Popups().EnqueuePopup<Popup_SpecialOffer>(PopupQueuePriority::SpecialOffer, {&AccountLifetime(), setup},
                                                  /*unique=*/true, PopupQueueGroups::Offers);
    }

    bool isShown_ = false;
};

engine::Task<foundation::LoadOutcome> LoadSpecialOffer() {
    return ServiceLocator::Find<SpecialOfferManager>().GetSpecialOfferItemsRequest(older::Overlay::Hidden);
}

engine::Task<> OpenOlderStarterPack() {
    co_await ServiceLocator::Find<older::ShopManager>().GetShopConfigurationRequest(older::Overlay::Shown);
    OpenSpecialOffer(Popup_SpecialOffer::Mode::StarterPack);
}

void ShowOlderStarterPack() { OpenOlderStarterPack().Forget(); }

const devtools::DevelopmentOptionsDefinition kSpecialOfferOptions{
    "Features.SpecialOffer.SpecialOfferDevOptions",
    {{"Shop", "Show Starter Pack As Special Offer", ShowOlderStarterPack}}};

}  // namespace

void InstallSpecialOffers() {
    AddServices<SpecialOfferManager, SpecialOfferIcon>();
    AddStartupTask({.name = "GetSpecialOfferData", .run = LoadSpecialOffer, .readyKey = "specialOfferData"});
}

}  // namespace shop
