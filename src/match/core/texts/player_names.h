#pragma once
#include "engine/view/graphics.h"
#include "match/core/model/game_model.h"

namespace match {

/// A player's name as this client shows it; empty for who has no seat.
std::string ShownName(const GameModel& model, int player);
/// For reports: "5 (Sara)", and on Sara's own client "5 (you)".
std::string NumberAndName(const GameModel& model, int player);
/// With the golden look, if the player has it.
void ShowName(engine::Label& label, const PlayerVisualAttributes& player);

}  // namespace match
