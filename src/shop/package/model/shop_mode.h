#pragma once

namespace shop {

/// For whom the player buys. A mode is named by its class.
struct ShopMode {};
struct NormalShopMode : ShopMode {};
struct GiftingShopMode : ShopMode {};

}  // namespace shop
