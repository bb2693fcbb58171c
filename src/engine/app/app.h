#pragma once
#include "engine/kernel/task.h"

namespace engine {

class Texture;

/// An event that tells of each change, and keeps the last for whoever comes later.
class Switch : public Event<bool> {
public:
    void Raise(bool on) {
        isOn_ = on;
        Event::Raise(on);
    }
    bool IsOn() const { return isOn_; }

private:
    bool isOn_ = false;
};

/// The running application: its window and the system's lifecycle events.
class App {
public:
    /// What a script does next, after a pause of so many real seconds; see script.h for the words.
    using Script = std::vector<std::pair<double, std::string>>;
    struct Options {
        int width = 540, height = 960;  // of the window, in pixels
        std::string title;
        std::string shot;      // draws without a window, saves a picture and quits
        double shotAfter = 2;  // seconds of game time before it; after the script, if there is one
        Script script;         // "tap 540 1200", "text ...", "shot FILE", "wait NAME"
        bool window = true;    // false: plays the script without a display
    };
    static Switch paused;        // true: went to the background
    static Event<bool> focused;  // true: gained
    /// Waits while the game is in the background: `co_await App::Foreground();` before what only a player who looks may
    /// begin, such as taking a seat. It holds whatever scene was built meanwhile.
    static Task<> Foreground();
    static Event<> quitting;
    static void Quit();
    static bool multiTouch;  // false: one finger at a time
    static int targetRate;   // frames a second
    /// Runs until the window is closed. `start` is called once the engine is ready. Returns the exit code: 1 when there
    /// is no display, `start` failed, or a step of the script failed.
    static int Run(const Options& options, const std::function<void()>& start);
    /// A screenshot, taken at the end of this frame.
    static Task<std::shared_ptr<const Texture>> Capture();
    /// The world as it is now, drawn into memory.
    static std::shared_ptr<const Texture> Picture();
    /// The same as a PNG file. Throws when it can't be written.
    static void SavePicture(const std::string& path);
};

}  // namespace engine
