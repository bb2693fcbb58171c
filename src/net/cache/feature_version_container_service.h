#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace net {

/// The large, seldom changed documents of the main server that are cached on the device. Their names are part of stored
/// keys.
enum class FeatureConfigType {
    TagTypeData,
    ClanConfigurationData,
    TwoLetterTagTypeExtensionData,
    ThreeLetterTagTypeExtensionData,
    ClanTypeData,
    CommonConfig,
    SeasonPassBaseData,
    SeasonPassDetailData,
    MatchItemsData,
    ReportReasons,
    ShopConfiguration,
    ShopCurrencyPackages,
    ShopSections,
    InGameShop
};
using FeatureVersions = std::map<FeatureConfigType, int>;

/// The server's current versions of those documents; nothing when the request fails.
engine::Task<std::optional<FeatureVersions>> RequestToGetFeatureVersions();

/// Caches the documents, each for the version that it was loaded in:
///
///     if (!cache.IsCachedFeatureConfigDeprecated(type))
///         if (auto copy = cache.GetLastCachedFeatureConfigData<Sections>(type)) return *copy;
///     ... load the sections, then cache.CacheFeatureConfig(type, sections);
///
/// Without the server's versions everything counts as deprecated and nothing is stored.
class FeatureVersionContainerService final : public engine::Object, public foundation::Service {
public:
    void Initialize(FeatureVersions versions) { versions_ = std::move(versions); }
    bool IsCachedFeatureConfigDeprecated(FeatureConfigType type) const;
    template <class T> void CacheFeatureConfig(FeatureConfigType type, const T& data) {
        Write(type, engine::ToJson(data));
    }
    /// Nothing when there is no copy of the current version, or none that can be read.
    template <class T> std::optional<T> GetLastCachedFeatureConfigData(FeatureConfigType type) const {
        std::optional<T> data;
        Read(type, [&](const engine::Json& copy) { data = engine::FromJson<T>(copy); });
        return data;
    }
    /// Forgets which versions are stored, so that all documents are loaded anew.
    void ResetCachedVersions();

private:
    void Write(FeatureConfigType type, const engine::Json& copy);
    void Read(FeatureConfigType type, const std::function<void(const engine::Json&)>& read) const;
    FeatureVersions versions_;
};

}  // namespace net
