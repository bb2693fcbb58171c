// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/record.h"

namespace matchside {

/// How an item of a match's shop looks and sounds.
struct ShopItemPresentationConfig {
    std::string shopItemName, shopItemIcon, hitSfx;  // the icon is a sprite's name
    FIELDS(shopItemName, shopItemIcon, hitSfx)
    engine::Sprite ShopItemIcon() const { return engine::Sprite::Named(shopItemIcon); }
};

/// The same for an item with a skeleton.
struct SpineShopItemPresentationConfig final : ShopItemPresentationConfig {};

}  // namespace matchside
