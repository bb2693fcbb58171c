#include "test/tours/frame_log.h"

#include <iomanip>

#include "engine/draw/raster.h"
#include "engine/kernel/clock.h"
#include "engine/view/canvas.h"
#include "test/support/frame_meter.h"

namespace test {
namespace {

FrameLog* current = nullptr;

}  // namespace

FrameLog::FrameLog(const std::filesystem::path& file) : file_(file) {
    current = this;
    FrameMeter::run_frame = [this](double seconds) { RunFrame(seconds); };
}

FrameLog::~FrameLog() {
    WriteStep();
    FrameMeter::run_frame = nullptr;
    current = nullptr;
}

bool FrameLog::IsOn() { return current; }

void FrameLog::Begin(const std::string& step) {
    if (!current) return;
    current->WriteStep();
    current->step_ = step;
}

void FrameLog::RunFrame(double seconds) {
    took_.push_back(FrameMeter::Time([&] {
        engine::Loop::Get().Frame(seconds);
        const int width = engine::Screen::width, height = engine::Screen::height;
        if (pixels_.size() != std::size_t(width * height)) {
            pixels_.resize(std::size_t(width * height));
            repainter_.Forget();
        }
        repainter_.Update(pixels_.data(), width, height, width * 4);
        engine::TrimRasters(engine::RoomForRasters(width, height));
    }));
}

void FrameLog::WriteStep() {
    if (!took_.empty()) {
        std::ranges::sort(took_);
        file_ << std::fixed << std::setprecision(1) << std::setw(7) << took_.back() << std::setw(7)
              << took_[took_.size() / 2] << "  " << step_ << '\n';
    }
    took_.clear();
}

}  // namespace test
