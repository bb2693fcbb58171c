/*
 * Builds four screens from templates, one after another, and times frames that run the loop and
 * paint the whole world. Each has its own loop and world, while the pixel buffer is shared.
 */
#pragma once
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "test/bench/measure.h"

namespace bench {

/// Whole screens from their templates, layouts and motions included, at 1080 x 1920.
struct Screens {
    static void Run() {
        std::puts("Screens (ms a frame)");
        std::vector<std::uint32_t> pixels(1080 * 1920);
        engine::Screen::Resize(1080, 1920);
        for (const char* name : {"Sample_Home", "Sample_Table", "Sample_Match", "Sample_List"}) {
            engine::Loop loop;
            engine::World world;
            engine::Templates::Build(name, world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode());
            auto frame = [&] {
                loop.Frame();
                engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
                engine::DrawWorld(painter);
            };
            // One frame goes untimed, so that the first layout and drawing don't count.
            frame();
            Measure(name, frame, 200);
        }
    }
};

}  // namespace bench
