#pragma once
#include "match/core/model/game_model.h"
#include "match/transport/contract/flow.h"

namespace match {

/// What a player brought along, sorted by its kind. An item of an unknown kind, or one that lacks a picture, is left
/// out.
decltype(PlayerVisualAttributes::DecorativeItems) ConvertInventoryToCosmetics(const std::vector<InventoryItem>& items);

}  // namespace match
