/*
 * Tests the popup in which a player picks the old or the new look of the game. Themes stands in
 * for the service: its flags decide what is preselected, and it records what gets stored.
 * ThemePopup opens the popup and reads the choice in two ways, from the checkmarks and from the
 * scroll position, which have to agree.
 */
#include "ui/popups/game_play_theme_selection_popup.h"

#include "test/support/screen_test.h"

using namespace ui;

namespace {

struct Themes final : engine::Object, GamePlayThemeSelectionService {
    bool ask = false, isNew = false;
    std::vector<std::pair<GamePlayTheme, GameplayThemeSelectorSection>> chosen;
    bool ShouldAskToSelectTheme() override { return ask; }
    bool CanUserChangeGameplayTheme() override { return true; }
    bool ShouldShowNewArtThemeForGamePlay() override { return isNew; }
    void SelectArtTheme(GamePlayTheme theme, GameplayThemeSelectorSection section) override {
        chosen.emplace_back(theme, section);
    }
};

struct ThemePopup : test::ScreenTest {
    // Registered before a test opens the popup, so that the popup finds this service and the test
    // can set its flags.
    Themes& themes = foundation::ServiceLocator::Register(engine::Make<Themes>());
    int closed = 0;
    bool ShowsNew() {
        return Node("checkmarkNew").Active() && Node("checkmarkNewDot").Active() && !Node("checkmarkOld").Active();
    }
    // The strip has two pages: 0 is the old theme and 1 the new one.
    double Place() { return Node("Strip").Find<engine::ScrollView>()->Normalized().x; }
    engine::Node& Node(const char* name) { return *screen->Named(name); }
    // Leaves the finger down, so a test can look at the choice in mid-drag and must call Up
    // itself. The way is split into steps with a frame after each; for -300 they are at -30, -150
    // and -300.
    void Drag(double by) {
        const engine::Vec2 middle = engine::LocalToScreen(Node("Strip"), {});
        engine::Pointer::Down(middle);
        for (double share : {0.1, 0.5, 1.0}) {
            engine::Pointer::Move(middle + engine::Vec2{by * share, 0});
            loop.Frame();
        }
    }
    void OpenIt() {
        Open<GamePlayThemeSelection_Popup>().Setup({screen.Get(), [this] { ++closed; }},
                                                   GameplayThemeSelectorSection::HamburgerMenu);
        Settle();
    }
};

TEST_F(ThemePopup, PreselectsWhatTheServiceSays) {
    struct {
        // The new theme is preselected if either flag is set.
        bool ask, isNew, selectsNew;
    } cases[] = {{true, false, true}, {false, false, false}, {false, true, true}};
    for (auto& c : cases) {
        themes.ask = c.ask;
        themes.isNew = c.isNew;
        OpenIt();
        Picture(c.selectsNew ? "theme_new" : "theme_old");
        EXPECT_EQ(ShowsNew(), c.selectsNew);
        // The bool turns into the expected page position, 1 for new and 0 for old.
        EXPECT_NEAR(Place(), c.selectsNew, 0.001);
        PressBack();
    }
    // Leaving by the back button stores no theme and doesn't run the callback.
    EXPECT_TRUE(themes.chosen.empty() && closed == 0);
}

TEST_F(ThemePopup, StoresTheChoice) {
    themes.ask = true;
    OpenIt();
    Tap("oldThemeToggle");
    EXPECT_FALSE(ShowsNew());
    EXPECT_NEAR(Place(), 0, 0.001);
    Tap("انتخاب");
    EXPECT_EQ(themes.chosen, (std::vector{std::pair(GamePlayTheme::Old, GameplayThemeSelectorSection::HamburgerMenu)}));
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(ThemePopup, DragChoosesTheNearerPage) {
    OpenIt();
    Drag(-300);
    EXPECT_TRUE(ShowsNew()) << "while the finger is still down";
    engine::Pointer::Up({});
    Settle();
    EXPECT_NEAR(Place(), 1, 0.001);
    // A drag of 100 back towards the old theme is less than half a page, so the strip returns to
    // the new one.
    Drag(100);
    engine::Pointer::Up({});
    Settle();
    EXPECT_NEAR(Place(), 1, 0.001);
}

}  // namespace
