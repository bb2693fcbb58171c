#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// The app stores. Each build is made for one of them.
enum class MarketType { Bazaar, MYKET, Website, GooglePlay_VAVUZ, Fallback, ZarinpalSandBox };

/// What a build is, as configuration/application.json says.
struct ApplicationMetaDataConfig {
    std::string version;  // "1.0.0", for people
    int bundleVersion = 0;
    int minimumNakamaMatchmakingVersion = 0;  // for matches that a player's device hosts
    int minimumRiziMatchmakingVersion = 0;    // for matches of the game server
    MarketType marketType = MarketType::Website;
    std::string marketVerificationCodeName;  // the store's name where purchases are checked
    int marketServerId = 0;                  // and its number in the shop
    std::string purchaseKey;                 // of the store's billing
    FIELDS(version, bundleVersion, marketType, minimumNakamaMatchmakingVersion, minimumRiziMatchmakingVersion,
           marketVerificationCodeName, marketServerId, purchaseKey)
};

/// Tells which build runs, on which device.
class ApplicationMetaDataContainer final : public engine::Object, public Service {
public:
    ApplicationMetaDataContainer();

    const ApplicationMetaDataConfig& GetMetaDataConfig() const { return config_; }
    const ApplicationMetaDataConfig& GetOriginalMetaDataConfig() const { return originalConfig_; }
    /// Another store takes the place of the build's own. What the build is stays, unless this is to be its original.
    void SaveConfig(const ApplicationMetaDataConfig& config, bool setAsOriginal);

    MarketType GetMarketType() const { return config_.marketType; }
    int GetMarketServerId() const { return config_.marketServerId; }
    int GetBundleVersion() const { return originalConfig_.bundleVersion; }
    int GetNakamaVersion() const { return originalConfig_.minimumNakamaMatchmakingVersion; }
    int GetRiziMatchmakingVersion() const { return originalConfig_.minimumRiziMatchmakingVersion; }
    const std::string& GetApplicationVersion() const;
    const std::string& GetDeviceId() const;
    std::string GetPackageName() const { return "com.quessa.vavuz"; }

    /// Stores the version and the device id in the data fields. Called again after a wipe.
    void SaveIdentity();

private:
    void CheckVersion();
    ApplicationMetaDataConfig config_, originalConfig_;
};

struct AdvertisingIDUtility {
    /// "ERR_ADID" as long as the device gives none.
    static std::string GetThisUserAdvertisingID();
};

/// The device, for reports to the studio.
struct ApplicationMetaDataUtilities {
    static std::string GetDeviceInfoAsRawString();
    static engine::Json GetDeviceInfoAsJsonObject();
};

}  // namespace foundation
