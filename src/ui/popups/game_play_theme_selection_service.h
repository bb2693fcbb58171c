#pragma once
#include "foundation/services/service_locator.h"

namespace ui {

enum class GamePlayTheme { Old, New };
enum class GameplayThemeSelectorSection { StartGame, HamburgerMenu };  // where the player chose

/// Stores which of the two looks of a match the player has chosen.
struct GamePlayThemeSelectionService : foundation::Service {
    virtual bool ShouldAskToSelectTheme() = 0;
    virtual bool ShouldShowNewArtThemeForGamePlay() = 0;
    virtual bool CanUserChangeGameplayTheme() = 0;  // false when the server forces one look
    virtual void SelectArtTheme(GamePlayTheme theme, GameplayThemeSelectorSection section) = 0;
};

}  // namespace ui
