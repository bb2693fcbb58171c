/*
 * Runs the application from start to exit code. Run prepares the screen, an optional window, the
 * loop and the world, calls `start`, sets the Director to play the script, and then turns frames
 * until Quit sets the shared flag. Each frame polls the window, advances the loop and sleeps until
 * the next is due. Pictures are drawn from the world into memory, so they work without a window.
 */
#include "engine/app/app.h"

#include <chrono>
#include <fstream>
#include <thread>

#include "engine/app/repainter.h"
#include "engine/app/script.h"
#include "engine/app/window.h"
#include "engine/device/store.h"
#include "engine/draw/large_pages.h"
#include "engine/kernel/world.h"
#include "engine/sound/headset.h"
#include "engine/view/layout.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;
constexpr double kLongestStep = 0.1;  // after a stall the game continues instead of jumping
// One frame then lasts 0.1 seconds, just kLongestStep. At 5 frames a second each 0.2 would be cut
// to 0.1, and the game would run at half speed.
constexpr int kHiddenRate = 10;       // frames a second: the fewest with which game time still keeps up
bool quit = false;

/// Runs the script of the options, and sets the exit code.
struct Director : Object {
    int code = 0;
    Task<> Play(App::Options options) {
        try {
            co_await PlayScript(options.script);
            if (!options.shot.empty()) co_await Seconds(options.shotAfter);
        } catch (const Cancelled&) {
            // A cancelled script isn't a failed one, so the exit code stays as it was.
            throw;
        } catch (...) {
            LogException("playing");
            code = 1;
        }
        // With a window and no picture to take, the game goes on after its script. A failed step
        // ends it in any case.
        if (code != 0 || !options.shot.empty() || !options.window) App::Quit();
    }
    /// Of the game as it ends, whoever ended it.
    void Shoot(const std::string& path) {
        try {
            App::SavePicture(path);
        } catch (...) {
            LogException("saving the picture");
            code = 1;
        }
    }
};

}  // namespace

Switch App::paused;
Event<bool> App::focused;
Event<> App::quitting;
bool App::multiTouch = true;
int App::targetRate = 60;

void App::Quit() { quit = true; }

Task<> App::Foreground() {
    while (paused.IsOn())
        co_await NextFrame();
}

std::shared_ptr<const Texture> App::Picture() {
    std::vector<std::uint32_t> pixels;
    ResizeInLargePages(pixels, std::size_t(Screen::width) * std::size_t(Screen::height));
    // A Repainter redraws only what changed since its last Update, so these new pixels need a new
    // one.
    Repainter().Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
    return Texture::FromPixels(Screen::width, Screen::height, std::move(pixels));
}

void App::SavePicture(const std::string& path) {
    std::ofstream file(path, std::ios::binary);
    file << Picture()->Png();
    // Flushing here reveals a failed open or write, which the destructor would swallow.
    if (!file.flush()) throw std::runtime_error("can't write " + path);
}

Task<std::shared_ptr<const Texture>> App::Capture() {
    co_await EndOfFrame();
    co_return Picture();
}

/// Recent changes may not be on the disk yet.
static void FlushStores() {
    Preferences::Flush();
    Secrets::Flush();
}

int App::Run(const Options& options, const std::function<void()>& start) {
    // These are statics that outlive a run. With `quit` still set, a second Run would leave before
    // its first frame.
    quit = false;
    multiTouch = true;
    Screen::Resize(options.width, options.height);
    WarmRasterMemory(Screen::width, Screen::height);
    std::unique_ptr<Window> window;
    if (options.shot.empty() && options.window) {
        try {
            window = std::make_unique<Window>(options.title, options.width, options.height);
        } catch (const std::exception& e) {
            errorLog(std::string("there is no display for the window (") + e.what() +
                     "); --shot FILE draws a picture without one");
            return 1;
        }
    }
    const Vec2 largest = window ? window->LargestSize() : Vec2{double(Screen::width), double(Screen::height)};
    Texture::SetLargestScreen(largest.x, largest.y);
    Loop loop;
    World world;
    Layout::Begin();
    auto director = Make<Director>();
    if (window)
        loop.lateUpdate.Add(director.get(), [&](double) {
            if (!window->Shown()) return;
            window->Show();
            TrimRasters(RoomForRasters(Screen::width, Screen::height));
        });
    // A game in the background may be ended without another event, so its changes are written now.
    paused.Add(director.get(), [](bool away) {
        if (away) FlushStores();
    });
    try {
        start();
    } catch (...) {
        LogException("starting the game");
        return 1;
    }
    director->Play(options).Forget();

    auto last = Clock::now(), due = last;
    while (!quit) {
        if (window) window->PollEvents();
        const auto now = Clock::now();
        const double seconds = std::chrono::duration<double>(now - std::exchange(last, now)).count();
        // After a stall of two seconds the first value is 0.1 and the second 2.
        loop.Frame(std::min(seconds, kLongestStep), seconds);
        // A hidden window keeps the full rate while the headset is in use.
        const bool idle = window && !window->Shown() && !Headset::Get().IsInUse();
        const int rate = idle ? kHiddenRate : std::max(1, targetRate);
        const auto frame = std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(1. / rate));
        // Counts from the planned time, not from now, so small oversleeps don't add up. After a
        // long stall the plan lags by one frame at most, which prevents a burst of frames to catch
        // up.
        due = std::max(due + frame, Clock::now() - frame);
        std::this_thread::sleep_until(due);
    }
    // Taken while the world still stands, before the listeners of `quitting` can change it. A
    // failed script gets no picture.
    if (!options.shot.empty() && director->code == 0) director->Shoot(options.shot);
    quitting.Raise();
    // Gives what those listeners started one more turn, with no game time passing. The stores are
    // flushed after it, to include what it changed.
    loop.Frame(0);
    FlushStores();
    return director->code;
}

}  // namespace engine
