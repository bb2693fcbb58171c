/*
 * Drives the development console as a player would, by taps, typed text, raw keys and pointer
 * drags, and checks what it shows and which options run. The fixture narrows the console to one
 * set of options whose functions append to a shared list, so a test can compare exactly what ran
 * and in which order. Start rebuilds the console from the current configuration, which lets a test
 * change settings or saved preferences and then see how a fresh console takes them.
 */
#include "engine/app/raw_keys.h"
#include "engine/device/store.h"
#include "foundation/analytics/analytics_services.h"
#include "settings/devtools/development_console_initializers.h"
#include "settings/devtools/fps_profiler.h"
#include "settings/devtools/log_saver.h"
#include "test/support/screen_test.h"

using namespace devtools;
using namespace engine;
using foundation::ServiceLocator;
using Lines = std::vector<std::string>;

namespace {

TEST(CommandBrowserGrid, HasAsManyColumnsAsFit) {
    // The numbers agree with gaps of 6 between cells: (582 - 12) / 3 = 190 still gives three
    // columns, while 580 would leave 189.3 for each and falls back to (580 - 6) / 2 = 287. A width
    // too small for one such cell still gets one column.
    const struct {
        double width;
        int columns;
        double cell;
    } cases[] = {{582, 3, 190}, {580, 2, 287}, {392, 2, 193}, {385, 1, 385}, {100, 1, 100}};
    for (const auto& test : cases) {
        EXPECT_EQ(CommandBrowser::GridFor(test.width).columns, test.columns) << test.width;
        EXPECT_EQ(CommandBrowser::GridFor(test.width).cellWidth, test.cell) << test.width;
    }
}

/// A console with the options below and no others.
struct Console : test::ScreenTest {
    Console() {
        ServiceLocator::Register(Make<foundation::ConfigurationManager>());
        ServiceLocator::Register(Make<analytics::AnalyticsServices>());
        // A name that matches no definition must do no harm. The loop then excludes each
        // definition but the fixture's own, so options registered elsewhere can't change the
        // expected groups and counts.
        configuration.typeNameOfOptionsDefinitionsToExclude = {"No.Such.Definition"};
        for (auto* definition : DevelopmentOptionsDefinition::All())
            if (definition != &options)
                configuration.typeNameOfOptionsDefinitionsToExclude.push_back(definition->FullName());
        Start();
    }
    void Start() {
        // There is no console to remove on the first call, which comes from the constructor. On
        // later calls the old node gets a frame to go before its successor is added, so that
        // lookups don't meet two consoles.
        if (initializer) initializer->GetNode().Destroy();
        loop.Frame();
        // The configuration is registered before Init, so changes made to it by a test count for
        // the new console.
        configuration.RegisterSelf(ServiceLocator::Find<foundation::ConfigurationManager>());
        initializer = &Add<CofigurableDevelopmentConsoleInitilizer>();
        initializer->Init();
    }
    Lines Cells() {
        // A frame passes first so that the list reflects the last tap or typed text.
        loop.Frame();
        Lines labels;
        for (auto& cell : world.Find<CommandBrowser>()->GetNode().At("List/Content").Children())
            labels.push_back(cell->FindBelow<Label>()->Text());
        return labels;
    }
    void Type(const std::string& field, const std::string& text) {
        Tap(field);
        // Selecting the old text first makes the new text replace it instead of being added to it.
        Keyboard::Press(KeyHandler::Key::SelectAll);
        Keyboard::Type(text);
    }

    Lines ran;
    // Each option serves a case: one takes parameters, one has a chord, one throws, one shares its
    // group with another, and one has an empty name, which keeps it out of the list while its key
    // still works.
    const DevelopmentOptionsDefinition options{
        "Test.ConsoleOptions",
        {
            {"shop",
             "Buy",
             [this](std::string sku, int count, float price) {
                 ran.push_back(fmt::format("{} {}", sku, count * price));
             },
             {"sku", "count", "price"}},
            {"Scene", "Go Home", ShortCutAttribute{{"Ctrl", "H"}}, [this] { ran.push_back("home"); }},
            {"Account", "Break", [] { throw std::runtime_error("broken on purpose"); }},
            {"Scene", "Go Shopping", [this] { ran.push_back("shopping"); }},
            {"Hidden", "", ShortCutAttribute{{"F2"}}, [this] { ran.push_back("hidden"); }},
        }};
    DevelopmentConsoleConfiguration configuration = FromJson<DevelopmentConsoleConfiguration>({{"isEnabled", true}});
    Ref<CofigurableDevelopmentConsoleInitilizer> initializer;
};

TEST_F(Console, IsOffInTheBuildAndOnWhenAskedFor) {
    configuration = DevelopmentConsoleConfiguration::Load();
    Start();
    EXPECT_EQ(world.Find<DevelopmentConsolePanel>(true), nullptr);
    // The loaded configuration alone brings up no panel; the override turns the console on without
    // changing that configuration.
    DevelopmentConsoleOverride::Get().isEnabled = true;
    Start();
    EXPECT_TRUE(Has("DevButton"));
}

TEST_F(Console, ListsGroupsAndRemembersTheOpenOne) {
    Tap("DevButton");
    EXPECT_TRUE(Shows("Dev Options (3 groups)"));
    EXPECT_EQ(Cells(), (Lines{"Account  (1)", "Scene  (2)", "shop  (1)"}));
    EXPECT_FALSE(Has("Back"));
    Tap("Group Scene");
    Tap("Go Shopping");
    EXPECT_EQ(ran, Lines{"shopping"});

    // The open group is kept in the preferences, so a rebuilt console returns to it. Going back
    // stores an empty text, and a stored group that no longer exists leads to the list of groups.
    Start();
    Tap("DevButton");
    EXPECT_EQ(Cells(), (Lines{"Go Home", "Go Shopping"}));
    EXPECT_TRUE(Shows("Ctrl+H"));
    Tap("Back");
    EXPECT_EQ(Preferences::Text(CommandBrowser::LastGroupKey, "?"), "");

    Preferences::Set(CommandBrowser::LastGroupKey, "Gone");
    Start();
    Tap("DevButton");
    EXPECT_EQ(Cells().size(), 3u);
}

TEST_F(Console, SearchesNamesAndGroups) {
    Tap("DevButton");
    Tap("Group Account");
    // The search covers the other groups too, although Account is open. It ignores case and outer
    // spaces and matches either the group, as in "shop: Buy", or the name, as in "Go Shopping". A
    // blank search returns to the open group.
    Type("Search", " SHOP ");
    EXPECT_EQ(Cells(), (Lines{"shop: Buy", "Scene: Go Shopping"}));
    EXPECT_FALSE(Shows("No options found"));
    Type("Search", "nothing like it");
    EXPECT_TRUE(Shows("No options found"));
    Type("Search", "  ");
    EXPECT_EQ(Cells(), Lines{"Break"});
}

TEST_F(Console, AsksForParametersUntilTheyCanBeRead) {
    Tap("DevButton");
    Tap("Group shop");
    Tap("Buy");
    Tap("Cancel");
    Tap("Buy");
    Type("sku", "gems");
    // The text is all digits but too large for an int, so it must be refused like any other text
    // that is no number. The prompt stays open with the other fields kept, and only the count is
    // typed again.
    Type("count", "99999999999");
    Type("price", "0.5");
    Picture("console_prompt");
    Tap("Run");
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(Shows("is no number for count"));
    EXPECT_EQ(ran, Lines{});
    Type("count", "3");
    Keyboard::Press(KeyHandler::Key::Enter);
    // The first Enter runs the command and closes the prompt. The second must not run it again, so
    // the list holds a single 3 * 0.5 = 1.5.
    Keyboard::Press(KeyHandler::Key::Enter);
    EXPECT_EQ(ran, Lines{"gems 1.5"});
    EXPECT_FALSE(Has("Run"));
}

TEST_F(Console, AChordFiresOnceWhenItsLastKeyGoesDown) {
    // Each change is followed by 0.1 seconds of frames, so a chord that fired on each frame while
    // held would show up more than once.
    const auto key = [&](const char* name, bool down) {
        RawKeys::changed.Raise(name, down);
        loop.Run(0.1);
    };
    // H is pressed and released before Ctrl goes down, so the two are never held together and
    // nothing runs.
    key("H", true);
    key("H", false);
    key("Ctrl", true);
    EXPECT_EQ(ran, Lines{});
    key("H", true);
    // Ctrl and H are still down here, and they don't keep F2 from firing.
    RawKeys::changed.Raise("F2", true);  // down and up within one frame
    key("F2", false);
    EXPECT_EQ(ran, (Lines{"home", "hidden"}));
}

TEST_F(Console, TheButtonIsDraggedWithoutOpeningIt) {
    Settle();
    Node& button = *initializer->GetNode().Named("DevButton");
    const auto place = [&] { return LocalToScreen(button, {}); };
    // Returns how far the button ended up from where it was, once it has settled. A move of (300,
    // 400) is 500 long; a move of 15 leaves the button in its place.
    const auto drag = [&](Vec2 by) {
        const Vec2 from = place();
        Pointer::Down(from);
        Pointer::Up(from + by);
        Settle();
        return (place() - from).Length();
    };
    EXPECT_NEAR(drag({300, 400}), 500, 1);
    EXPECT_FALSE(Has("CloseConsole"));
    EXPECT_NEAR(drag({15, 0}), 0, 1);
    Tap("DevButton");
    EXPECT_TRUE(Has("CloseConsole"));
}

TEST_F(Console, TellsOfErrorsAndShowsTheLatestLine) {
    int detected = 0;
    world.Find<DevelopmentConsolePanel>()->onErrorDetected.Add(&world, [&] { ++detected; });
    errorLog("while it was closed");
    foundation::LogWarning("only a warning");
    Tap("DevButton");
    EXPECT_TRUE(Shows("only a warning"));
    Tap("Group Account");
    Tap("Break");
    // The error logged while the panel was closed and the exception thrown by Break are counted;
    // the warning is not.
    EXPECT_EQ(detected, 2);
    EXPECT_EQ(TakeErrors().size(), 2u) << "who read the errors before still gets them";
}

TEST_F(Console, ASceneCanBringAConsoleOfItsOwnAndShowOptionsWithoutTheBrowser) {
    initializer->GetNode().Destroy();
    loop.Frame();
    Node& scene =
        Template::Parse(
            R"({"name": "Own", "template": "DevelopmentConsolePanel", "DevelopmentConsoleInitializer": {"panel": "."}})")
            .Build(Root());
    RawKeys::changed.Raise("F2", true);
    loop.Frame();

    // Option 3 is "Go Shopping", so tapping "Alone" adds "shopping": the label comes from the
    // command and the action from the function given to it.
    const Command command({"Scene", "Alone"}, options.Options()[3].function);
    auto& group = Templates::Build<OptionGroup>(*screen);
    group.Setup("A few", *scene.Find<DevelopmentConsolePanel>());
    group.AddCommand(command);
    Tap("Alone");
    EXPECT_EQ(ran, (Lines{"hidden", "shopping"}));
}

TEST_F(Console, MeasuresFramesByTheRealClock) {
    auto& profiler = *world.Find<FPSProfiler>();
    // With game time stopped, frame rates can only come from real time. The two seconds run before
    // profiling starts are not measured.
    loop.time_scale = 0;
    loop.Run(2, 1.0 / 32);
    profiler.StartProfiling();
    loop.Run(1, 1.0 / 32);
    loop.Run(2, 1.0 / 16);
    profiler.StopProfiling();
    loop.time_scale = 1;
    Tap("DevButton");
    // Frames of 1/16 second give the minimum of 16. The text ends after the first digit of the
    // maximum, which leaves room for rounding around 32.
    EXPECT_TRUE(Shows("| Min: 16 | Max: 3"));
}

}  // namespace
