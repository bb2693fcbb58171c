/*
 * Looks up, by name or id, the templates and pictures that rewards are drawn with. Both
 * repositories read the same configuration file, each taking its own fields, and are then shared
 * unchanged.
 */
#include "rewards/items/repositories.h"

#include "engine/kernel/strings.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/log.h"

using namespace engine;

namespace rewards {

const PrefabRepository& PrefabRepository::Get() {
    // Parsed on the first call and kept until the program ends, so a later change of the file has
    // no effect.
    static const auto repository = FromJson<PrefabRepository>(foundation::ConfigurationFile("reward_views"));
    return repository;
}

std::optional<std::string> PrefabRepository::GetPrefab(const std::string& name) const {
    // Only the searched name is lowered, so an entry with a capital letter can never match. With
    // "coin" listed before "coin_pack", the name "Coin_Pack" gets the template of "coin"; put
    // longer names first.
    const std::string key = Lower(name);
    for (const Entry& entry : prefabs)
        if (key.find(entry.name) != key.npos) return entry.prefab;
    foundation::LogWarning("Prefab with name '{}' not found!", name);
    return std::nullopt;
}

const SpriteRepository& SpriteRepository::Get() {
    static const auto repository = FromJson<SpriteRepository>(foundation::ConfigurationFile("reward_views"));
    return repository;
}

Sprite SpriteRepository::GetSprite(const std::string& key) const {
    // Compares the whole key and minds the case, unlike GetPrefab.
    const auto found = std::ranges::find(spriteList, key, &SpriteEntry::key);
    if (found != spriteList.end()) return Sprite::Named(found->sprite);
    foundation::LogWarning("Sprite with key '{}' not found!", key);
    return Sprite::Named(defaultCouponSprite);
}

Sprite SpriteRepository::GetSpriteById(int id) const {
    const auto found = std::ranges::find(spriteList, id, &SpriteEntry::uniqueIdentifier);
    // An entry that has the id but no sprite name also falls back to the default.
    if (found != spriteList.end() && !found->sprite.empty()) return Sprite::Named(found->sprite);
    errorLog(fmt::format("Sprite with Image Id : '{}' not found!", id));
    return Sprite::Named(defaultCouponSprite);
}

std::string SpriteRepository::KeyOfId(int id) const {
    const auto found = std::ranges::find(spriteList, id, &SpriteEntry::uniqueIdentifier);
    return found == spriteList.end() ? "" : found->key;
}

}  // namespace rewards
