/*
 * Turns a label golden or plain, depending on whether its player has a theme name. Apply adds the
 * view only to a label that must be golden, and switches an existing one off when the label is
 * reused for a plain name. The view saves the label's style on turning golden, moves four corner
 * colours around it in each frame, and puts the saved weight and outline back on turning plain.
 */
#include "ui/util/player_golden_name.h"

#include <cmath>

#include "foundation/services/configuration_manager.h"

using namespace engine;

namespace ui {

const TypeOf<PlayerGoldenNameVornView> PlayerGoldenNameVornView::type{
    "Zolvane.GoldenName.PlayerGoldenNameVornView",
    {Field("overrideMaterial", &PlayerGoldenNameVornView::overrideMaterial)}};

const PlayerGoldenNameConfig& PlayerGoldenNameConfig::OfTheBuild() {
    static const auto config =
        FromJson<PlayerGoldenNameConfig>(foundation::ConfigurationFile("PlayerGoldenNameConfig"));
    return config;
}

// Searches depth first and stops at the first text that isn't empty. In an object the three keys
// are tried in this order, so {"profile_theme": {"name": "gold"}} gives "gold". Other kinds of
// value give an empty name.
std::string PlayerGoldenNameThemeReader::ReadThemeName(const Json& profileTheme) {
    if (profileTheme.IsString()) return profileTheme.String();
    std::string name;
    if (profileTheme.IsMap()) {
        for (auto member : {ProfileThemeKey, "name", "slug"})
            if (name.empty()) name = ReadThemeName(profileTheme[member]);
    } else if (profileTheme.IsList()) {
        for (auto& item : profileTheme.Items())
            if (name.empty()) name = ReadThemeName(item);
    }
    return name;
}

void PlayerGoldenNameTheme::Apply(Label& name, const std::string& profileTheme) {
    if (IsGolden(profileTheme))
        name.GetNode().FindOrAdd<PlayerGoldenNameVornView>().SetGolden(true);
    else if (auto* view = name.GetNode().Find<PlayerGoldenNameVornView>())
        view->SetGolden(false);
}

void PlayerGoldenNameVornView::SetGolden(bool enabled) {
    // A repeated call must end here: ShowGolden would otherwise save the golden style as the plain
    // one.
    if (enabled == std::exchange(isGolden_, enabled)) return;
    if (enabled)
        ShowGolden();
    else
        ShowPlain();
}

void PlayerGoldenNameVornView::ShowGolden() {
    // The colours are parsed once for each change to golden, not in each frame.
    colors_ = {Color::Parse(config.topLeft), Color::Parse(config.topRight), Color::Parse(config.bottomRight),
               Color::Parse(config.bottomLeft)};
    Label& text = Text();
    plainStyle_ = text.style;
    text.style.weight = config.goldenFontStyle;
    if (overrideMaterial) {
        text.style.outline = config.goldenMaterial.outline;
        text.style.outlineColor = Color::Parse(config.goldenMaterial.outlineColor);
    }
    text.gradient = true;
    TurnGradient();
}

void PlayerGoldenNameVornView::ShowPlain() {
    Label& text = Text();
    // Only what ShowGolden may have changed is put back, so other changes to the style in the
    // meantime survive.
    text.style.weight = plainStyle_.weight;
    text.style.outline = plainStyle_.outline;
    text.style.outlineColor = plainStyle_.outlineColor;
    text.gradient = false;
}

/// Each colour goes on by one corner in a quarter of the turn.
void PlayerGoldenNameVornView::TurnGradient() {
    const std::size_t corners = colors_.size();
    // With a duration of 2, at 2.5 seconds `turns` is 1.25 and `progress` 1: the top left corner
    // now has the colour configured for the top right, so the light runs anticlockwise.
    const double turns = config.rotationDuration > 0 ? Loop::Get().game.now / config.rotationDuration : 0;
    const double progress = double(corners) * (turns - std::floor(turns));
    auto colorAt = [&](std::size_t corner) {
        const std::size_t from = std::size_t(progress) + corner;
        return Color::Mix(colors_[from % corners], colors_[(from + 1) % corners], progress - std::floor(progress));
    };
    Text().corners = {colorAt(3), colorAt(0), colorAt(1), colorAt(2)};  // a label's begin at the bottom left
}

}  // namespace ui
