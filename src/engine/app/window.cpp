/*
 * Joins an SDL window to the engine. PollEvents turns SDL's events into calls to Pointer,
 * Keyboard, RawKeys and App, and Show lets the repainter draw into the window's surface and
 * presents the regions that changed. SDL measures in points from the upper left corner, the engine
 * in pixels from the lower left; density_, kept up to date by UpdateScreenSize, converts between
 * them. The flags shown_, exposed_ and typing_ carry state from one event or frame to the next.
 */
#include "engine/app/window.h"

#include <SDL.h>

#include "engine/app/app.h"
#include "engine/app/raw_keys.h"
#include "engine/view/pointer.h"

namespace engine {
namespace {

using Key = KeyHandler::Key;
const std::map<SDL_Keycode, Key> keys = {
    {SDLK_BACKSPACE, Key::Backspace}, {SDLK_DELETE, Key::Delete}, {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},         {SDLK_UP, Key::Up},         {SDLK_DOWN, Key::Down},
    {SDLK_HOME, Key::Home},           {SDLK_END, Key::End},       {SDLK_RETURN, Key::Enter},
    {SDLK_KP_ENTER, Key::Enter},      {SDLK_TAB, Key::Tab}};
const std::map<SDL_Keycode, Key> commands = {
    {SDLK_a, Key::SelectAll}, {SDLK_c, Key::Copy}, {SDLK_x, Key::Cut}, {SDLK_v, Key::Paste}};

constexpr int kMouse = 0;
// Touches are numbered from 1, so that none is taken for the mouse: id 0 gives 1, id 2345 gives
// 346.
int FingerOf(const SDL_TouchFingerEvent& touch) { return 1 + int(touch.fingerId % 1000); }

/// Keys that a keyboard has twice bear one name.
std::string CapOf(SDL_Keycode key) {
    std::string name = SDL_GetKeyName(key);
    // The blank belongs to the prefix: "Left Shift" becomes "Shift", while the arrow key "Left"
    // keeps its name.
    for (std::string_view side : {"Left ", "Right "})
        if (name.starts_with(side)) name.erase(0, side.size());
    return name;
}

}  // namespace

Window::Window(const std::string& title, int width, int height) {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // else SDL loads OpenGL to show our pixels
    // Touches come as finger events of their own; if SDL also made mouse events of them, one tap
    // would count twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    // The click that brings the window to the front is delivered too, instead of being swallowed.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    // Without a display SDL falls back to its offscreen driver.
    if (!SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        // A constructor that throws gets no destructor call, so what was started has to be undone
        // here, as in the failure below.
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw std::runtime_error("neither X11 nor Wayland answers");
    }
    window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                               SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window_ || !SDL_GetWindowSurface(window_)) {
        // Copied before the cleanup, whose own SDL calls could replace the message.
        std::string reason = SDL_GetError();
        if (window_) SDL_DestroyWindow(window_);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw std::runtime_error(reason);
    }
    // Matches typing_, which starts as false; UpdateTextInput acts only on a difference.
    SDL_StopTextInput();
    UpdateScreenSize();
}

Window::~Window() {
    // Only the converted surface is ours to free, and SDL accepts null here. The window's own
    // surface goes with the window.
    SDL_FreeSurface(converted_);
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::UpdateScreenSize() {
    SDL_Surface* surface = SDL_GetWindowSurface(window_);
    if (!surface) return;
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    // A window 800 points wide with a surface of 1600 pixels has a density of 2.
    density_ = double(surface->w) / std::max(1, width);
    if (surface->w != Screen::width || surface->h != Screen::height) Screen::Resize(surface->w, surface->h);
    // Stays at 10 pixels up to a width of 540 and grows with it from there: 1080 gives 20.
    Pointer::dragThreshold = 10 * std::max(1., surface->w / 540.);  // fingers don't get steadier on a finer screen
}

// Never less than the present screen. Width and height are compared separately, so they may come
// from two displays, and each display is converted with the density of this window.
Vec2 Window::LargestSize() const {
    Vec2 largest{double(Screen::width), double(Screen::height)};
    SDL_Rect bounds;
    for (int display = 0; display < SDL_GetNumVideoDisplays(); ++display)
        if (SDL_GetDisplayBounds(display, &bounds) == 0)
            largest = {std::max(largest.x, bounds.w * density_), std::max(largest.y, bounds.h * density_)};
    return largest;
}

// With a density of 2 and a height of 1200 pixels, the point (100, 50) becomes (200, 1100).
Vec2 Window::FromWindow(double x, double y) const { return {x * density_, Screen::height - y * density_}; }

/// A touch's place is a share of the window.
Vec2 Window::FromTouch(double x, double y) const {
    return FromWindow(x * Screen::width / density_, y * Screen::height / density_);
}

// Moves are held back and sent before the next event of another kind, so the order stays true:
// down, move, move, up arrives as down, the second move, up.
void Window::PollEvents() {
    UpdateTextInput();
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (KeepMove(event)) continue;
        SendMoves();
        HandleEvent(event);
    }
    SendMoves();
}

void Window::UpdateTextInput() {
    // Goes on only when typing starts or ends, so the place below is set at those moments and not
    // in each frame.
    if (Keyboard::OnScreen() == typing_) return;
    typing_ = !typing_;
    if (typing_)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();

    // Tells the input method where to show its suggestions.
    auto* field = dynamic_cast<Component*>(Keyboard::Focused());
    if (!field) return;
    const Node& node = field->GetNode();
    const Area local = node.rect.Local();
    // SDL wants the upper left corner and a size, with y pointing down. Since y points up here,
    // the height is the upper edge minus the lower one.
    const Vec2 corner = LocalToScreen(node, {local.x, local.Top()}),
               end = LocalToScreen(node, {local.Right(), local.y});
    const SDL_Rect place{int(corner.x / density_), int((Screen::height - corner.y) / density_),
                         int((end.x - corner.x) / density_), int((corner.y - end.y) / density_)};
    SDL_SetTextInputRect(&place);
}

/// Of the moves between two other events, only each finger's last one counts.
bool Window::KeepMove(const SDL_Event& event) {
    if (event.type == SDL_MOUSEMOTION)
        moves_[kMouse] = FromWindow(event.motion.x, event.motion.y);
    else if (event.type == SDL_FINGERMOTION)
        moves_[FingerOf(event.tfinger)] = FromTouch(event.tfinger.x, event.tfinger.y);
    else
        return false;
    return true;
}

void Window::SendMoves() {
    // The exchange empties moves_ before the first call, so no move is sent twice.
    for (auto& [finger, place] : std::exchange(moves_, {}))
        Pointer::Move(place, finger);
}

void Window::HandleEvent(const SDL_Event& event) {
    // These are views of one union; only the one that fits event.type may be read.
    const SDL_MouseButtonEvent& button = event.button;
    const SDL_MouseWheelEvent& wheel = event.wheel;
    const SDL_TouchFingerEvent& touch = event.tfinger;
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
        if (button.button == SDL_BUTTON_LEFT) Pointer::Down(FromWindow(button.x, button.y), kMouse);
        break;
    case SDL_MOUSEBUTTONUP:
        if (button.button == SDL_BUTTON_LEFT) Pointer::Up(FromWindow(button.x, button.y), kMouse);
        break;
    case SDL_MOUSEWHEEL: Pointer::Wheel(FromWindow(wheel.mouseX, wheel.mouseY), wheel.preciseY); break;
    case SDL_FINGERDOWN:
        // Without multi-touch a new finger is ignored as long as the last one let down is still at
        // work.
        if (!App::multiTouch && Pointer::Running(lastFinger_)) break;
        lastFinger_ = FingerOf(touch);
        Pointer::Down(FromTouch(touch.x, touch.y), lastFinger_);
        break;
    case SDL_FINGERUP: Pointer::Up(FromTouch(touch.x, touch.y), FingerOf(touch)); break;
    case SDL_TEXTINPUT: Keyboard::Type(event.text.text); break;
    case SDL_TEXTEDITING: Keyboard::Compose(event.edit.text); break;
    case SDL_KEYUP:
    case SDL_KEYDOWN: HandleKey(event.key); break;
    case SDL_WINDOWEVENT: HandleWindowEvent(event.window); break;
    case SDL_QUIT: App::Quit(); break;
    }
}

void Window::HandleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keysym& key = event.keysym;
    const bool isDown = event.type == SDL_KEYDOWN;
    // Holding a key makes SDL repeat its down event; listeners hear only of the real press and
    // release.
    if (!event.repeat) RawKeys::changed.Raise(CapOf(key.sym), isDown);

    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) {
        if (!event.repeat) Keyboard::Back(isDown);
        return;
    }
    // With Ctrl or the GUI key held only the commands count, so Ctrl+Left finds nothing. Repeats
    // do pass here, so a held Backspace goes on deleting.
    auto& table = key.mod & (KMOD_CTRL | KMOD_GUI) ? commands : keys;
    if (auto found = table.find(key.sym); isDown && found != table.end())
        Keyboard::Press(found->second, key.mod & KMOD_SHIFT);
}

void Window::HandleWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        UpdateScreenSize();
        exposed_ = true;
        break;
    case SDL_WINDOWEVENT_EXPOSED: exposed_ = true; break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        Pointer::Reset();
        App::focused.Raise(false);
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: App::focused.Raise(true); break;
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN:
        // Minimizing may bring both events; the exchange lets only the first raise the pause. The
        // return below works the same way.
        if (std::exchange(shown_, false)) App::paused.Raise(true);
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN:
        if (!std::exchange(shown_, true)) App::paused.Raise(false);
        break;
    }
}

void Window::Show() {
    SDL_Surface* screen = SDL_GetWindowSurface(window_);
    if (!screen) return;  // as while it is resized; the next frame has one
    // Both formats hold red, green and blue in the same bits of a 32-bit pixel, so the repainter
    // can write straight into them. Others are drawn into converted_ first.
    const bool native_format =
        screen->format->format == SDL_PIXELFORMAT_RGB888 || screen->format->format == SDL_PIXELFORMAT_ARGB8888;
    SDL_Surface* target = screen;
    if (!native_format) {
        if (!converted_ || converted_->w != screen->w || converted_->h != screen->h) {
            SDL_FreeSurface(converted_);
            converted_ = SDL_CreateRGBSurfaceWithFormat(0, screen->w, screen->h, 32, SDL_PIXELFORMAT_RGB888);
            if (!converted_) throw std::runtime_error(SDL_GetError());
        }
        target = converted_;
    }
    // The repainter builds on its last picture, so another buffer must make it forget that before
    // Update runs. Its address alone tells, also after a switch to or from converted_.
    if (std::exchange(pixels_, target->pixels) != target->pixels) repainter_.Forget();
    if (SDL_MUSTLOCK(target)) SDL_LockSurface(target);
    auto& parts = repainter_.Update(static_cast<std::uint32_t*>(target->pixels), target->w, target->h, target->pitch);
    if (SDL_MUSTLOCK(target)) SDL_UnlockSurface(target);
    std::vector<SDL_Rect> rects;
    for (auto& part : parts)
        rects.push_back({part.x0, part.y0, part.x1 - part.x0, part.y1 - part.y0});
    // After the window was uncovered or resized all of it is shown again, though only parts may
    // have been redrawn; the buffer still holds the rest.
    if (std::exchange(exposed_, false)) rects = {{0, 0, target->w, target->h}};
    if (!native_format)
        for (SDL_Rect rect : rects)
            SDL_BlitSurface(converted_, &rect, screen, &rect);
    if (!rects.empty()) SDL_UpdateWindowSurfaceRects(window_, rects.data(), int(rects.size()));
}

}  // namespace engine
