#include "ui/popups/game_play_theme_selection_popup.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kScrollSeconds = 0.35;

}  // namespace

const TypeOf<GamePlayThemeSelection_Popup> GamePlayThemeSelection_Popup::type{
    "Features.LayerThree.MessagePopUp.GamePlayThemeSelection_Popup",
    {Base<BasePopup>(), Field("checkmarkOld", &GamePlayThemeSelection_Popup::checkmarkOld),
     Field("checkmarkNew", &GamePlayThemeSelection_Popup::checkmarkNew),
     Field("checkmarkOldDot", &GamePlayThemeSelection_Popup::checkmarkOldDot),
     Field("checkmarkNewDot", &GamePlayThemeSelection_Popup::checkmarkNewDot),
     Field("scrollRect", &GamePlayThemeSelection_Popup::scrollRect),
     Field("oldThemeToggle", &GamePlayThemeSelection_Popup::oldThemeToggle),
     Field("newThemeToggle", &GamePlayThemeSelection_Popup::newThemeToggle),
     Operation("ChooseTheme", &GamePlayThemeSelection_Popup::ChooseTheme),
     Operation("OnOldThemeButtonClicked", &GamePlayThemeSelection_Popup::OnOldThemeButtonClicked),
     Operation("OnNewThemeButtonClicked", &GamePlayThemeSelection_Popup::OnNewThemeButtonClicked)}};

void GamePlayThemeSelection_Popup::OnCreate() {
    isBackgroundClickable = false;
    BasePopup::OnCreate();
    auto& service = foundation::ServiceLocator::Find<GamePlayThemeSelectionService>();
    selectedTheme = service.ShouldAskToSelectTheme() || service.ShouldShowNewArtThemeForGamePlay() ? GamePlayTheme::New
                                                                                                   : GamePlayTheme::Old;
    oldThemeToggle->changed.Add(this, [this](bool on) {
        if (on) SetThemeAndScroll(GamePlayTheme::Old);
    });
    newThemeToggle->changed.Add(this, [this](bool on) {
        if (on) SetThemeAndScroll(GamePlayTheme::New);
    });
    scrollRect->changed.Add(this, &GamePlayThemeSelection_Popup::OnScrollValueChanged);
    scrollRect->dragEnded.Add(this, &GamePlayThemeSelection_Popup::OnScrollEndDrag);
    Preselect().Forget();
}

void GamePlayThemeSelection_Popup::Setup(Callback<void()> onChosen, GameplayThemeSelectorSection selectorSection) {
    onClose = std::move(onChosen);
    gameplayThemeSelectorSection = selectorSection;
}

// Waits until the strip has its size.
Task<> GamePlayThemeSelection_Popup::Preselect() {
    const GamePlayTheme theme = selectedTheme;
    co_await NextFrame();
    co_await NextFrame();
    ApplyTheme(theme);
    scrollRect->SetHorizontal(theme == GamePlayTheme::New ? 1 : 0);
}

void GamePlayThemeSelection_Popup::ApplyTheme(GamePlayTheme theme) {
    selectedTheme = theme;
    const bool isNew = theme == GamePlayTheme::New;
    for (auto& mark : {checkmarkNew, checkmarkNewDot})
        mark->SetActive(isNew);
    for (auto& mark : {checkmarkOld, checkmarkOldDot})
        mark->SetActive(!isNew);
    newThemeToggle->SetSilently(isNew);
    oldThemeToggle->SetSilently(!isNew);
}

void GamePlayThemeSelection_Popup::SetThemeAndScroll(GamePlayTheme theme) {
    if (theme == selectedTheme && scrollTween.Running()) return;
    ApplyTheme(theme);
    scrollTween.Kill();
    scrollRect->Stop();
    scrollTween =
        Tween::Scroll(*scrollRect, {theme == GamePlayTheme::New ? 1.0 : 0.0, 0}, kScrollSeconds).SetEase(Ease::OutQuad);
}

void GamePlayThemeSelection_Popup::OnScrollValueChanged(Vec2 position) {
    if (!scrollTween.Running()) ApplyTheme(ThemeAt(position.x));
}

void GamePlayThemeSelection_Popup::ChooseTheme() {
    foundation::ServiceLocator::Find<GamePlayThemeSelectionService>().SelectArtTheme(selectedTheme,
                                                                                     gameplayThemeSelectorSection);
    onClose();
    Close({}, kCloseDelay);
}

}  // namespace ui
