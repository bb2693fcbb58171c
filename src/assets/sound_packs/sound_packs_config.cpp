/*
 * Turns the server's JSON into a list of pack entries. Parse walks the list under "packs" and
 * hands each item to ReadPack, which cleans the fields and gives nothing for an item that can't be
 * used. Such an item is left out without affecting the others.
 */
#include "assets/sound_packs/sound_packs_config.h"

#include "assets/sound_packs/sound_pack_store.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

std::optional<SoundPackRemoteEntry> ReadPack(const engine::Json& item) {
    const SoundPackRemoteEntry pack{.Id = CosmeticCatalogJson::Clean(item["id"]),
                                    .Version = CosmeticCatalogJson::ReadVersion(item["version"]),
                                    .Name = CosmeticCatalogJson::Clean(item["name"]),
                                    .PreviewUrl = CosmeticCatalogJson::Clean(item["preview"]),
                                    .Url = CosmeticCatalogJson::Clean(item["content"]["url"])};
    const auto warn = [&](const std::string& what) {
        foundation::LogWarning("[SoundPacksConfig] {}: {}", pack.Id, what);
    };
    if (pack.Id.empty()) return std::nullopt;
    if (!SoundPackStore::IsUsableId(pack.Id)) {
        warn("this can't be a pack id; skipped");
        return std::nullopt;
    }
    // One link is enough: a pack may have only a preview, and then its Url stays empty.
    if (pack.Url.empty() && pack.PreviewUrl.empty()) {
        warn("no content url and no preview; skipped");
        return std::nullopt;
    }
    const std::string type = CosmeticCatalogJson::Clean(item["content"]["type"]);
    if (!type.empty() && !engine::EqualsIgnoringCase(type, "zip"))
        warn("content type \"" + type + "\" is not \"zip\"; the link is still read as a zip");
    if (!item["name"].IsNull() && !item["name"].IsString()) warn("\"name\" is not text; ignored");
    return pack;
}

}  // namespace

// An empty id, as when nothing has been chosen, counts as the default too.
bool SoundPackIds::IsDefault(const std::string& packId) {
    return packId.empty() || engine::EqualsIgnoringCase(packId, Default);
}

std::vector<SoundPackRemoteEntry> SoundPacksConfig::Parse(const engine::Json& config) {
    std::vector<SoundPackRemoteEntry> packs;
    if (!config["packs"].IsList()) return packs;
    for (auto& item : config["packs"].Items()) {
        const auto pack = ReadPack(item);
        if (!pack) continue;
        // The later entry also takes the later place: the ids "A", "B", "a" give "B", "a".
        std::erase_if(packs, [&](auto& earlier) { return engine::EqualsIgnoringCase(earlier.Id, pack->Id); });
        packs.push_back(*pack);
    }
    return packs;
}

}  // namespace assets
