#pragma once
#include "engine/kernel/json.h"
#include "engine/kernel/record.h"
#include "engine/view/graphics.h"

namespace ui {

/// configuration/PlayerGoldenNameConfig.json. A plain name keeps the colour, weight and outline of its own label.
struct PlayerGoldenNameConfig {
    struct Material {
        double outline = 0;
        std::string outlineColor;
        FIELDS(outline, outlineColor)
    };

    double rotationDuration = 2;  // seconds for a turn; 0 stands still
    std::string topLeft, topRight, bottomRight, bottomLeft;
    Material goldenMaterial;
    int goldenFontStyle = 900;  // the weight
    FIELDS(rotationDuration, topLeft, topRight, bottomRight, bottomLeft, goldenMaterial, goldenFontStyle)

    /// Reads the file at the first call.
    static const PlayerGoldenNameConfig& OfTheBuild();
};

/// The look of a name whose player has a theme: bold, with golden light that runs around it.
class PlayerGoldenNameVornView final : public engine::Component {
public:
    static const engine::TypeOf<PlayerGoldenNameVornView> type;

    // These two count from the next time that the name turns golden.
    PlayerGoldenNameConfig config = PlayerGoldenNameConfig::OfTheBuild();
    bool overrideMaterial = true;  // false keeps the label's own outline

    void SetGolden(bool enabled);
    void OnFrame(double) override {
        if (isGolden_) TurnGradient();
    }

private:
    engine::Label& Text() const { return *GetNode().Find<engine::Label>(); }
    void ShowGolden();
    void ShowPlain();
    void TurnGradient();

    bool isGolden_ = false;
    std::array<engine::Color, 4> colors_{};  // clockwise from the top left
    engine::TextStyle plainStyle_;
};

/// Finds a theme's name in the forms in which the server writes it: a text, or objects and lists around one.
struct PlayerGoldenNameThemeReader {
    static constexpr auto ProfileThemeKey = "profile_theme";
    /// Empty when there is none.
    static std::string ReadThemeName(const engine::Json& profileTheme);
};

/// For every label that shows a player's name.
struct PlayerGoldenNameTheme {
    static bool IsGolden(const std::string& profileTheme) { return !profileTheme.empty(); }
    static void Apply(engine::Label& name, const std::string& profileTheme);
};

}  // namespace ui
