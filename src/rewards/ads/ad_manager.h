#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/application/load_outcome.h"
#include "net/http/main_server_request.h"

namespace rewards {

/// One item of a video package, or of a package of the older shop.
struct ShopItem {
    enum class CurrencyType { Coin, Gem, Other, HardCurrency };
    float amount = 0, displayAmount = 0;
    std::string itemImage, itemName;
    CurrencyType currencyType = CurrencyType::Other;
};

/// What a video pays.
struct AdPackage {
    int Id = 0, Type = 0;
    std::string Name, Priority, ImageId;
    std::string PackageType;  // the currency of its first item: "Coin" or "Gem"
    float Weight = 0;
    std::vector<ShopItem> Items;
    FIELDS(kSnakeCase, kLenient, Id, Type, Name, (Priority, "priorty"), Weight, (ImageId, "image.id"))
    void AfterRead(const engine::Json& from);
    const ShopItem& Item() const { return Items.front(); }
};

struct SeeIfYouCanWatchAdResponse {
    int targetPackage = -1, adsCount = 0;
    std::optional<std::int64_t> deadline;  // when the next video is allowed, in Unix seconds
    FIELDS(kLenient, (targetPackage, "id"), (adsCount, "ads_count"), (deadline, "next_ads_video_time"))
    void AfterRead(const engine::Json&);  // stores AdsCount
    bool IsAdAvailable() const { return !deadline; }
    std::int64_t GetTimeRemaining() const;  // seconds; none when a video is allowed
};
struct SeeIfYouCanWatchAdRequest : net::Request<SeeIfYouCanWatchAdResponse> {
    SeeIfYouCanWatchAdRequest() : Request(GET, "/api/reward/package/can_watch_video/") {}
};

/// The amount of a currency in a list of the wallet's form; 0 when it isn't there.
int AmountInWallet(const engine::Json& wallet, std::string_view currency);

enum class AdResult {
    NotAllowed,
    NotAvailable,
    WatchedSuccessfully,
    NotSeenCompletely,
    RewardNotClaimedProperly,
    Told  // the player knows, or will be told by a toast, what came of the claim
};

/// Rewarded videos: asks the server whether one is allowed, shows it, and claims the reward after a complete view.
class AdManager final : public engine::Object, public foundation::Service {
public:
    using Callback = engine::Callback<void()>;

    /// A video for a package of the shop. Refreshes the wallet after a success.
    engine::Task<AdResult> ShowAd(int packageId);
    /// The server is not asked: the lucky wheel grants its spin itself.
    void ShowLuckyWheelAd(Callback onAdNotAvailable, Callback onAdWatchedSuccessfully, Callback onAdNotSeenCompletely);
    /// Brings GetTimeRemaining and GetVideosLeft up to date. False when no answer came, or one that was over on its
    /// way.
    engine::Task<bool> UpdateAdTime();
    engine::Task<foundation::LoadOutcome> GetVideoRewardPackageInfo();
    engine::Event<> packagesLoaded;
    engine::Task<AdResult> ClaimVideoAdReward(int packageId);

    void PrepareAdIfItsOkay();
    void PrepareAdForLuckywheelIfItsOkay();
    bool IsAdAvailable();
    bool IsLuckywheelAdAvailable();
    /// Seconds until the next video is allowed, as of the server's last response.
    std::int64_t GetTimeRemaining() const { return *timespanUntilNextAvailableAd_; }
    /// Also as of that response. Profiles overwrite the stored AdsCount.
    int GetVideosLeft() const { return *videosLeft_; }
    const std::optional<AdPackage>& CoinAdPackage() const { return coinAdPackage_; }
    const std::optional<AdPackage>& GemAdPackage() const { return gemAdPackage_; }

private:
    engine::Task<AdResult> ShowShopVideo();

    foundation::PerAccount<std::int64_t> timespanUntilNextAvailableAd_;
    foundation::PerAccount<int> videosLeft_;
    std::optional<AdPackage> coinAdPackage_, gemAdPackage_;
    std::optional<engine::Task<AdResult>> claim_;
};

void InstallAds();

}  // namespace rewards
