#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "ui/art/night_sky.h"
#include "ui/home/home_board.h"
#include "ui/navigation/single_page_controller.h"

namespace lobby {

/// The home page: the village, the large start button, and at the sides what features hang on the HomeBoard.
/// A side shows its first four icons; the last place on the right leads to the rest.
class State_Main final : public ui::SinglePageController {
public:
    static const engine::TypeOf<State_Main> type;

    // For features that bring more than an icon.
    engine::Ref<engine::Node> rightSideIconsParent, leftSideIconsParent;
    engine::Ref<engine::Node> bannersParent;  // below the HUD; the village makes room for what is in it

    void OnStartPressed() { board->Press(ui::HomeButton::Start); }
    void OnGameModePressed();
    void OnBackButtonPressed() override;

    void OnCreate() override;
    void OnStart() override;
    void OnResize() override { Arrange(); }

private:
    engine::Task<> Begin();
    engine::Task<> UnlockStart();
    engine::Task<> ReportLateFeatures();
    void Arrange();
    void ShowBoard();
    void ShowIcons(engine::Node& parent, const std::vector<ui::HomeIcon>& icons);

    engine::Ref<ui::NightSky> sky;
    engine::Ref<engine::Node> figures, hill, controls;
    engine::Ref<engine::Label> changeMode;
    engine::Ref<engine::Button> start;
    engine::Ref<ui::HomeBoard> board;
    std::vector<engine::Ref<engine::Node>> icons_;
};

}  // namespace lobby
