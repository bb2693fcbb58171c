#pragma once
#include "engine/app/repainter.h"

struct SDL_Window;
struct SDL_Surface;

namespace engine {

/// The game's window. Its touches and keys go to Pointer and Keyboard, its notices to App.
class Window {
public:
    /// Throws with the reason when there is no display.
    Window(const std::string& title, int width, int height);
    ~Window();
    Window(const Window&) = delete;

    void TakeEvents();
    bool Shown() const { return shown_; }
    /// Draws the world and shows it.
    void Show();

private:
    void Measure();
    Vec2 FromWindow(double x, double y) const;
    SDL_Window* window_ = nullptr;
    SDL_Surface* own_ = nullptr;  // only for a screen whose pixels are of another kind
    Repainter repainter_;
    const void* pixels_ = nullptr;  // what it drew on last
    bool shown_ = true, exposed_ = true, typing_ = false;
    double density_ = 1;         // pixels for a point of the window
    std::map<int, Vec2> moves_;  // only the last place of each finger counts
};

}  // namespace engine
