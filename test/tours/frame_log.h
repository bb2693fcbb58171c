#pragma once
#include <filesystem>
#include <fstream>

#include "engine/app/repainter.h"

namespace test {

/// Draws and times every frame of a tour, as the window would. Writes a line for each step: its longest frame in
/// milliseconds, the median, and the step. The frames from a start to the home page have a line of their own.
class FrameLog {
public:
    explicit FrameLog(const std::filesystem::path& file);
    ~FrameLog();

    /// From here on the frames belong to this step.
    static void Begin(const std::string& step);
    static bool IsOn();

private:
    void RunFrame(double seconds);
    void FitPixels();
    void DrawEachFrame();
    void WriteStep();
    bool IsStarting() const;

    std::ofstream file_;
    std::string step_;
    std::vector<double> took_;
    bool starts_ = false;
    engine::LifeMark drawnWorld_;
    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_;
};

}  // namespace test
