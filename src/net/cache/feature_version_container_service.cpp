/*
 * Keeps one copy of each large document in the preferences, keyed by type and version, plus a JSON
 * map that names the stored version of each. RequestToGetFeatureVersions asks the server for the
 * current versions, and Initialize must receive them before the cache is of use. From then on the
 * deprecation check compares the map with versions_, while Write and Read build their key from
 * versions_. Nothing here loads a document; that is left to the caller.
 */
#include "net/cache/feature_version_container_service.h"

#include "engine/device/store.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/readable_items.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "net/http/request_log.h"

namespace net {
namespace {

const char* const kVersionsKey = "CachedFeatureConfigVersions";

// Version 4 of ShopSections is stored under "ShopSections/versionId=4". Renaming an enumerator
// therefore orphans its stored copy.
std::string CopyKey(FeatureConfigType type, std::int64_t version) {
    return fmt::format("{}/versionId={}", engine::EnumName(type), version);
}

/// The versions of the stored copies, by the document's name.
engine::Json StoredVersions() {
    auto versions = engine::Json::TryParse(engine::Preferences::Text(kVersionsKey));
    return versions && versions->IsMap() ? *versions : engine::Json::Object();
}

// The server's slug needs the enumerator's spelling but not its case; a slug of no known type is
// skipped by ReadVersions.
std::optional<FeatureConfigType> TypeOfSlug(const std::string& slug) {
    for (auto type : engine::EnumAll<FeatureConfigType>())
        if (engine::EqualsIgnoringCase(engine::EnumName(type), slug)) return type;
    return std::nullopt;
}

struct FeatureVersionDto {
    std::string FeatureName, FeatureSlug;
    int Version = 0;
    FIELDS(kSnakeCase, kRequired, FeatureName, FeatureSlug, Version)
};

/// A version that can't be read is left out, so that its feature is loaded anew.
FeatureVersions ReadVersions(const engine::Json& response) {
    FeatureVersions versions;
    // A response of another shape ends up as an empty map, not as a failed request: every document
    // then counts as deprecated.
    try {
        for (auto& entry : engine::FromJson<engine::ReadableItems<FeatureVersionDto>>(response))
            if (auto type = TypeOfSlug(entry.FeatureSlug)) versions[*type] = entry.Version;
    } catch (const engine::JsonError&) {}
    return versions;
}

struct FeatureVersionsGetterRequest : Request<engine::Json> {
    FeatureVersionsGetterRequest() : Request(GET, "/api/common/feature-version/") { WithoutToken(); }
};

}  // namespace

engine::Task<std::optional<FeatureVersions>> RequestToGetFeatureVersions() {
    double start = engine::Loop::Get().real.now;
    auto reply = co_await FeatureVersionsGetterRequest().Send();
    std::string elapsed = Elapsed(engine::Loop::Get().real.now - start);
    if (reply)
        foundation::LogInfo("[FeatureVersionsDataGetterRequester] feature-version succeeded in {}", elapsed);
    else
        foundation::LogWarning("[FeatureVersionsDataGetterRequester] feature-version failed after {} -> {}", elapsed,
                               reply.text);
    if (!reply) co_return std::nullopt;
    co_return ReadVersions(*reply);
}

bool FeatureVersionContainerService::IsCachedFeatureConfigDeprecated(FeatureConfigType type) const {
    auto current = versions_.find(type);
    // Any difference counts, so a version that the server has set back also causes a reload.
    return current == versions_.end() || StoredVersions()[engine::EnumName(type)] != engine::Json(current->second);
}

void FeatureVersionContainerService::Write(FeatureConfigType type, const engine::Json& copy) {
    std::string name = engine::EnumName(type);
    auto current = versions_.find(type);
    if (current == versions_.end())
        return foundation::LogWarning("[CacheHandler] Missing version for {}. Skipping cache write.", name);
    auto stored = StoredVersions();
    // Without a stored version, Or yields the current one and nothing is removed. With 3 stored
    // and 4 current, the copy under versionId=3 goes, so that old copies don't pile up.
    if (auto old = stored[name].Or(current->second); old != current->second)
        engine::Preferences::Remove(CopyKey(type, old));
    // The copy comes before the map: if the run ends between the two, the map still names the old
    // version and the document is loaded again.
    engine::Preferences::Set(CopyKey(type, current->second), copy.Text());
    stored.Set(name, current->second);
    engine::Preferences::Set(kVersionsKey, stored.Text());
}

void FeatureVersionContainerService::Read(FeatureConfigType type,
                                          const std::function<void(const engine::Json&)>& read) const {
    auto current = versions_.find(type);
    if (current == versions_.end())
        return foundation::LogWarning("[CacheHandler] Missing version for {}. Returning null cached data.",
                                      engine::EnumName(type));
    std::string text = engine::Preferences::Text(CopyKey(type, current->second));
    if (text.empty()) return;
    try {
        // The callback also converts the JSON to the caller's type, so a copy that parses but
        // doesn't fit is caught here as well, and the caller gets no data.
        read(engine::Json::Parse(text));
    } catch (const std::exception& e) {
        foundation::LogWarning("[CacheHandler] The copy of {} can't be read: {}", engine::EnumName(type), e.what());
    }
}

// Only the map goes. Read doesn't consult it and can still return a copy of the current version,
// so callers have to ask IsCachedFeatureConfigDeprecated first.
void FeatureVersionContainerService::ResetCachedVersions() { engine::Preferences::Remove(kVersionsKey); }

}  // namespace net
