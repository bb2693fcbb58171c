#include "ui/util/player_golden_name.h"

#include <cmath>

using namespace engine;

namespace ui {

const TypeOf<PlayerGoldenNameView> PlayerGoldenNameView::type{
    "Zolvane.GoldenName.PlayerGoldenNameView", {Field("rotationDuration", &PlayerGoldenNameView::rotationDuration)}};

void PlayerGoldenNameTheme::Apply(Label& name, const std::string& profileTheme) {
    auto* view = name.GetNode().Find<PlayerGoldenNameView>();
    if (IsGolden(profileTheme))
        (view ? *view : name.GetNode().Add<PlayerGoldenNameView>()).SetGolden(true);
    else if (view)
        view->SetGolden(false);
}

void PlayerGoldenNameView::SetGolden(bool enabled) {
    if (enabled == std::exchange(isGolden_, enabled)) return;
    Label& text = *GetNode().Find<Label>();
    if (enabled)
        plainWeight_ = std::exchange(text.style.weight, 900);
    else
        text.style.weight = plainWeight_;
    text.gradient = enabled;
    if (enabled) Shine();
}

/// Each colour goes on by one corner in a quarter of the turn.
void PlayerGoldenNameView::Shine() {
    static const std::array<Color, 4> kLight{Color::Hex(0xFFF3B0), Color::Hex(0xFFC53D), Color::Hex(0xFF9A1F),
                                             Color::Hex(0xFFE27A)};  // round the text
    const double turns = rotationDuration > 0 ? Loop::Get().game.now / rotationDuration : 0;
    const double place = 4 * (turns - std::floor(turns));
    auto light = [&](int corner) {
        const auto first = std::size_t(place) + std::size_t(corner);
        return Color::Mix(kLight[first % 4], kLight[(first + 1) % 4], place - std::floor(place));
    };
    GetNode().Find<Label>()->corners = {light(3), light(0), light(1), light(2)};
}

}  // namespace ui
