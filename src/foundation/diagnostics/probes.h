#pragma once
#include <string>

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

    static bool IsContentReady();  // all have said so
    static bool IsReady();         // and it runs smoothly

private:
    static void Notify(std::size_t part, const char* label);
};

/// Measures the sixty frames after the player has turned to another page.
class FrameTimingProbe {
public:
    static constexpr std::size_t WindowFrames = 60;
    static constexpr double JankSeconds = 0.033;

    static void BeginTransition(const std::string& label);
    static void Tick(double unscaledDeltaTime);
    static void Flush();
};

/// Lets both see each frame, from now on and in all scenes.
void InstallDiagnosticsDriver();

}  // namespace foundation
