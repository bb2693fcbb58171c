#include "rewards/ads/ad_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/refusal.h"
#include "net/http/send_once.h"
#include "rewards/ads/advertisement_handler.h"
#include "rewards/ads/earned_claims.h"
#include "rewards/result/late_claim.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/failure_text.h"

namespace rewards {

using namespace foundation;

namespace {

constexpr int kVideoPackageType = 4;

struct GetVideoRewardPackageDetailRequest : net::Request<std::vector<AdPackage>> {
    GetVideoRewardPackageDetailRequest() : Request(GET, "/api/reward/package/list_with_item/") {}
};

/// The player's totals after the claim.
struct ClaimVideoAdRewardResponse {
    engine::Json wallet;
    FIELDS(wallet)
};
struct ClaimVideoAdRewardRequest : net::Request<ClaimVideoAdRewardResponse> {
    explicit ClaimVideoAdRewardRequest(int packageId)
        : Request(GET, Path("/api/reward/package/{}/claim_watch_video/", packageId)) {}
};

AdvertisementHandler& Networks() { return ServiceLocator::Find<AdvertisementHandler>(); }

std::optional<AdPackage> FindVideoPackage(const std::vector<AdPackage>& packages, std::string_view currency) {
    for (const AdPackage& package : packages)
        if (package.Type == kVideoPackageType && package.PackageType == currency) return package;
    return {};
}

void CountGain(const engine::Json& wallet, std::string_view name, analytics::ResourceCurrencyType currency) {
    const int before = ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>().AmountOf(name);
    const int gain = AmountInWallet(wallet, name) - before;
    if (gain < 1) return;
    Raise(analytics::ResourceChangedEvent(analytics::ResourceFlow::Source, currency, float(gain), "Shop",
                                          "Advertisement"));
}

}  // namespace

int AmountInWallet(const engine::Json& wallet, std::string_view currency) {
    if (!wallet.IsList()) return 0;
    int amount = 0;
    for (const engine::Json& entry : wallet.Items())
        if (engine::EqualsIgnoringCase(entry["currency"].Get("name", ""), currency)) amount = entry.Get("amount", 0);
    return amount;
}

void AdPackage::AfterRead(const engine::Json& from) {
    if (!from["items"].IsList() || from["items"].Size() == 0) return;
    const engine::Json& first = from["items"][0];
    PackageType = first["currency"].Get("name", "");
    const std::string unit = first["unit"].IsNull() ? "" : first["unit"].Get("name", "Gem");
    const float amount = first.Get("amount", 0.f);
    ShopItem item{.amount = amount, .displayAmount = amount, .itemImage = ImageId, .itemName = Name};
    if (unit == "Coin") item.currencyType = ShopItem::CurrencyType::Coin;
    if (unit == "Gem") item.currencyType = ShopItem::CurrencyType::Gem;
    Items = {item};
}

void SeeIfYouCanWatchAdResponse::AfterRead(const engine::Json&) {
    if (IsAdAvailable()) SetData<AdsCount>(adsCount);
}

std::int64_t SeeIfYouCanWatchAdResponse::GetTimeRemaining() const {
    const auto serverNow = std::chrono::floor<std::chrono::seconds>(Utility::GetDateTimeUtc().time_since_epoch());
    return deadline ? *deadline - serverNow.count() : 0;
}

engine::Task<AdResult> AdManager::ShowAd(int packageId) {
    if (net::IsStillOpen(claim_)) co_return AdResult::Told;
    auto& earned = EarnedClaims::Get();
    if (!earned.Has(EarnedClaims::kShopVideo)) {
        net::Reply<SeeIfYouCanWatchAdResponse> permission;
        {
            const ui::Loading loading(ui::LoadingOverlayMessages::LoadingAdvertisementInProgress);
            permission = co_await SeeIfYouCanWatchAdRequest().Send();
        }
        if (!permission) {
            ui::ToastFailure(permission);
            co_return AdResult::Told;
        }
        *timespanUntilNextAvailableAd_ = permission->GetTimeRemaining();
        if (!permission->IsAdAvailable()) co_return AdResult::NotAllowed;
        LogInfo("rewardPackageId : {}", permission->targetPackage);

        const AdResult watched = co_await ShowShopVideo();
        if (watched != AdResult::WatchedSuccessfully) co_return watched;
        earned.Add(EarnedClaims::kShopVideo);
    }
    const ui::Loading loading(engine::Texts::Get("busy.prize"));
    claim_ = ClaimVideoAdReward(packageId);
    const AdResult claimed = co_await *claim_;
    if (claimed == AdResult::WatchedSuccessfully) PrepareAdIfItsOkay();
    co_return claimed;
}

engine::Task<AdResult> AdManager::ShowShopVideo() {
    const engine::Completion<AdResult> shown;
    auto endWith = [&](AdResult result) { return Callback(this, [shown, result] { shown.Set(result); }); };
    Networks().ShowAdIfAvailable(AdType::Shop, {.onAdSeenCompletely = endWith(AdResult::WatchedSuccessfully),
                                                .onAdSeenNotCompletely = endWith(AdResult::NotSeenCompletely),
                                                .onAdNotAvailable = endWith(AdResult::NotAvailable)});
    return shown.Result();
}

void AdManager::ShowLuckyWheelAd(Callback onAdNotAvailable, Callback onAdWatchedSuccessfully,
                                 Callback onAdNotSeenCompletely) {
    const Callback watched(this, [this, onAdWatchedSuccessfully] {
        PrepareAdForLuckywheelIfItsOkay();
        onAdWatchedSuccessfully();
    });
    Networks().ShowAdIfAvailable(AdType::LuckyWheel, {watched, onAdNotSeenCompletely, onAdNotAvailable});
}

engine::Task<bool> AdManager::UpdateAdTime() {
    auto response = co_await SeeIfYouCanWatchAdRequest().Send();
    if (!response) co_return false;
    *timespanUntilNextAvailableAd_ = response->GetTimeRemaining();
    *videosLeft_ = response->adsCount;
    co_return response->IsAdAvailable() || response->GetTimeRemaining() > 0;
}

engine::Task<foundation::LoadOutcome> AdManager::GetVideoRewardPackageInfo() {
    auto packages = co_await GetVideoRewardPackageDetailRequest().Send();
    if (!packages) co_return net::OutcomeOf(packages);
    coinAdPackage_ = FindVideoPackage(*packages, "Coin");
    gemAdPackage_ = FindVideoPackage(*packages, "Gem");
    packagesLoaded.Raise();
    co_return true;
}

engine::Task<AdResult> AdManager::ClaimVideoAdReward(int packageId) {
    const auto findCounted = [](const SeeIfYouCanWatchAdResponse& now, const SeeIfYouCanWatchAdResponse& before, int) {
        const bool isCounted = before.IsAdAvailable() && (!now.IsAdAvailable() || now.adsCount < before.adsCount);
        return isCounted ? std::optional(ClaimVideoAdRewardResponse()) : std::nullopt;
    };
    net::Reply<ClaimVideoAdRewardResponse> claimed;
    try {
        claimed = co_await net::SendOnce(ClaimVideoAdRewardRequest(packageId), SeeIfYouCanWatchAdRequest(), packageId,
                                         findCounted);
    } catch (const engine::Cancelled&) {  // an earlier claim's outcome isn't known yet
        co_return AdResult::Told;
    }
    EarnedClaims::Get().Settle(EarnedClaims::kShopVideo, claimed);
    if (ToldLateClaim(claimed)) co_return AdResult::Told;
    if (!claimed) {
        RefreshWalletAndHud().Forget();
        co_return AdResult::RewardNotClaimedProperly;
    }
    CountGain(claimed->wallet, "coin", analytics::ResourceCurrencyType::Coin);
    CountGain(claimed->wallet, "gem", analytics::ResourceCurrencyType::Gem);
    ServiceLocator::Find<inventory::WalletDataGetterRequestService>().SendInventoryDataGetterRequest(
        [] { Raise(WalletDataWasUpdated()); });
    Raise(UserProfileWasUpdated(), this);
    co_return AdResult::WatchedSuccessfully;
}

void AdManager::PrepareAdIfItsOkay() { Networks().PrepareAd(AdType::Shop); }
void AdManager::PrepareAdForLuckywheelIfItsOkay() { Networks().PrepareAd(AdType::LuckyWheel); }
bool AdManager::IsAdAvailable() { return Networks().IsAdAvailable(AdType::Shop); }
bool AdManager::IsLuckywheelAdAvailable() { return Networks().IsAdAvailable(AdType::LuckyWheel); }

void InstallAds() {
    AddServices<AdvertisementHandler, AdManager>();
    AddConfigurationReader([](const CommonConfigDto&) { Networks().Initialize(); });
    AddStartupTask({.name = "GetVideoRewardPackageAmount", .run = Run<&AdManager::GetVideoRewardPackageInfo>});
}

}  // namespace rewards
