#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/record.h"

namespace rewards {

/// Finds the template that draws a kind of reward.
struct PrefabRepository {
    struct Entry {
        std::string name;  // in lower case
        std::string prefab;
        FIELDS(name, (prefab, "template"))
    };
    std::vector<Entry> prefabs;
    FIELDS(prefabs)

    /// The one of configuration/reward_views.json.
    static const PrefabRepository& Get();
    /// The template of the first entry whose name is a part of `name`, so the order of the list counts.
    std::optional<std::string> GetPrefab(const std::string& name) const;
};

/// Finds the picture of a currency, a coupon or a chest. What it lacks is shown as the default coupon.
struct SpriteRepository {
    struct SpriteEntry {
        std::string key;
        int uniqueIdentifier = -1;
        std::string sprite;
        FIELDS(key, (uniqueIdentifier, "id"), sprite)
    };
    std::string defaultCouponSprite;
    std::vector<SpriteEntry> spriteList;
    FIELDS(defaultCouponSprite, spriteList)

    /// The one of configuration/reward_views.json.
    static const SpriteRepository& Get();
    engine::Sprite GetSprite(const std::string& key) const;
    engine::Sprite GetSpriteById(int id) const;
    /// Empty when no entry has that id.
    std::string KeyOfId(int id) const;
};

}  // namespace rewards
