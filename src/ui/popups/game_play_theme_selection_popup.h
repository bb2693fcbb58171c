#pragma once
#include "engine/motion/tween.h"
#include "engine/view/scroll_view.h"
#include "engine/view/toggle.h"
#include "ui/popups/base_popup.h"
#include "ui/popups/game_play_theme_selection_service.h"

namespace ui {

/// Lets the player choose the matches' look on a strip with a page for each.
class GamePlayThemeSelection_Popup final : public BasePopup {
public:
    static const engine::TypeOf<GamePlayThemeSelection_Popup> type;
    /// `onClose` is called once a choice was made and stored.
    void Setup(engine::Callback<void()> onClose, GameplayThemeSelectorSection selectorSection);

    void OnCreate() override;
    void OnOldThemeButtonClicked() { SetThemeAndScroll(GamePlayTheme::Old); }
    void OnNewThemeButtonClicked() { SetThemeAndScroll(GamePlayTheme::New); }
    void ChooseTheme();

private:
    engine::Task<> Preselect();
    void ApplyTheme(GamePlayTheme theme);
    void SetThemeAndScroll(GamePlayTheme theme);
    void OnScrollValueChanged(engine::Vec2 position);
    void OnScrollEndDrag() { SetThemeAndScroll(ThemeAt(scrollRect->Normalized().x)); }
    static GamePlayTheme ThemeAt(double place) { return place > 0.5 ? GamePlayTheme::New : GamePlayTheme::Old; }

    engine::Ref<engine::Node> checkmarkOld, checkmarkNew, checkmarkOldDot, checkmarkNewDot;
    engine::Ref<engine::ScrollView> scrollRect;  // its left end is the old look
    engine::Ref<engine::Toggle> oldThemeToggle, newThemeToggle;
    GameplayThemeSelectorSection gameplayThemeSelectorSection = GameplayThemeSelectorSection::StartGame;
    GamePlayTheme selectedTheme = GamePlayTheme::Old;
    engine::Callback<void()> onClose;
    engine::Tween scrollTween;
};

}  // namespace ui
