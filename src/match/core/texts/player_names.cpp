#include "match/core/texts/player_names.h"

#include "engine/device/texts.h"
#include "foundation/settings/player_name_localization.h"
#include "match/core/texts/seat_number.h"
#include "ui/util/player_golden_name.h"

namespace match {

std::string ShownName(const GameModel& model, int player) {
    const auto seated = model.Players.find(player);
    return seated == model.Players.end() ? "" : foundation::DisplayName(seated->second.Name);
}

std::string NumberAndName(const GameModel& model, int player) {
    const bool own = model.IsMe(player);
    const std::string name = own ? engine::Texts::Get("match_night.you") : ShownName(model, player);
    return name.empty() ? SeatNumber(player) : SeatNumber(player) + " (" + name + ")";
}

void ShowName(engine::Label& label, const PlayerVisualAttributes& player) {
    label.SetText(foundation::DisplayName(player.Name));
    ui::PlayerGoldenNameTheme::Apply(label, player.ProfileTheme);
}

}  // namespace match
