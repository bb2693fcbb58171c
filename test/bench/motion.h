/*
 * Times frames full of motion. A thousand nodes with tweens come first, where the loop runs and
 * nothing is painted; then a skeleton figure and a particle effect, whose timed frames also draw
 * the graphic into a pixel buffer. The world is cleared between the cases, so that none pays for
 * the nodes of another.
 */
#pragma once
#include "engine/kernel/world.h"
#include "engine/motion/particles.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "test/bench/measure.h"

namespace bench {

/// What moves must leave the frame to what is drawn.
class Moving {
public:
    static void Run() {
        engine::Loop loop;
        engine::World world;
        std::puts("Moving (ms a frame)");
        for (int i = 0; i < 1000; ++i) {
            auto& node = world.Root().AddChild("card");
            // The remainder picks the motion: 334 nodes move (0, 3, ... 999), 333 scale and 333
            // turn in a sequence.
            if (i % 3 == 0) engine::Tween::Move(node, {50, 50}, 100).SetEase(engine::Ease::OutBack);
            if (i % 3 == 1)
                engine::Tween::Scale(node, {2, 2}, 1)
                    .SetLoops(-1, engine::Rounds::BackAndForth)
                    .SetEase(engine::Ease::InOutSine);
            if (i % 3 == 2) engine::Sequence().Append(engine::Tween::Turn(node, 360, 1)).AppendWait(0.5).SetLoops(-1);
        }
        Measure("1,000 tweens", [&] { loop.Frame(); }, 300);
        world.Clear();

        std::vector<std::uint32_t> pixels(1080 * 1920);
        // Clears the world after timing, so the graphic passed in mustn't be used once this
        // returns.
        auto show = [&](const char* name, engine::Graphic& graphic) {
            Measure(name, [&] {
                loop.Frame();
                engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
                graphic.Draw(painter);
            });
            world.Clear();
        };
        auto& figure = world.Root().AddChild("narrator").Add<engine::SkeletonGraphic>();
        figure.SetData(engine::SkeletonData::Named("narrator"), "wave");
        show("a waving figure", figure);
        auto& confetti = world.Root().AddChild("confetti").Add<engine::Particles>();
        confetti.effect = engine::Effect::Named("confetti");
        confetti.Play();
        show("confetti", confetti);
    }
};

}  // namespace bench
