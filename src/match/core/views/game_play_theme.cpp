#include "match/core/views/game_play_theme.h"

#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "match/core/texts/locale_provider.h"
#include "ui/art/round_table.h"

namespace match {

using namespace foundation;
using ui::GamePlayTheme;

namespace {

constexpr auto kForceOld = "old";
constexpr auto kForceNew = "new";
constexpr auto kAskUser = "ask";
constexpr int kDefaultAskBeforeVersion = 142;

bool IsForcedTo(const char* forceType) { return Data<GamePlayThemeOverrideForceType>() == forceType; }

/// The new one where nobody decides, as in the sandbox.
GamePlayTheme CurrentTheme() {
    auto* themes = ServiceLocator::IsInited() ? ServiceLocator::TryFind<ui::GamePlayThemeSelectionService>() : nullptr;
    try {
        return !themes || themes->ShouldShowNewArtThemeForGamePlay() ? GamePlayTheme::New : GamePlayTheme::Old;
    } catch (const std::exception& failure) {
        LogWarning("there was exception on trying to change art theme: {}", failure.what());
        return GamePlayTheme::Old;
    }
}

}  // namespace

const engine::TypeOf<GamePlayThemeActivator> GamePlayThemeActivator::type{
    "Vorn.GamePlayThemeActivator",
    {engine::Field("shouldBeActiveAtTheme", &GamePlayThemeActivator::shouldBeActiveAtTheme)}};
const engine::TypeOf<GamePlayThemeConfigChanger> GamePlayThemeConfigChanger::type{
    "Vorn.GamePlayThemeConfigChanger", {engine::Field("table", &GamePlayThemeConfigChanger::table)}};

GameplayThemeSelectionEvent::GameplayThemeSelectionEvent(ui::GameplayThemeSelectorSection section, GamePlayTheme theme)
    : DesignEvent(engine::EnumName(section) + ":" + engine::EnumName(theme)) {}

bool GamePlayThemeSelectionServiceImplementation::ShouldShowNewArtThemeForGamePlay() {
    if (LocaleProvider::IsForeignLanguage() || IsForcedTo(kForceNew)) return true;
    if (IsForcedTo(kForceOld)) return false;
    return Data<HasUserSelectedGamePlayTheme>() ? Data<ShouldShowNewGamePlayTheme>()
                                                : Data<DefaultGamePlayThemeOnForceScenarioIsNew>();
}

bool GamePlayThemeSelectionServiceImplementation::ShouldAskToSelectTheme() {
    if (IsForcedTo(kForceOld) || IsForcedTo(kForceNew)) return false;
    const int configured = Data<AskNewArtForUsersBeforeThisVersion>();
    return Data<LastVersionBeforeUpdate>() < (configured > 0 ? configured : kDefaultAskBeforeVersion) &&
           Data<ShouldAskForGamePlayTheme>() && !Data<HasUserSelectedGamePlayTheme>();
}

bool GamePlayThemeSelectionServiceImplementation::CanUserChangeGameplayTheme() { return IsForcedTo(kAskUser); }

void GamePlayThemeSelectionServiceImplementation::SelectArtTheme(GamePlayTheme theme,
                                                                 ui::GameplayThemeSelectorSection section) {
    SetData<HasUserSelectedGamePlayTheme>(true);
    SetData<ShouldShowNewGamePlayTheme>(theme == GamePlayTheme::New);
    Raise(GameplayThemeSelectionEvent(section, theme), this);
}

void GamePlayThemeActivator::OnCreate() { GetNode().SetActive(CurrentTheme() == shouldBeActiveAtTheme); }

void GamePlayThemeConfigChanger::OnCreate() {
    using engine::Color;
    if (CurrentTheme() == GamePlayTheme::New) return;
    auto& look = *table->Find<ui::RoundTable>();
    look.felt = Color::Hex(0x2F8F63);
    look.felt_dark = Color::Hex(0x1C6445);
    look.wood = Color::Hex(0x8A5A34);
    look.wood_dark = Color::Hex(0x5A3418);
    look.light = Color::Hex(0xBFFFD8, 0.2);
}

}  // namespace match
