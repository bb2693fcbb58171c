/*
 * Runs small apps from start to end and checks which input reaches their components. A Probe on
 * the Area node gathers clicks, drags, text and keys, and takes the keyboard focus when clicked,
 * so text and keys have to follow a click. Input comes from script steps, from a script file or
 * from SDL events pushed into the queue. The first test steps the fixture's loop itself; the
 * others hand control to App::Run, build their screen in its callback and check its return code.
 * The tests share the screen's size, so each puts 1080 by 1920 back at its end.
 */
#include <SDL.h>

#include <fstream>

#include "engine/app/script.h"
#include "engine/device/store.h"
#include "engine/draw/sprite.h"
#include "engine/kernel/template.h"
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

struct Probe : Component, PressHandler, DragHandler, KeyHandler {
    static const TypeOf<Probe> type;
    int clicks = 0;
    Vec2 dragged;
    std::string typed;
    void OnClick(Touch&) override {
        ++clicks;
        Keyboard::Focus(this);
    }
    // Measured from where the touch began, not from the last move, so the last call leaves the
    // whole distance of the drag.
    void OnDrag(Touch& t) override { dragged = t.screen - t.start; }
    void OnText(std::string_view text) override { typed += text; }
    // Keys join the text in one string, so a single comparison checks both what came and in which
    // order.
    void OnKey(Key key, bool) override { typed += "<" + EnumName(key) + ">"; }
    void OnFocus(bool) override {}
};
// The template below names this type by the part after the dot.
const TypeOf<Probe> Probe::type{"Test.ScriptProbe", {}};

Node& BuildScreen(Node& parent) {
    return Template::
        Parse(R"({"name": "Lobby", "Canvas": {}, "children": [{"name": "Back", "anchor": "stretch", "Panel": {"style": "plain", "color": "#FF0000"}},
        {"name": "Area", "at": [200, 300], "ScriptProbe": {}, "TouchArea": {}}]})")
            .Build(parent);
}

struct AppTest : test::GameTest {};

}  // namespace

TEST_F(AppTest, AScriptPlaysLikeAPlayer) {
    Screen::Resize(540, 960);
    // Area lies 200 to the right of and 300 above the centre (540, 960) of the canvas, which is
    // (740, 660) from the top left. So the tap at a point must hit the same node as the tap by
    // name.
    auto played = PlayScript({{0.5, "tap Area"},
                              {0, "wait Lobby 1"},
                              {0, "drag Lobby/Area -100 50 0.2"},
                              {0, "tap 740 660"},
                              {0, "text سلام به همه"},
                              {0, "key enter"},
                              {1, "tap Missing"}});
    loop.Run(0.7);
    Probe& probe = *BuildScreen(Root()).Named("Area")->Find<Probe>();  // late: the script waits for it
    loop.Run(1);
    // The two taps count; the drag between them must not end as a click.
    EXPECT_EQ(probe.clicks, 2);
    // The screen is half the canvas's size, and a script's y grows downwards while a touch's grows
    // upwards: (-100, 50) becomes (-50, -25).
    EXPECT_NEAR(probe.dragged.x, -50, 1e-6);
    EXPECT_NEAR(probe.dragged.y, -25, 1e-6);
    EXPECT_EQ(probe.typed, "سلام به همه<Enter>");
    // Covers the last step's delay of one second and the time until the script gives up looking
    // for Missing.
    loop.Run(13);
    try {
        // Takes the finished task's result without a coroutine; the error that ended the script is
        // thrown here.
        played.await_resume();
        FAIL() << "the script should have failed";
    } catch (const std::runtime_error& e) {
        EXPECT_NE(std::string(e.what()).find("'Missing' did not come"), std::string::npos);
    }
    Screen::Resize(1080, 1920);
}

// A whole run without a display: the real loop, a script from a file, and a picture of what it did.
TEST(AppRun, PlaysAScriptWithoutADisplay) {
    const auto folder = Folders::Cache();
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "play.txt") << "# turns the screen blue\n0.05 tap Area\n\n  shot "
                                       << (folder / "blue.png").string() << "\nquit\n";
    App::Options options{
        .width = 108, .height = 192, .script = ReadScript((folder / "play.txt").string()), .window = false};
    bool quitting = false;
    struct Blue : Component, PressHandler {
        void OnClick(Touch&) override { GetNode().At("../Back").Find<Panel>()->color = Color::Hex(0x0000FF); }
    };
    const int code = App::Run(options, [&] {
        Node& screen = BuildScreen(World::Get().Root());
        screen.At("Area").Add<Blue>();
        App::quitting.Add(&screen, [&] { quitting = true; });
    });
    EXPECT_EQ(code, 0);
    EXPECT_TRUE(quitting);
    std::ifstream file(folder / "blue.png", std::ios::binary);
    const auto picture = Texture::Decode(std::string(std::istreambuf_iterator<char>(file), {}));
    ASSERT_EQ(picture->Width(), 108);
    // Row 100, column 50 of a picture 108 wide. Pixels are ARGB, so the panel's first red would
    // read 0xFFFF0000.
    EXPECT_EQ(picture->Pixels()[108 * 100 + 50], 0xFF0000FFu);
    Screen::Resize(1080, 1920);
}

TEST(AppRun, SavesThePictureOfAGameThatItsScriptEnds) {
    const auto file = Folders::Cache() / "end.png";
    std::filesystem::create_directories(file.parent_path());
    App::Options options{.width = 108, .height = 192, .shot = file.string(), .script = {{0, "quit"}}};
    EXPECT_EQ(App::Run(options, [] { BuildScreen(World::Get().Root()); }), 0);
    EXPECT_GT(std::filesystem::file_size(file), 0u);

    // The path uses a file as a folder, so the picture can't be written and the run has to return
    // 1.
    options.shot = (file / "in_no_folder.png").string();
    EXPECT_EQ(App::Run(options, [] {}), 1);
    Screen::Resize(1080, 1920);
}

// The window's own events, on a display that SDL only pretends to have.
TEST(AppRun, TheWindowPassesTouchesKeysAndNoticesOn) {
    // SDL reads this when its video starts, so it must be set before App::Run.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    auto mouse = [](unsigned type, int x, int y) {
        SDL_Event e{};
        e.type = type;
        if (type == SDL_MOUSEMOTION) {
            e.motion.x = x;
            e.motion.y = y;
        } else {
            e.button.button = SDL_BUTTON_LEFT;
            e.button.x = x;
            e.button.y = y;
        }
        SDL_PushEvent(&e);
    };
    auto key = [](unsigned type, SDL_Keycode code) {
        SDL_Event e{};
        e.type = type;
        e.key.keysym.sym = code;
        SDL_PushEvent(&e);
    };
    auto window = [](unsigned char what) {
        SDL_Event e{};
        e.type = SDL_WINDOWEVENT;
        e.window.event = what;
        SDL_PushEvent(&e);
    };
    Ref<Probe> probe;
    std::string notices, typed;
    int clicks = 0;
    Vec2 dragged;
    const int code = App::Run({.width = 270, .height = 480, .title = "بازی"}, [&] {
        Node& screen = BuildScreen(World::Get().Root());
        probe = screen.Named("Area")->Find<Probe>();
        App::focused.Add(&screen, [&](bool on) { notices += on ? "focus " : "blur "; });
        App::paused.Add(&screen, [&](bool on) { notices += on ? "pause " : "resume "; });
        // The values are copied while the app quits, so the checks after the run don't need the
        // probe.
        App::quitting.Add(&screen, [&] {
            notices += "quit";
            clicks = probe->clicks;
            typed = probe->typed;
            dragged = probe->dragged;
        });
        const int x = 185, y = 165;  // a quarter of (740, 660)
        mouse(SDL_MOUSEBUTTONDOWN, x, y);
        mouse(SDL_MOUSEBUTTONUP, x, y);
        SDL_Event text{};
        text.type = SDL_TEXTINPUT;
        std::snprintf(text.text.text, sizeof text.text.text, "%s", "سلام");
        SDL_PushEvent(&text);
        key(SDL_KEYDOWN, SDLK_BACKSPACE);
        key(SDL_KEYUP, SDLK_BACKSPACE);
        key(SDL_KEYDOWN, SDLK_ESCAPE);
        key(SDL_KEYUP, SDLK_ESCAPE);
        mouse(SDL_MOUSEBUTTONDOWN, x, y);
        mouse(SDL_MOUSEMOTION, x + 30, y);
        mouse(SDL_MOUSEMOTION, x + 40, y - 20);
        mouse(SDL_MOUSEBUTTONUP, x + 40, y - 20);
        for (auto what : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED,
                          SDL_WINDOWEVENT_FOCUS_GAINED})
            window(what);
        // The closure is a temporary that is gone when the coroutine resumes, so it must capture
        // nothing. The delay lets the events queued above be handled before the quit.
        [](Node&) -> Task<> {
            co_await RealSeconds(0.1);
            SDL_Event quit{};
            quit.type = SDL_QUIT;
            SDL_PushEvent(&quit);
        }(screen)
                         .Forget();
    });
    EXPECT_EQ(code, 0);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(typed, "سلام<Backspace><Escape>");
    // SDL's y grows downwards, so 20 less in y is a drag of 20 upwards.
    EXPECT_EQ(dragged, (Vec2{40, 20}));
    // Only the end is compared, as other notices may come before the pushed ones.
    EXPECT_TRUE(notices.ends_with("blur pause resume focus quit")) << notices;
    Screen::Resize(1080, 1920);
}
