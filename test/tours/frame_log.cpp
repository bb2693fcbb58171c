/*
 * Hooks into FrameMeter so that the frames a tour runs are also drawn into a pixel buffer and
 * timed. Begin writes out the step before and names the next one, while RunFrame gathers the times
 * and closes a line whenever a start begins or ends. The static calls reach the live log through a
 * global pointer and do nothing when there is none.
 */
#include "test/tours/frame_log.h"

#include <iomanip>

#include "engine/draw/raster.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "foundation/settings/flags_holder.h"
#include "test/support/frame_meter.h"

namespace test {
namespace {

FrameLog* current = nullptr;

}  // namespace

FrameLog::FrameLog(const std::filesystem::path& file) : file_(file) {
    current = this;
    FrameMeter::runFrame = [this](double seconds) { RunFrame(seconds); };
}

FrameLog::~FrameLog() {
    // No Begin follows the last step, so its line is written here. The hook captures this and must
    // be gone before the object is.
    WriteStep();
    FrameMeter::runFrame = nullptr;
    current = nullptr;
}

bool FrameLog::IsOn() { return current; }

void FrameLog::Begin(const std::string& step) {
    if (!current) return;
    current->WriteStep();
    current->step_ = step;
}

/// Whether the game is still on its way to the home page.
bool FrameLog::IsStarting() const {
    const std::string& scene = engine::World::Get().ActiveScene();
    if (scene == "Intro" || scene == "SubIntro") return true;
    // The menu scene counts just as the tail of a start already under way, so it can't begin one
    // itself.
    return starts_ && scene == "Meta" && !foundation::FlagsHolder::Get().IsMainMenuLoaded;
}

void FrameLog::FitPixels() {
    const auto size = std::size_t(engine::Screen::width) * std::size_t(engine::Screen::height);
    if (pixels_.size() == size) return;
    engine::WarmRasterMemory(engine::Screen::width, engine::Screen::height);
    pixels_.resize(size);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // less than a window takes to open
    repainter_.Forget();
}

/// Draws within the frame, after the layout, as the game's window does.
void FrameLog::DrawEachFrame() {
    engine::World& world = engine::World::Get();
    // The hook hangs on the world, so a new world needs its own, and a known one must not get a
    // second.
    if (drawnWorld_ == world.Life()) return;
    drawnWorld_ = world.Life();
    engine::Layout::Begin();
    engine::Loop::Get().lateUpdate.Add(&world, [this](double) {
        FitPixels();  // a restart runs a frame of its own
        const int width = engine::Screen::width, height = engine::Screen::height;
        repainter_.Update(pixels_.data(), width, height, width * 4);
        engine::TrimRasters(engine::RoomForRasters(width, height));
    });
}

void FrameLog::RunFrame(double seconds) {
    FitPixels();
    DrawEachFrame();
    const double took = FrameMeter::Time([&] { engine::Loop::Get().Frame(seconds); });
    if (const bool starts = IsStarting(); starts != starts_) {
        // Written before the flag turns, so that the line keeps the label of its own frames. The
        // present frame belongs to the new phase.
        WriteStep();
        starts_ = starts;
    }
    took_.push_back(took);
}

void FrameLog::WriteStep() {
    if (!took_.empty()) {
        std::ranges::sort(took_);
        // After sorting, the last time is the longest and the middle index gives the median, the
        // upper one for an even count: the third of four.
        file_ << std::fixed << std::setprecision(1) << std::setw(7) << took_.back() << std::setw(7)
              << took_[took_.size() / 2] << (starts_ ? "  start: " : "  ") << step_ << '\n';
    }
    took_.clear();
}

}  // namespace test
