#include "matchside/tv/reduv_od_vip_remote_config_cache.h"

#include "foundation/util/log.h"

namespace matchside {

void ReduvOdVipRemoteConfigCache::SetRawJson(const std::string& json) {
    Get().config_ = {};
    if (json.empty()) return;
    try {
        Get().config_ = engine::FromJson<Dto>(engine::Json::Parse(json));
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[ReduvOdVipRemoteConfigCache] Failed to parse remote JSON; using defaults. ({})",
                               error.what());
    }
}

std::optional<std::string> ReduvOdVipRemoteConfigCache::GetText(const std::string& key) {
    const auto found = Config().Texts.find(key);
    if (found == Config().Texts.end() || found->second.empty()) return std::nullopt;
    return found->second;
}

int ReduvOdVipRemoteConfigCache::GetListPageSize(int fallback) {
    constexpr int kMaxPageSize = 100;
    return PositiveOr(std::min(Config().ListPageSize, kMaxPageSize), fallback);
}

}  // namespace matchside
