#pragma once
#include "net/cache/feature_version_container_service.h"

namespace shop {

/// The cached copy of a document, if the server has announced no newer version.
template <class Dto> std::optional<Dto> CurrentCopyOf(net::FeatureConfigType type) {
    auto& cache = foundation::ServiceLocator::Find<net::FeatureVersionContainerService>();
    if (cache.IsCachedFeatureConfigDeprecated(type)) return std::nullopt;
    return cache.GetLastCachedFeatureConfigData<Dto>(type);
}

template <class Dto> void CacheForVersion(net::FeatureConfigType type, const Dto& dto) {
    foundation::ServiceLocator::Find<net::FeatureVersionContainerService>().CacheFeatureConfig(type, dto);
}

}  // namespace shop
