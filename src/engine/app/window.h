#pragma once
#include "engine/app/repainter.h"

struct SDL_Window;
struct SDL_Surface;
struct SDL_KeyboardEvent;
struct SDL_WindowEvent;
union SDL_Event;

namespace engine {

/// The game's window. Touches and keys go to Pointer and Keyboard, lifecycle events to App.
class Window {
public:
    /// Throws with the reason when there is no display.
    Window(const std::string& title, int width, int height);
    ~Window();
    Window(const Window&) = delete;

    void PollEvents();
    bool Shown() const { return shown_; }
    /// The size of the largest display, in pixels.
    Vec2 LargestSize() const;
    /// Draws the world and shows it.
    void Show();

private:
    void UpdateScreenSize();
    void UpdateTextInput();
    bool KeepMove(const SDL_Event& event);
    void SendMoves();
    void HandleEvent(const SDL_Event& event);
    void HandleKey(const SDL_KeyboardEvent& event);
    void HandleWindowEvent(const SDL_WindowEvent& event);
    Vec2 FromTouch(double x, double y) const;
    Vec2 FromWindow(double x, double y) const;
    SDL_Window* window_ = nullptr;
    SDL_Surface* converted_ = nullptr;  // only if the screen has another pixel format
    Repainter repainter_;
    const void* pixels_ = nullptr;  // the buffer of the last frame
    bool shown_ = true, exposed_ = true, typing_ = false;
    double density_ = 1;         // pixels for a point of the window
    int lastFinger_ = 0;         // that was let down
    std::map<int, Vec2> moves_;  // only the last place of each finger counts
};

}  // namespace engine
