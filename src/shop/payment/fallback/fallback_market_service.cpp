#include "shop/payment/fallback/fallback_market_service.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/application/feature_setup.h"
#include "foundation/util/log.h"
#include "shop/payment/billing/payment_configs.h"

namespace shop::payment {

using namespace foundation;

namespace {

MarketType MarketNamed(const std::string& nameOrNumber) {
    if (engine::IsDigits(nameOrNumber)) return MarketType(engine::record::Key<int>(nameOrNumber));
    if (const auto market = engine::EnumValue<MarketType>(nameOrNumber)) return *market;
    throw engine::JsonError("Unknown market type: " + nameOrNumber);
}

template <class T> std::optional<T> ReadMarketDocument(const engine::Json& document) {
    try {
        if (!document.IsNull()) return engine::FromJson<T>(document);
    } catch (const engine::JsonError& error) {
        LogWarning("[FallbackMarketService] {}", error.what());
    }
    return std::nullopt;
}

}  // namespace

void FallbackMarketApplicationMetaDataConfigDTO::AfterRead(const engine::Json& from) {
    if (!from["market_type"].IsNull()) MarketType = MarketNamed(engine::record::AsString(from["market_type"]));
}

void FallbackMarketFlagsDTO::AfterRead(const engine::Json& from) {
    Markets = MarketTypeDictionaryConverter::Read(from["markets"]);
}

MarketTypeDictionaryConverter::Markets MarketTypeDictionaryConverter::Read(const engine::Json& document) {
    Markets markets;
    if (!document.IsMap()) return markets;
    for (const auto& [name, flags] : document.Members())
        markets[MarketNamed(name)] = engine::FromJson<MarketFallbackOverrideConfig>(flags);
    return markets;
}

engine::Json MarketTypeDictionaryConverter::Write(const Markets& markets) {
    engine::Json document = engine::Json::Object();
    for (const auto& [market, flags] : markets)
        document.Set(engine::EnumName(market), engine::ToJson(flags));
    return document;
}

void FallbackMarketService::ReadConfiguration(const engine::Json& metaData, const engine::Json& flags) {
    if (auto dto = ReadMarketDocument<FallbackMarketApplicationMetaDataConfigDTO>(metaData))
        SetFallbackMarketApplicationMetaDataConfig(std::move(*dto));
    SetFallbackMarketFlagsDto(ReadMarketDocument<FallbackMarketFlagsDTO>(flags).value_or(FallbackMarketFlagsDTO()));
}

void FallbackMarketService::SetFallbackMarketApplicationMetaDataConfig(FallbackMarketApplicationMetaDataConfigDTO dto) {
    metaData_ = std::move(dto);
    auto& gateway = billing::PaymentConfigs::Get().ZarinPal;
    gateway.baseUrl = metaData_.MarketBaseUrl;
    gateway.market = metaData_.MarketVerificationCodeName;
}

const MarketFallbackOverrideConfig* FallbackMarketService::FlagsOfThisBuild() const {
    const MarketType own = ServiceLocator::Find<ApplicationMetaDataContainer>().GetOriginalMetaDataConfig().marketType;
    if (const auto found = flags_.Markets.find(own); found != flags_.Markets.end()) return &found->second;
    LogInfo("[FallbackMarketService] There are no flags for the market {}", engine::EnumName(own));
    return nullptr;
}

bool FallbackMarketService::ShouldApplyOverride() const {
    const auto* own = FlagsOfThisBuild();
    return own && (flags_.ForceAllMarkets || own->ForceChangeMarket);
}

bool FallbackMarketService::IsOverrideActiveOnError() const {
    const auto* own = FlagsOfThisBuild();
    return own && own->IsActiveOnError;
}

void FallbackMarketService::OverrideFallbackMarket() {
    constexpr const char* kFile = "FallbackMarket_ApplicationMetaDataConfig";
    auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>();
    ApplicationMetaDataConfig config = application.GetOriginalMetaDataConfig();
    FileConfigurer<ApplicationMetaDataConfig>(kFile).Configure(config);
    application.SaveConfig(config, false);
    AddBuildSettings<ApplicationMetaDataConfig>(kFile);
}

}  // namespace shop::payment
