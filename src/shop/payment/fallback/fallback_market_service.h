#pragma once
#include "foundation/application/application_meta_data_container.h"

namespace shop::payment {

struct FallbackMarketApplicationMetaDataConfigDTO {
    std::string MarketBaseUrl, MarketVerificationCodeName, MarketServerResponsesString, PurchaseKey;
    int BundleVersion = 0, MinimumNakamaMatchmakingVersion = 0, MarketServerId = 0;
    foundation::MarketType MarketType = foundation::MarketType::Bazaar;
    FIELDS(kSnakeCase, MarketBaseUrl, (MarketVerificationCodeName, "market_verification_codename"),
           MarketServerResponsesString, PurchaseKey, BundleVersion, MinimumNakamaMatchmakingVersion, MarketServerId)
    void AfterRead(const engine::Json& from);  // "market_type" is a number or a name
};

struct MarketFallbackOverrideConfig {
    bool IsActiveOnError = false, ForceChangeMarket = false;
    FIELDS(kSnakeCase, IsActiveOnError, ForceChangeMarket)
};

/// The flags by market. The document names each market, or gives its number.
struct MarketTypeDictionaryConverter {
    using Markets = std::map<foundation::MarketType, MarketFallbackOverrideConfig>;
    /// Throws JsonError for an unknown market. Null gives no entries.
    static Markets Read(const engine::Json& document);
    static engine::Json Write(const Markets& markets);
};

struct FallbackMarketFlagsDTO {
    bool ForceAllMarkets = false;
    MarketTypeDictionaryConverter::Markets Markets;
    FIELDS(kSnakeCase, ForceAllMarkets)
    void AfterRead(const engine::Json& from);  // an unknown market spoils the whole document
};

/// The server's word on whether real-money purchases move from the build's market to a web page.
class FallbackMarketService final : public engine::Object, public foundation::Service {
public:
    /// The two entries of the server's configuration. Unreadable metadata change nothing; unreadable flags are all off.
    void ReadConfiguration(const engine::Json& metaData, const engine::Json& flags);
    void SetFallbackMarketApplicationMetaDataConfig(FallbackMarketApplicationMetaDataConfigDTO dto);
    void SetFallbackMarketFlagsDto(FallbackMarketFlagsDTO dto) { flags_ = std::move(dto); }
    const FallbackMarketApplicationMetaDataConfigDTO& GetFallbackMarketApplicationMetaDataConfig() const {
        return metaData_;
    }

    /// Purchases must go to the fallback market now.
    bool ShouldApplyOverride() const;
    /// The fallback market is the method to switch to after errors.
    bool IsOverrideActiveOnError() const;
    /// Makes the fallback market the application's current one. The two questions still look at the build's own.
    void OverrideFallbackMarket();

private:
    const MarketFallbackOverrideConfig* FlagsOfThisBuild() const;

    FallbackMarketApplicationMetaDataConfigDTO metaData_;
    FallbackMarketFlagsDTO flags_;
};

}  // namespace shop::payment
