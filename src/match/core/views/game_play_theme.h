#pragma once
#include "engine/kernel/type.h"
#include "engine/view/canvas.h"
#include "foundation/analytics/micro_events.h"
#include "ui/popups/game_play_theme_selection_service.h"

// The two looks of a match's table.
namespace match {

struct GameplayThemeSelectionEvent : analytics::DesignEvent {
    GameplayThemeSelectionEvent(ui::GameplayThemeSelectorSection section, ui::GamePlayTheme theme);
};

/// The server may force a look. Otherwise it is the player's choice, or until then the server's default.
class GamePlayThemeSelectionServiceImplementation final : public engine::Object,
                                                          public ui::GamePlayThemeSelectionService {
public:
    bool ShouldAskToSelectTheme() override;
    bool ShouldShowNewArtThemeForGamePlay() override;
    bool CanUserChangeGameplayTheme() override;
    void SelectArtTheme(ui::GamePlayTheme theme, ui::GameplayThemeSelectorSection section) override;
};

/// Switches its node off, unless the match has this look.
class GamePlayThemeActivator final : public engine::Component {
public:
    static const engine::TypeOf<GamePlayThemeActivator> type;
    void OnCreate() override;

private:
    ui::GamePlayTheme shouldBeActiveAtTheme{};
};

/// Gives a RoundTable, which the template has in the new look, the old one's colours if that is chosen.
class GamePlayThemeConfigChanger final : public engine::Component {
public:
    static const engine::TypeOf<GamePlayThemeConfigChanger> type;
    void OnCreate() override;

private:
    engine::Ref<engine::Node> table;
};
using SelectTableTheme = GamePlayThemeConfigChanger;

}  // namespace match
