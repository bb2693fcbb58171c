#pragma once
#include <array>
#include <string>
#include <vector>

namespace foundation {

/// Finds out when the home screen can be used: when its parts have said so, and the frames have become smooth.
class MetaReadinessProbe {
public:
    static constexpr double SmoothFrameSeconds = 0.033;
    static constexpr int RequiredSmoothFrames = 30;

    static void NotifyMainMenuLoaded() { Notify(0, "Ready.MainMenuLoaded"); }
    static void NotifyCtaInteractable() { Notify(1, "Ready.CtaInteractable"); }  // the start button
    static void NotifyTouchUnblocked() { Notify(2, "Ready.TouchUnblocked"); }
    static void NotifyHudPopulated() { Notify(3, "Ready.HudPopulated"); }
    static void Tick(double unscaledDeltaTime);
    static void Reset();  // another home screen is on its way

    static bool IsContentReady() { return content_reported; }  // all have said so
    static bool IsReady() { return reported; }                 // and it runs smoothly

private:
    static void Notify(std::size_t part, const char* label);
    static inline std::array<bool, 4> ready{};
    static inline bool content_reported = false, reported = false;
    static inline int smooth_frames = 0;
};

/// Measures the sixty frames after the player has turned to another page.
class FrameTimingProbe {
public:
    static constexpr std::size_t WindowFrames = 60;
    static constexpr double JankSeconds = 0.033;

    static void BeginTransition(const std::string& label);
    static void Tick(double unscaledDeltaTime);
    static void Flush();

private:
    static inline std::string current;
    static inline std::size_t remaining = 0;
    static inline std::vector<double> window;
};

/// Lets both see each frame, from now on and in all scenes.
void InstallDiagnosticsDriver();

}  // namespace foundation
