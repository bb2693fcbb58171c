/*
 * Looks for unclaimed gifts, queues a popup for them and walks the player through claiming them.
 * Each look ends in ShowReceivedGiftIfAny, and the loaded page becomes the shared state only when
 * the popup opens and Begin runs. The popup's buttons come back through the event bus to OnEvent,
 * which starts at most one claim at a time. After each await the popup may be gone or replaced, so
 * the code checks popup_ again before it touches the gifts or the view.
 */
#include "shop/pages/received_gifts/received_gifts_controller_service.h"

#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/look_again.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "inventory/loans/loan_item_initializer.h"
#include "net/http/send_once.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/page/shop_feature_initializer.h"
#include "shop/pages/results/purchase_result_presenter.h"
#include "shop/util/restriction.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/back_on_home_page.h"
#include "ui/toasts/toasts.h"

namespace shop {

using engine::Task;
using foundation::ServiceLocator;

/// Always the first page, since claimed gifts leave the list.
static Task<ReceivedGiftsPageModel> GetCurrentPageGiftsFromServer() {
    auto response = co_await ReceivedGiftsGetterRequest(1).Send();
    co_return response ? ReceivedGiftModelAdapter::CreateModel(*response) : ReceivedGiftsPageModel();
}

/// All of them when `gift` is none.
static Task<net::Reply<net::NoData>> SendGiftClaim(std::optional<int> gift) {
    // Reads a claim's outcome off a list of unclaimed gifts. If the list holds ids 5 and 8, gift 5
    // is still unclaimed and gift 6 counts as claimed. Without a wanted id, only a count of 0 will
    // do.
    const auto isClaimed = [](const GiftPackagesResponseDto& unclaimed, std::optional<int> wanted) {
        if (!wanted) return unclaimed.Count == 0;
        return std::ranges::none_of(unclaimed.Results, [&](auto& each) { return each["id"] == *wanted; });
    };
    const net::Request<> claim = gift ? net::Request<>(ClaimGiftRequest(*gift)) : ClaimAllGiftsRequest();
    return net::SendOnce(claim, ReceivedGiftsGetterRequest(1), gift, isClaimed);
}

ReceivedGiftsControllerService::ReceivedGiftsControllerService() {
    // Each presenter gets this same bus in Begin, so one registration serves all later popups.
    eventPropagator_->RegisterListener(*this);
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(
        this, [this] { ShowOnceShopIsConfigured(engine::World::Get().Root()).Forget(); });
    foundation::Listen<foundation::LookAgain>(this, [this] {  // friends also send gifts while the game stays open
        if (foundation::FlagsHolder::Get().IsMainMenuLoaded && gifts_.empty())
            ShowOnceShopIsConfigured(engine::World::Get().Root()).Forget();
    });
    foundation::Listen<ui::BackOnHomePage>(this, [this] {
        // Gifts left over from a closed popup bring it back here, from a newly loaded page. A
        // running claim holds this off, since its outcome decides what is left.
        const bool isClaiming = claim_ && !claim_->Done();
        if (!gifts_.empty() && !popup_ && !isClaiming) ShowReceivedGiftIfAny(engine::World::Get().Root()).Forget();
    });
}

Task<> ReceivedGiftsControllerService::ShowOnceShopIsConfigured(engine::Node& homeScene) {
    constexpr double kLongestWaitSeconds = 15;
    // Held in a local through the wait, the checks and the request, so that each way out gives the
    // turn up, the timeout included.
    const auto turn = foundation::Popups().HoldTurn(foundation::PopupQueuePriority::ReceivedGifts);
    auto& startup = ServiceLocator::Find<foundation::FeatureInitBufferService>();
    const double deadline = engine::Loop::Get().real.now + kLongestWaitSeconds;
    while (!startup.IsReady(kShopConfigurationKey)) {
        // Readiness is tested before the deadline, so a configuration that is ready in the very
        // frame of the deadline still counts.
        if (engine::Loop::Get().real.now >= deadline) {
            foundation::LogWarning("[State_Main] Recieved Gift Shop init gate timed out. featureReady=False");
            co_return;
        }
        co_await engine::NextFrame();
    }
    // Asked only now, after the wait for the shop's configuration.
    if (IsRestrictedBuild() || !ServiceLocator::Find<foundation::GiftingFeatureActivationService>().IsActive())
        co_return;
    co_await ShowReceivedGiftIfAny(homeScene);
}

Task<> ReceivedGiftsControllerService::ShowReceivedGiftIfAny(engine::Node& homeScene) {
    const ReceivedGiftsPageModel page = co_await GetCurrentPageGiftsFromServer();
    if (page.CurrentPageGifts.empty()) co_return;
    // The page travels inside the callback, since gifts_ stays as it was until the popup opens.
    // Another look may therefore queue the same popup meanwhile, which is what the unique flag is
    // for.
    foundation::Popups().EnqueuePopup<Popup_RecivedGifts>(
        foundation::PopupQueuePriority::ReceivedGifts,
        {&homeScene, [this, page](Popup_RecivedGifts& popup) { Begin(popup, page); }},
        /*unique=*/true);
}

void ReceivedGiftsControllerService::Begin(Popup_RecivedGifts& popup, ReceivedGiftsPageModel page) {
    popup_ = &popup;
    presenter_ = engine::Make<ReceivedGiftPresenter>(*eventPropagator_);
    gifts_ = std::move(page.CurrentPageGifts);
    giftCounterNumber_ = 0;
    totalReceivedGiftsCount_ = page.TotalReceivedGifts;
    ShowCurrentGift();
}

// Needs at least one gift in gifts_. The popup is checked because ClaimAndGoOn may have waited for
// a new page before calling this.
void ReceivedGiftsControllerService::ShowCurrentGift() {
    if (!popup_) return;
    presenter_->Present({gifts_.front(), giftCounterNumber_, totalReceivedGiftsCount_},
                        popup_->GetReceivedGiftPopupView(), *engine::Make<CurrentShopTexts>());
}

void ReceivedGiftsControllerService::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<ClaimCurrentGiftEvent>()) StartClaim(Claim::Current);
    if (propagatedEvent.Is<ClaimAllReceivedGiftsEvent>()) StartClaim(Claim::All);
}

void ReceivedGiftsControllerService::StartClaim(Claim claim) {
    // The first test keeps SendClaim from taking the front of an empty list, as after the last
    // claim while the popup closes. The second drops a press made while an earlier claim is open.
    if (gifts_.empty() || net::IsStillOpen(claim_)) return;
    claim_ = ClaimAndGoOn(claim);
}

Task<> ReceivedGiftsControllerService::ClaimAndGoOn(Claim claim) {
    const ui::Loading loading("");
    // Remembered before the request, so that a reply that arrives after this popup has closed or
    // given way to another doesn't change the gifts.
    const engine::Ref<Popup_RecivedGifts> popup = popup_;
    const bool isClaimed = co_await SendClaim(claim);
    auto walletRefresh = rewards::RefreshWalletAndHud();  // after each gift, since the player may leave before the last
    if (!isClaimed || popup.Get() != popup_.Get()) co_return;
    gifts_.erase(gifts_.begin());
    // With 12 gifts and 10 on the page, the tenth claim makes the counter 10 and empties the list,
    // so the first page is loaded again and now holds the rest. The twelfth makes it 12 and ends
    // the round. If the reload brings nothing, the popup closes as well.
    if (claim == Claim::All || ++giftCounterNumber_ >= totalReceivedGiftsCount_) {
        gifts_.clear();
    } else if (gifts_.empty()) {
        gifts_ = (co_await GetCurrentPageGiftsFromServer()).CurrentPageGifts;
    }
    if (!gifts_.empty()) {
        ShowCurrentGift();
        co_return;
    }
    // The popup stays up until the wallet is refreshed, and may be gone by then.
    co_await walletRefresh;
    if (popup_) popup_->Close({}, ui::BasePopup::kCloseDelay);
}

Task<bool> ReceivedGiftsControllerService::SendClaim(Claim claim) {
    // A copy, because gifts_ may change during the request and the packages are needed after it.
    const std::vector<ReceivedGiftModel> gifts(gifts_.begin(), claim == Claim::All ? gifts_.end() : gifts_.begin() + 1);
    const auto reply = co_await SendGiftClaim(claim == Claim::All ? std::nullopt : std::optional(gifts.front().Id));
    const char* toast = reply.success ? "claim_gift_succeed_toast_title" : "claim_gift_failure_toast_title";
    ui::Toast(engine::Make<CurrentShopTexts>()->GetText(toast));
    if (!reply) co_return false;

    foundation::PlaySound(foundation::SoundType::PrizeSFX);
    auto& loans = ServiceLocator::Find<inventory::LoanItemInitializer>();
    loans.NotifyInventoryChanged();
    for (auto& gift : gifts)
        loans.RegisterPermanentAvatars(PermanentAvatarsOf(*gift.ShopPackageModel));
    co_return true;
}

}  // namespace shop
