#pragma once
#include "engine/kernel/task.h"

namespace engine {

/// The running game as the system sees it: its window and the notices of the device.
class App {
public:
    struct Options {
        int width = 540, height = 960;       // of the window, in pixels
        std::string title;
        std::string shot;                    // draws without a window, saves a picture and quits
        double shot_after = 2;               // seconds of game time before it
        std::vector<std::pair<double, std::string>> script;  // "tap 540 1200", "text ...", "shot FILE", "wait" at real seconds
    };
    static Event<bool> paused;    // true: went to the background
    static Event<bool> focused;   // true: gained
    static Event<> quitting;
    static void Quit();
    static int target_rate;       // frames a second
    /// Runs until the window is closed. `start` is called once the engine stands.
    static int Run(const Options& options, const std::function<void()>& start);
    /// The screen as it was drawn last, for pictures of it within the game. Resolves at the end of the frame.
    static Task<std::shared_ptr<const class Texture>> Capture();
};

}  // namespace engine
