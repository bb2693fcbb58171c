#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// The look of a name whose player has a theme: bold, with golden light that runs around it.
class PlayerGoldenNameView final : public engine::Component {
public:
    static const engine::TypeOf<PlayerGoldenNameView> type;
    float rotationDuration = 2;  // seconds for a turn; 0 stands still
    void SetGolden(bool enabled);
    void OnFrame(double) override {
        if (isGolden_) Shine();
    }

private:
    void Shine();
    bool isGolden_ = false;
    int plainWeight_ = 0;
};

/// For every label that shows a player's name.
struct PlayerGoldenNameTheme {
    static bool IsGolden(const std::string& profileTheme) { return !profileTheme.empty(); }
    static void Apply(engine::Label& name, const std::string& profileTheme);
};

}  // namespace ui
